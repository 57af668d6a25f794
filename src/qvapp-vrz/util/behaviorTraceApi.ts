import { vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'

const cdp = `${vrzServicePrefixes.statistics}/cdp/v1`

/** What a visitor looked at online, and for how long. */
export const behaviorTraceApi = {
  getVisitTime: vrzEndpoint('POST', `${cdp}/behavior-visit-time`),
  getBehaviorTrace: vrzEndpoint('POST', `${cdp}/behavior-trace`),
  /** An entry for each of the asked `ids`, in their order. */
  getBehaviorTraceDetail: vrzEndpoint('POST', `${cdp}/behavior-trace-detail`, { keepsGaps: true }),
}
