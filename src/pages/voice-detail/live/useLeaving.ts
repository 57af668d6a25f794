/*
 * Covers both ends of a visit to the page: a report when it unloads, and a question that the
 * caller can put before leaving. The two work independently.
 */
import { latestTagged } from '@/composables/realTimeSteps'
import { onPageUnload } from '@/platform/pages'
import { safeCustomReport } from '@/qv-base/utils/logs'
import type { Reception } from './useReception'

/** On leaving, asks the user once whether the last reminder was right, and reports how long the page was open. */
export function useLeaving({ detail, live, feedback }: Reception) {
  // Taken during setup, so the reported whole seconds count from then.
  const bizDurationStart = Date.now()
  onPageUnload(() => {
    // Read at unload, so the report carries the card as it is by then.
    const { bind, cusName = '', phone = '' } = detail.visitCard
    safeCustomReport(
      { eventType: 'page_view' },
      {
        biz_id: bind,
        biz_duration: Math.floor((Date.now() - bizDurationStart) / 1000),
        customer_name: cusName,
        customer_phone: phone,
        page_id: 'pages/voice-detail/index',
        button_title: 'AI接待助理:浏览记录',
        page_title: 'AI接待助理',
      },
    )
  })

  // Returns true when it has just asked, so the caller can tell that a question is open. It
  // returns false when no step carries a reminder or the popup was already shown.
  return function askBeforeLeaving() {
    const newest = latestTagged(live.realTimeRecordList, 'forcing', 'missing')
    if (!newest || feedback.hasShownFeedbackPopup.value) return false
    feedback.askOnLeaving(newest)
    return true
  }
}
