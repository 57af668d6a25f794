import { nextTick, watch, type Ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { useLatest } from '@/composables/useLatest'
import { useVoiceDetailEvent } from '@/composables/useVoiceDetailEvent'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { systemInfo } from '@/platform/system'
import { voiceDetailEvents } from '@/utils/customerEvents'
import { analyticsEvents } from '@/utils/qt-analytics'
import { useVoiceDetail } from './context'
import { clockTimeOf } from './fragmentTimeline'
import { endOf } from './transcriptRules'

/** What both player bars answer to; `PlayerBar` passes it on to the one that is shown. */
export interface Player {
  play(): void
  pauseAudio(): void
  /** Seconds. */
  seekTo(seconds: number): void
  setSpeed(rate: number): void
  /** Another recording comes, or the fragment at `index`. */
  reset(index?: number): void
}

/** Drives the players, and goes from one recording of the list to another. */
export function usePlayback(player: Readonly<Ref<Player | null>>) {
  const detail = useVoiceDetail()
  const { commands } = detail
  const isHarmonyOS = systemInfo().platform === 'harmonyos'

  function play() {
    detail.isAutoPlayAudio = true
    player.value?.play()
  }
  function pause() {
    detail.isAutoPlayAudio = false
    player.value?.pauseAudio()
  }
  function setRate(rate: number) {
    detail.audioRate = rate
    player.value?.setSpeed(rate)
  }

  // The file of a shared passage may hold the whole recording.
  watch(
    () => detail.currentPlayTimeInSeconds,
    seconds => {
      const { texts } = detail.transcriptInfo
      const end = detail.isOutside && detail.options.hasAll === 'false' ? endOf(texts) : 0
      if (!end) return
      // Browsers may land a little before the place that was asked for.
      const isBefore = seconds * 1000 < texts[0].beginTime - 1000
      if (!isBefore && seconds * 1000 < end) return
      // In this order, as a seek starts HarmonyOS's player again.
      seekTo(texts[0].beginTime / 1000)
      pause()
    },
  )

  // Deleted meanwhile, it must not sound on behind the message.
  watch(
    () => detail.failure,
    failure => failure && pause(),
  )

  /** Kept until there is a sound. */
  let wanted: number | undefined
  detail.onSwitch(() => (wanted = undefined))
  function seekTo(seconds: number) {
    if (!detail.isAiReceptionType) {
      detail.currentPlayTimeInSeconds = seconds
      detail.sliderTime = seconds * 1000
    }
    if (detail.audioInfo.fileId.url) player.value?.seekTo(seconds)
    else wanted = seconds
  }
  watch(
    () => detail.audioInfo.fileId.url,
    url => {
      if (url && wanted !== undefined) player.value?.seekTo(wanted)
      wanted = undefined
    },
    { flush: 'post' },
  )

  // There the sound goes on with the next recording, once the player has taken it up.
  const resume = useTimeoutFn(play, 1000, { immediate: false })
  async function switchRecording(index: number) {
    const resumes = isHarmonyOS && (detail.isPlaying || resume.isPending.value)
    resume.stop()
    detail.changePageIndexDisabled = true
    commands.stopPoll()
    detail.activeAudioIndex = index
    player.value?.reset()
    detail.resetAudioSwitchState()
    try {
      if (!(await commands.fetchInfo({ preserveCurrentTab: true }))) showToast('录音切换失败')
      else if (resumes) resume.start()
    } catch (error) {
      reportError('next recording', error)
      showToast('录音切换失败')
    } finally {
      detail.changePageIndexDisabled = false
    }
  }

  /** The video begins there too, before the player has reported. */
  function beginFragment(index: number) {
    const start = clockTimeOf(detail.fragmentsList, { index, offset: 0 })
    detail.currentPlayTimeInSeconds = start
    detail.sliderTime = start * 1000
  }

  function switchFragment(index: number, starts: boolean) {
    const fragment = detail.fragmentsList[index]
    detail.activeAudioIndex = index
    detail.currentAudioFragment = fragment
    Object.assign(detail.audioInfo, { audioId: fragment.fileId.id, fileId: fragment.fileId })
    beginFragment(index)
    player.value?.reset(index)
    if (!isHarmonyOS) player.value?.setSpeed(detail.audioRate)
    if (starts) play()
    events.emit(voiceDetailEvents.detailChangeAudio, fragment.fileId.id)
  }

  const choices = useLatest()
  /** On HarmonyOS, another fragment of a live reception sounds only when the one before did. */
  async function onPageChange(position: number, starts = !isHarmonyOS) {
    const index = position - 1
    if (detail.changePageIndexDisabled || index < 0) return
    if (detail.isAiReceptionType) {
      const isLatest = choices.begin()
      // The list of all steps may know more pieces than have come here.
      if (!(index in detail.fragmentsList)) await commands.fetchFragments()
      if (isLatest() && index in detail.fragmentsList) switchFragment(index, starts)
    } else if (index in detail.audioIds) await switchRecording(index)
  }

  /** A step may be known before its sound. */
  async function checkRecord({ fileId = '' }: { fileId?: string }, starts?: boolean) {
    const index = () => detail.audioIds.findIndex(id => String(id) === String(fileId))
    const isLatest = choices.begin()
    if (index() < 0) await commands.fetchFragments()
    if (isLatest()) await onPageChange(index() + 1, starts)
  }

  watch(
    () => detail.isPlaying,
    isPlaying => {
      if (isPlaying && detail.isAiReceptionType) {
        const { cusName, phone, visitTime } = detail.visitCard
        analyticsEvents.AudioDetailPage.playRecording(cusName, phone, visitTime)
      }
      detail.audioStatus = isPlaying ? 1 : 0
      events.emit(voiceDetailEvents.detailChangeAudioStatus, isPlaying)
    },
  )

  useVoiceDetailEvent(voiceDetailEvents.changeAudio, ({ type, index, rate }) => {
    if (type === 'rate') setRate(Number(rate))
    if (type === 'index') void onPageChange(Number(index))
    if (type === 'pause') pause()
    if (type === 'play') play()
  })

  /** The list page and the video go along. */
  function fragmentPlays(fileId: string) {
    const index = detail.fragmentsList.findIndex(fragment => String(fragment.fileId.id) === String(fileId))
    if (index < 0) return
    detail.activeAudioIndex = index
    detail.currentAudioFragment = detail.fragmentsList[index]
    beginFragment(index)
    events.emit(voiceDetailEvents.detailChangeAudio, fileId)
  }

  /** An address may have run out: it goes on where it was. */
  async function refreshSound() {
    const { currentId: id, currentPlayTimeInSeconds: at } = detail
    await commands.fetchRecord()
    if (id === detail.currentId && detail.audioInfo.fileId.url) playFrom(at * 1000)
  }

  async function followSlider(ms: number) {
    detail.sliderTime = ms
    detail.currentPlayTimeInSeconds = ms / 1000
    await nextTick()
    commands.followSound()
  }

  function playFrom(startTime: number) {
    seekTo(startTime / 1000)
    play()
  }

  return {
    fragmentPlays,
    refreshSound,
    followSlider,
    play,
    pause,
    playFrom,
    setRate,
    onPageChange,
    checkRecord,
    seekTo,
  }
}
