/** The pages that outside systems open by a code, and how their ids become the app's. */
import { PhoneError } from '@/platform/phone'
import { isOk, type HttpAnswer } from '@/qv-base/http/http'
import { bIdToVorId, getPankeIdByVisitId, getVisitByThird } from '@/qv-base/http/interfaces/third'

type Texts = Record<string, string>

/**
 * An entry without `params` hands the page all that is left of the link's query.
 */
interface CodedPage {
  path: string
  /** What the page gets; absent: what the link brought. */
  params?(query: Texts): Texts | Promise<Texts>
}

/**
 * Treats an answer without content like a failed one: null, '', 0, {} and [] all throw
 * `otherwise`. An unknown customer answered with '' thus never reaches a page as an empty id.
 */
async function found<T>(request: Promise<HttpAnswer<T>>, otherwise: string): Promise<T> {
  const { code, data } = await request
  if (!isOk(code) || !data || (typeof data === 'object' && !Object.keys(data).length))
    throw new Error(otherwise, { cause: code })
  return data
}

const wrongVisit = '非法来访 ID'
/**
 * A link without `visitId` still sends a request, with '' as the id.
 */
const visitOf = ({ visitId = '' }: Texts) => found(getVisitByThird({ visitId }), wrongVisit)

const PAGE_CODE_MAPPING: Record<string, CodedPage> = {
  hlv1001: { path: '/qvapp-customer/customer/index' },
  hlv1002: {
    path: '/qvapp-customer/detail/index',
    // `String` keeps the promise of `Texts` should the id arrive as a number.
    params: async ({ id = '' }) => ({ id: String(await found(bIdToVorId({ bId: id }), '非法客户 ID')) }),
  },
  hlv1003: {
    path: '/qvapp-aicard/visitorDetail/recording',
    async params(query) {
      const { id, visitStartTime } = await visitOf(query)
      return { visitId: id, visitTime: visitStartTime, fromThird: '1' }
    },
  },
  hlv1004: {
    path: '/pages/voice-detail/index',
    // The id goes through without a lookup. A missing or empty `sourceType` becomes '1'.
    params: ({ id, sourceType, sourceTypeId }) => ({
      id,
      sourceType: sourceType || '1',
      sourceTypeId,
      fromThird: '1',
    }),
  },
  hlv1005: {
    path: '/qvapp-beta/customerTrimDetails/index',
    // Two lookups in a row, the second needing the id from the first: `v1` gives 601, which gives
    // 301. Either failure shows the same message.
    async params(query) {
      const { id } = await visitOf(query)
      return { eventRecordId: await found(getPankeIdByVisitId({ visitId: id }), wrongVisit) }
    },
  },
  hlv1006: { path: '/qvapp-aicard/marketing/list' },
  hlv1007: { path: '/qvapp-aicard/aiCard/devices' },
  hlv1008: { path: '/qvapp-aicard/aiCard/cardList' },
  hlv1009: {
    path: '/qvapp-aicard/visitorDetail/customer',
    async params(query) {
      const { id } = await visitOf(query)
      // The default is the text 'false', as it travels in an address.
      return { id, hasServiceScore: query.hasServiceScore || 'false' }
    },
  },
  hlv1010: { path: '/qvapp-aicard/saleNote/index' },
  hlv1011: { path: '/qv-base/pages/voiceprint/index' },
  hlv1012: { path: '/qvapp-aicard/goldenScript/manager-golden-script' },
}

/**
 * `Object.hasOwn` keeps inherited names such as `toString` from being found. The result of
 * `params` replaces the query, so what an entry doesn't name is dropped.
 */
export async function codedPage(code: string, query: Texts) {
  const page = Object.hasOwn(PAGE_CODE_MAPPING, code) && PAGE_CODE_MAPPING[code]
  if (!page) throw new PhoneError('refused', `未找到对应的页面路径: ${code}`)
  return { url: page.path, p: page.params ? await page.params(query) : query }
}
