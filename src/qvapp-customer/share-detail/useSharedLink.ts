import { useLoad } from '@/composables/useLoad'
import { shareDetailApi, type SharedCustomerRecord, type ShareLinkStatus } from './api'
import { refusalOf } from './linkRules'

export interface OpenedLink {
  linkData: ShareLinkStatus & { collaborateId: string }
  vorData: SharedCustomerRecord
  /** The record's, else the link's. Empty when neither names the customer. */
  vorId: string
}
type Outcome = { refusal: string; opened?: undefined } | { refusal?: undefined; opened: OpenedLink }

/** Validates the link, then loads its customer. A request that fails is an error with a retry, not a refusal. */
export function useSharedLink({ token, id }: { token?: string; id?: string }) {
  async function queryParams(): Promise<Outcome> {
    if (!token) return { refusal: '参数不正确' }
    const { data: link } = await shareDetailApi.outValidateLink({ token })
    const refusal = refusalOf(link ?? { status: 'invalid' })
    // A link that expires leaves its open page as it is: somebody may be typing there.
    if (refusal) return outcome.data?.opened ? outcome.data : { refusal }

    const collaborateId = link.collaborateId ?? ''
    const { data: vorData } = await shareDetailApi.outCusVisitInfo({ collaborateId })
    if (!vorData) throw new Error('客户信息加载失败')
    return {
      opened: { linkData: { ...link, collaborateId }, vorData, vorId: vorData.vorId || id || '' },
    }
  }
  const outcome = useLoad(queryParams)
  void outcome.load()
  return outcome
}
