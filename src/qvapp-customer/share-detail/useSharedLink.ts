import { useLoad } from '@/composables/useLoad'
import { shareDetailApi, type SharedCustomerRecord, type ShareLinkStatus } from './api'
import { refusalOf } from './linkRules'

export interface OpenedLink {
  linkData: ShareLinkStatus & { collaborateId: string }
  vorData: SharedCustomerRecord
  /** As the server names the customer; empty when it doesn't. The link's own id could be anybody's. */
  vorId: string
}
type Outcome = { refusal: string; opened?: undefined } | { refusal?: undefined; opened: OpenedLink }

const askId = (collaborateId: string) =>
  shareDetailApi.collaborateBaseInfo({ collaborateId }).then(
    ({ data }) => data?.vorId || '',
    () => '',
  )

/** Validates the link, then loads its customer. A request that fails is an error with a retry, not a refusal. */
export function useSharedLink(token: string | undefined) {
  async function queryParams(): Promise<Outcome> {
    if (!token) return { refusal: '参数不正确' }
    const { data: link } = await shareDetailApi.outValidateLink({ token })
    const refusal = refusalOf(link ?? { status: 'invalid' })
    if (refusal) return { refusal }

    const collaborateId = link.collaborateId ?? ''
    const { data: vorData } = await shareDetailApi.outCusVisitInfo({ collaborateId })
    if (!vorData) throw new Error('客户信息加载失败')
    const vorId = vorData.vorId || vorData.id || (await askId(collaborateId))
    return { opened: { linkData: { ...link, collaborateId }, vorData, vorId } }
  }
  const outcome = useLoad(queryParams)
  void outcome.load()
  return outcome
}
