/*
 * Leads from a reminder to the step it is about, and from the page to the full list of steps. A
 * tapped moment is matched to a step, its sound is chosen, and then the page either scrolls to the
 * step or opens the list, depending on how far down the step stands.
 */
import { ref } from 'vue'
import type { RealTimeMoment } from '@/api/realTimeApi'
import { stepOfMoment } from '@/composables/realTimeSteps'
import { openPage, pageUrl, usePage } from '@/platform/pages'
import { analyticsEvents } from '@/utils/qt-analytics'
import { scrollToStep } from './scrollToStep'
import { customerOf, type Reception } from './useReception'

/** Steps beyond are read on the page that lists them all. */
const lastPlaceHere = 3

/** From a reminder to the moment that it is about, and to all steps. */
export function useMoments(reception: Reception) {
  const { detail, live, visitId, virtualId } = reception
  const page = usePage()
  /** The template whose steps the list shows. */
  const recordTabIndex = ref(0)

  // Passes on the place, speed and template of this page, so that the list can begin in the same
  // state.
  const openList = (audioId: string | undefined, playStatus: boolean) =>
    openPage(
      pageUrl('/pages/voice-detail/record-list', {
        id: visitId(),
        audioId,
        playStatus,
        rate: detail.audioRate,
        sourceType: detail.options.sourceType,
        templateIndex: recordTabIndex.value,
        virtualId: virtualId(),
      }),
    )

  function onTrackPlayAudio(moment: RealTimeMoment, kind?: 'forcing' | 'risk') {
    const { AudioDetailPage } = analyticsEvents
    // Only these two kinds are reported; a moment without a kind still plays.
    if (kind === 'forcing') AudioDetailPage.playPushDealRecordingClip(...customerOf(reception))
    if (kind === 'risk') AudioDetailPage.playRiskRecordingClip(...customerOf(reception))
    const steps = live.realTimeRecordList
    const step = stepOfMoment(steps, moment)
    if (!step) return
    // Not awaited: the sound may still have to be fetched, and scrolling or opening the list
    // should not wait for it.
    void detail.commands.checkRecord(step, true)
    // Indexes 0 to 3 are scrolled to here; the fifth step, index 4, opens the list.
    if (steps.indexOf(step) > lastPlaceHere) return void openList(step.fileId, true)
    scrollToStep(page, step.fileId, '#real-time-record')
  }

  function moreRecord() {
    analyticsEvents.AudioDetailPage.clickViewAllRealTimeRecords(...customerOf(reception))
    // Here the list takes over the actual play state, whereas a tapped moment opens it as playing.
    void openList(detail.currentAudioFragment?.fileId.id, detail.isPlaying)
  }
  return { onTrackPlayAudio, moreRecord, recordTabIndex }
}
