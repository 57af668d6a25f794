/** Custom usage reports of features, and the one tenant report that waits for the project switch. */
import { onAppError } from '@/platform/app'
import { logNote, sendFault, sendReportsBy } from '@/platform/log'
import { statistics } from '@/utils/statistics'

export interface ReportEvent {
  eventType: string
  [field: string]: unknown
}
export type ReportData = Record<string, unknown>

const pendingLife = 30_000
let pending: { event: ReportEvent; data: ReportData; timestamp: number } | undefined

export function customReport(event: ReportEvent, data: ReportData = {}) {
  statistics.trackEvent(event, data)
}

/** The same, for callers that must go on whatever happens. */
export function safeCustomReport(event: ReportEvent, data: ReportData = {}) {
  try {
    customReport(event, data)
  } catch (error) {
    // Reporting it would only fail again.
    logNote('usage event', error)
  }
}

/** From now on faults go out as usage events, those that nobody caught included. */
export function sendFaults() {
  sendReportsBy(({ message, stack, lines }) =>
    safeCustomReport(
      { eventType: 'button_click' },
      { button_title: 'error', err_msg: message, err_stack: stack, err_log: lines },
    ),
  )
  onAppError(thrown => sendFault(String(thrown ?? ''), thrown))
}

export const updateCustomFields = (fields: ReportData) => statistics.updateCustomFields(fields)

export function setPendingTenantReport(event: ReportEvent, data: ReportData) {
  pending = { event, data, timestamp: Date.now() }
}

export const clearPendingTenantReport = () => {
  pending = undefined
}

export function hasPendingTenantReport(): boolean {
  if (pending && Date.now() - pending.timestamp >= pendingLife) clearPendingTenantReport()
  return Boolean(pending)
}

export function flushPendingTenantReport() {
  if (!hasPendingTenantReport() || !pending) return
  const { event, data } = pending
  clearPendingTenantReport()
  statistics.trackEvent(event, data)
}

export const collectLogs = {
  customReport,
  updateCustomFields,
  setPendingTenantReport,
  hasPendingTenantReport,
  flushPendingTenantReport,
  clearPendingTenantReport,
}
