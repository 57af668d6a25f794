/*
 * Turns taps on a summary's body into openRecord or openEditor: one case answers at once, the
 * others wait 300 ms for a second tap.
 */
import { onScopeDispose } from 'vue'
import { analyticsEvents } from '@/utils/qt-analytics'
import type { SummaryRecord } from './useSummaryList'

/** A customer's summary opens its record at a tap; elsewhere two quick taps open the editor. */
export function useBodyTaps(
  props: SummaryRecord & { openWebviewOnDoubleClick?: boolean },
  { openRecord, openEditor }: { openRecord(): void; openEditor(): void },
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => {
    clearTimeout(timer)
    timer = undefined
  }
  // Otherwise a tap still waiting could call openRecord after the scope has ended.
  onScopeDispose(stop)

  return () => {
    const { source, customerOverview, openWebviewOnDoubleClick } = props
    if (source === 'customer' && !customerOverview && !openWebviewOnDoubleClick) return openRecord()
    if (customerOverview) analyticsEvents.CustomerDetail.clickComprehensiveCustomerOverview()
    if (timer) {
      stop()
      return openEditor()
    }
    // A second tap after 200 ms finds the timer and opens the editor; after 400 ms it starts a new
    // wait.
    timer = setTimeout(() => {
      stop()
      if (openWebviewOnDoubleClick) openRecord()
    }, 300)
  }
}
