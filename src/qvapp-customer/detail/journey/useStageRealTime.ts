/*
 * Keeps the real-time analysis of a running reception up to date and opens its recording. Summary
 * and fragments load at once, then every minute, and also when the page refreshes its cards. The
 * loaded fragments also serve the links, which use them to find the audio file of a moment. The
 * virtual id comes from the shared stage, the visit id from the caller.
 */
import { watch } from 'vue'
import { reanalyzeForcingSummary, type RealTimeMoment } from '@/api/realTimeApi'
import { useLiveReception } from '@/composables/useLiveReception'
import { usePoll } from '@/composables/usePoll'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl } from '@/platform/pages'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import { useDetail } from '../context'
import { onRefreshCards, useStage } from './stage'

/** The badge uploads one fragment a minute. */
export const livePeriod = 60_000

/** The analysis of the running reception, and the links into its recording. */
export function useStageRealTime(visitId: string | undefined) {
  const { commands, vorId } = useDetail()
  const stage = useStage()
  const live = useLiveReception({ visitId: () => visitId })

  const quiet = { isShowToast: 'none' } as const
  const loadRealTimeModules = () =>
    Promise.all([live.fetchAudioRealTimeSummary(quiet), live.fetchAudioRealTimeFragmentSummary(quiet)])
  usePoll(loadRealTimeModules, livePeriod, { immediate: true }).start()
  onRefreshCards(loadRealTimeModules)
  // Compared as a boolean, so a new time alone does not notify the page. It hears when the value
  // first appears or goes away.
  watch(
    () => Boolean(live.lastTime.forcing),
    isForcing => commands.onForceOrderStateChange(isForcing),
  )

  function handleMissingBacktrackPlayAudio({ startTime, endTime, fileId }: RealTimeMoment) {
    // Both times must match for a fragment to count as the moment's own.
    const fragment = live.realTimeRecordList.find(
      step => step.startTime === startTime && step.endTime === endTime,
    )
    // The fragment's file wins. The moment's `fileId` is the fallback when no fragment matches or
    // the match has no file.
    const audioId = fragment?.fileId || fileId
    const { virtualId } = stage
    if (!visitId || !audioId || !virtualId) return showToast('缺少录音信息')
    const query = {
      id: visitId,
      audioId,
      rate: 1,
      playStatus: true,
      sourceType: 4,
      templateIndex: 0,
      virtualId,
    }
    void openPage(pageUrl('/pages/voice-detail/record-list', query))
  }

  function navigateToRealTimeVoiceDetail() {
    if (!visitId || !stage.virtualId) return showToast('缺少实时接待信息')
    void openPage(buildVoiceDetailRoute({ sourceType: 4, visitId, virtualId: stage.virtualId, vorId }))
  }

  // The reminder is read after the request has been accepted, so it reflects the resubmitted
  // analysis.
  const { submit: refreshForcing, busy: isForcingBusy } = useSubmit(async () => {
    await reanalyzeForcingSummary(visitId ?? '')
    showToast('已提交重新刷新')
    await live.getReminder('forcing')
  })

  return {
    live,
    handleMissingBacktrackPlayAudio,
    navigateToRealTimeVoiceDetail,
    refreshForcing,
    isForcingBusy,
  }
}
