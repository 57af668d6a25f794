import type { RiskTag } from '@/api/visitScoreApi'
import type { SliceVoiceParam } from '@/components/recording/slices/hitClips'
import { listOf } from '@/qv-base/http/dataOf'
import type { ShareLinkStatus } from './api'

const refusalTexts: Record<string, string> = { invalid: '链接无效', expired: '链接已过期' }

/** Why the link doesn't open; empty for any status but "invalid" and "expired". */
export function refusalOf({ status = '', invalidReason }: ShareLinkStatus): string {
  return refusalTexts[status] ? invalidReason || refusalTexts[status] : ''
}

/** The jump that opens the customer in the app, in the customer's own project. */
export const handOver = (link: ShareLinkStatus, query: { token?: string; id?: string }) => ({
  tenantId: link.tenantId,
  estateId: link.estateId,
  path: '/qvapp-customer/detail/redirect',
  p: { id: query.id, collaborateId: link.collaborateId, linkToken: query.token, sourceType: 'LINK' },
})

/** The launch arguments that make the app jump. */
export const handOverText = (link: ShareLinkStatus, query: { token?: string; id?: string }) =>
  JSON.stringify({ sourceCustomerType: 'shareCustomerLaunch', ...handOver(link, query) })

export function getBowerInfo(userAgent: string) {
  const wechatBrowser = /micromessenger/i.test(userAgent)
  const system = /iphone|ipad/i.test(userAgent) ? 'iOS' : /android/i.test(userAgent) ? 'Android' : 'other'
  return { wechatBrowser, browser: wechatBrowser ? 'wechat' : 'browser', system }
}

/** The request for the passages of a risk; undefined when it wasn't triggered. */
export function riskClips(risk: RiskTag): SliceVoiceParam | undefined {
  if (!risk.hasSelected) return
  return {
    targetType: 'fengkong',
    targetId: risk.speechId,
    text: risk.speechName,
    targetName: [risk.speechName, risk.dimensionName].filter(Boolean).join(':'),
    audioIds: [...new Set(listOf(risk.matches).flatMap(({ audioId }) => audioId ?? []))],
  }
}
