/*
 * Handles the requests that start or repeat an analysis and then reads the results back into
 * `live`. The reminder refreshes and the start go through `useSubmit`, which also supplies their
 * busy flags. Templates arrive by a page event instead, so their submit functions are not
 * returned. A request only sets the work going, so results are read afterwards, by a delay, by
 * polling or by a direct reread.
 */
import { ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { reanalyzeForcingSummary, startRealTimeAnalysis, submitTemplateAnalysis } from '@/api/realTimeApi'
import type { SummaryTemplate } from '@/api/template-api'
import { failureText } from '@/qv-base/http/failure'
import { usePoll } from '@/composables/usePoll'
import { withReread } from '@/composables/useReread'
import { useSubmit } from '@/composables/useSubmit'
import { useVoiceDetailEvent } from '@/composables/useVoiceDetailEvent'
import { showToast } from '@/platform/dialogs'
import { voiceDetailEvents } from '@/utils/customerEvents'
import { analyticsEvents } from '@/utils/qt-analytics'
import { realFileSummary } from './realFileTemplate'
import { customerOf, type Reception } from './useReception'

/** What a person asks of the analysis: to begin, to look again, to write by another template. */
export function useAnalysis(reception: Reception) {
  const { live, visitId, virtualId } = reception

  // Reads the reminder two seconds after a new analysis was accepted. Starting it again within
  // that time restarts the wait, so only one read follows.
  const reloadForcing = useTimeoutFn(() => live.getReminder('forcing'), 2000, { immediate: false })
  const { submit: refreshForcing, busy: isForcingBusy } = useSubmit(async () => {
    analyticsEvents.AudioDetailPage.regeneratePushDealSummary(...customerOf(reception))
    // If this request fails, neither the message nor the delayed read below happens.
    await reanalyzeForcingSummary(visitId())
    showToast('已提交重新刷新')
    reloadForcing.start()
  })
  // Unlike the refresh above, this asks for no new analysis and only reads the reminder again.
  const { submit: refreshMissing, busy: isMissingBusy } = useSubmit(() => live.getReminder('missing'))

  /** A reception that no rule of the project watches is analysed when somebody asks for it. */
  const isAiWarnCustomer = ref(false)
  // The result is true only when an answer came and there are still no steps. These repeated reads
  // show no message of their own.
  const untilAnalysed = usePoll(async () => {
    const isAnswered = await live.fetchAudioRealTimeFragmentSummary({ isShowToast: 'none' })
    return isAnswered && !live.realTimeRecordListArr.length
  }, 5000)
  const { submit: onStartAnalysis, busy: isStarting } = useSubmit(async () => {
    analyticsEvents.AudioDetailPage.clickAnalyzeNow(...customerOf(reception))
    await startRealTimeAnalysis({ virtuallyId: virtualId() })
    // Set only once the start was accepted, so a failed request leaves the page as it was.
    isAiWarnCustomer.value = true
    await live.fetchAudioRealTimeSummary()
    await live.fetchAudioRealTimeFragmentSummary()
    // The steps may already be there after the first read; polling is needed only while the list
    // is empty.
    if (!live.realTimeRecordListArr.length) untilAnalysed.start()
  })

  async function submitTemplate({ id }: SummaryTemplate, level2Type: string) {
    const params = { bizId: virtualId(), dataSource: 'logic', level2Type, templateId: id }
    try {
      await withReread(() => submitTemplateAnalysis(params, { isShowToast: 'none' }))
    } catch (answer) {
      // Ends here after a failure: the message is shown and the steps and summary are not read
      // again.
      return showToast(failureText(answer, '提交模板分析失败'))
    }
    await Promise.all([live.fetchAudioRealTimeFragmentSummary(), live.fetchAudioRealTimeSummary()])
  }
  const addTemplateRecord = (template: SummaryTemplate) => submitTemplate(template, realFileSummary)
  // A template with several kinds is submitted under its first: ['note-summary',
  // 'real-file-summary'] goes out as 'note-summary'. One without a kind falls back to the record
  // kind.
  const addTemplateSummary = (template: SummaryTemplate) =>
    submitTemplate(template, [template.level2Type].flat()[0] ?? realFileSummary)
  useVoiceDetailEvent(voiceDetailEvents.checkTemplate, ({ type, data }) => {
    // The event may carry one template or a list; only the first is used, and an empty list does
    // nothing.
    const [template] = [data].flat() as (SummaryTemplate | undefined)[]
    if (template && type === '3') void addTemplateSummary(template)
    if (template && type === '4') void addTemplateRecord(template)
  })

  return {
    refreshForcing,
    isForcingBusy,
    refreshMissing,
    isMissingBusy,
    isAiWarnCustomer,
    onStartAnalysis,
    isStarting,
  }
}
