/*
 * Tracks the recording state of one visit and turns it into a banner and tap actions. The state is
 * loaded whenever the stage's virtual id changes, then polled while the reception is unfinished; a
 * changed state refreshes the page, which in turn reloads this card through `onRefreshCards`. For
 * a live reception it also checks the analysis range and writes the result to the shared stage,
 * which decides whether the real-time modules replace the banner. The actions read the loaded
 * state, the visit detail and the track at the moment of the tap.
 */
import { computed, watch } from 'vue'
import { fetchAnalysisRange, getAudioSpecialText } from '@/api/customerTrackApi'
import { startRealTimeAnalysis } from '@/api/realTimeApi'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { openPage } from '@/platform/pages'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import { useDetail } from '../context'
import { canRetryMatch } from '../visitRules'
import { bindRecording } from './bindRecording'
import { bannerOf, recordingsOf, visitAudioIds, visitIdOf, type Banner } from './communication'
import { onRefreshCards, useStage } from './stage'
import { hasAudio, isOverall, isSpecial, type CustomerTrack } from './tracks'
import { useReceptionPoll } from './useReceptionPoll'

/** The state of a visit's recording, and where a tap on it leads. */
export function useCommunication(track: () => CustomerTrack) {
  const { commands, vorId } = useDetail()
  const stage = useStage()
  const refreshTrack = () => commands.refreshCustomerDetail()

  // Without a virtual id there is nothing to ask for, and the data becomes undefined without a
  // request.
  const audioSpecialText = useLoad(async () =>
    stage.virtualId ? (await getAudioSpecialText(stage.virtualId)).data : undefined,
  )
  watch(
    () => stage.virtualId,
    () => audioSpecialText.load(),
    { immediate: true },
  )

  const lastState = () => audioSpecialText.data?.virtuallyAudioStatus
  useReceptionPoll(
    () => stage.virtualId,
    lastState,
    text => {
      const isChanged = text.virtuallyAudioStatus !== lastState()
      // An unchanged state may still bring new details, such as a longer uploaded duration, so the
      // data is replaced here. A changed state is left alone: the page refresh reloads it,
      // together with everything that depends on it.
      if (!isChanged) audioSpecialText.data = text
      return isChanged
    },
  )

  const range = useLatest()
  async function checkAnalysisRange() {
    // Begun before the live check, so that a call made after the reception stops being live also
    // outdates an answer still on its way.
    const isLatest = range.begin()
    if (!stage.isLive) return
    // A range that cannot be read counts as inside.
    const { data } = await fetchAnalysisRange({ visitId: track().id ?? '' }).catch(error => {
      reportError('range of the live analysis', error)
      return { data: true }
    })
    if (isLatest()) stage.analysisRange = data ? 'inside' : 'empty'
  }
  watch(() => stage.isLive, checkAnalysisRange, { immediate: true })
  onRefreshCards(() => Promise.all([audioSpecialText.refresh(), checkAnalysisRange()]))

  // The visit detail and the track can each name recordings, and either is enough.
  const hasRecording = computed(() => visitAudioIds(stage.visitDetail).length > 0 || hasAudio(track()))
  // The order matters: the overall node and the real-time modules suppress the banner even while
  // the state is loading.
  const banner = computed((): Banner => {
    if (isOverall(track()) || stage.showRealTimeModules) return { mode: 'none' }
    if (audioSpecialText.status === 'loading') return { mode: 'loading' }
    return bannerOf(audioSpecialText.data, hasRecording.value)
  })
  // Mode `none` alone is not enough, since it does not say that a recording exists.
  const audioStatusNormal = computed(
    () => banner.value.mode === 'none' && (isOverall(track()) || hasRecording.value),
  )
  const visitTime = () =>
    track().time || stage.visitDetail.visit?.visitTime || stage.visitDetail.visit?.time || ''

  // The banner's mode picks the target: the popup for a missing recording, the upload page, or the
  // voice detail.
  function openInterflow() {
    const text = audioSpecialText.data ?? {}
    const { visit } = stage.visitDetail
    if (banner.value.mode === 'NO_AUDIO') {
      const virtuallyVisitInfo = { id: stage.virtualId, abnormalAudioReason: text.noAudioReasonEnums }
      return commands.openNoReasonPop({
        showLeftBtn: !isSpecial(track().visitSpecial ?? visit?.visitSpecial),
        item: { visitId: track().id, visitTime: visitTime(), virtuallyVisitInfo },
      })
    }
    // Written as a negated comparison so that a missing duration, which becomes NaN, also leads to
    // the upload page.
    if (banner.value.mode === 'IN_SYNC' && !(Number(text.audioDuration) > 0))
      return openPage('/qvapp-aicard/saleNote/uploading')
    // The ids from the recording state come first, then those of the visit detail and the track.
    // Both must be found before the route is built.
    const visitId = text.visitId || text.realVisitId || visit?.id || track().visitId || track().id
    const virtualId = text.virtualId || text.virtuallyVisitId || stage.virtualId
    if (!visitId || !virtualId) return showToast('缺少接待信息')
    return openPage(buildVoiceDetailRoute({ sourceType: 4, visitId, virtualId, vorId }))
  }

  // Asks the visit detail alone for recordings, so audio named just by the track ends in the
  // toast.
  function openStatus() {
    if (!visitAudioIds(stage.visitDetail).length) return showToast('暂无录音数据')
    const query = { visitId: visitIdOf(track()), ...recordingsOf(track(), stage.visitDetail) }
    void openPage(buildVoiceDetailRoute({ sourceType: 1, ...query }))
  }

  function openRecordTry() {
    const { virtuallyVisitId, endVisitTime, noAudioReasonEnums: reason } = audioSpecialText.data ?? {}
    const audioIds = visitAudioIds(stage.visitDetail)
    commands.openRecordTryPop(virtuallyVisitId || stage.virtualId, {
      audioIds,
      visitId: visitIdOf(track()),
      reason,
      showRightBtn: canRetryMatch(endVisitTime),
    })
  }

  // The steps depend on their order. Once the analysis has started, `invalidate` outdates a range
  // check still under way, which could otherwise set `inside` back to `empty`. The recording state
  // is renewed next, and the page refresh runs on without being awaited.
  const { submit: startAnalysis, busy: startAnalysisSubmitting } = useSubmit(async () => {
    if (!stage.virtualId) return showToast('缺少实时接待信息')
    const start = () => startRealTimeAnalysis({ virtuallyId: stage.virtualId })
    await masked('', start, { taps: true })
    range.invalidate()
    stage.analysisRange = 'inside'
    await audioSpecialText.refresh()
    void refreshTrack()
  })

  return {
    audioSpecialText,
    hasRecording,
    banner,
    audioStatusNormal,
    bindAudio: () => bindRecording(track().id, visitTime(), refreshTrack),
    openInterflow,
    openStatus,
    openRecordTry,
    startAnalysis,
    startAnalysisSubmitting,
  }
}
