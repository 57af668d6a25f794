import { vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { Id } from './api/records'

const { statistics, vazavivCrm } = vrzServicePrefixes
const resolves = { isReject: false }

/** These never reject: a failed report neither blocks nor undoes the call. */
export const callReportApi = {
  reported: vrzEndpoint<void, { phone?: string; unionId?: string; opId: Id }>(
    'POST',
    `${statistics}/cdp/v1/up-call-phone`,
    resolves,
  ),
  callReport: vrzEndpoint<void, { estateClueId: Id }>(
    'POST',
    `${vazavivCrm}/estate-clue/v1/call-report`,
    resolves,
  ),
}
