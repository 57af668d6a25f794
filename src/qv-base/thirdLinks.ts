/** Links of partner systems name a record by an id of their own; only a session can look up the app's. */
import { GET, isOk } from './http/http'
import { bIdToVorId } from './http/interfaces/third'
import { servicePrefixes } from './http/servicePrefixes'
import { getToken } from './utils/store'

/** The page that each host of the "third" scheme opens. */
export const thirdLinkRoutes: Record<string, string> = {
  hlvCustomerDetail: '/qvapp-customer/detail/index',
  hlvRecordDetail: '/pages/voice-detail/index',
  hlvCustomerList: '/qvapp-customer/customer/index',
}

const thirdCustomerAudios = (thirdCustomerId: string) =>
  GET<{ audioIds?: string[] }>({
    url: `${servicePrefixes.DEFAULT}/customer/audios`,
    params: { thirdCustomerId, trace: 'third' },
    isReject: false,
  })

/** How an outside id becomes the page's query; nothing when there is none. */
export const thirdLinkLookups: Record<
  string,
  (oppId: string) => Promise<Record<string, unknown> | undefined>
> = {
  async hlvCustomerDetail(oppId) {
    const { code, data } = await bIdToVorId({ bId: oppId, trace: 'third' })
    return isOk(code) && data ? { id: String(data) } : undefined
  },
  async hlvRecordDetail(oppId) {
    const { code, data } = await thirdCustomerAudios(oppId)
    const ids = isOk(code) ? (data?.audioIds ?? []) : []
    return ids.length > 0 ? { id: ids.join(','), sourceTypeId: ids[0], sourceType: 1 } : undefined
  },
}

export interface ThirdRecord {
  host: string
  oppId: string
}

/**
 * The jump with the app's own ids in its query; nothing when the record is unknown. While nobody is signed in it keeps
 * `thirdRecord`, for another try after the login.
 */
export async function findThirdRecord<
  T extends { p?: Record<string, any> | null; thirdRecord?: ThirdRecord },
>(jump: T): Promise<T | undefined> {
  const { thirdRecord, ...rest } = jump
  if (!thirdRecord || !Object.hasOwn(thirdLinkLookups, thirdRecord.host)) return rest as T
  const found = getToken() ? await thirdLinkLookups[thirdRecord.host](thirdRecord.oppId) : undefined
  if (found) return { ...rest, p: { ...rest.p, ...found } } as T
  // The lookup itself may have shown that the session has ended.
  return getToken() ? undefined : jump
}
