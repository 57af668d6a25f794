/*
 * Plays the part of a recording that belongs to a piece of evidence and reports its progress as a
 * share from 0 to 1. The stretch getter is the only input: a change of its url or bounds runs
 * prepare, which stops playback and sets the player to the new start. A toggle asks the player to
 * play, and the player's events then settle the shared playing and pending flags.
 */
import { computed, onScopeDispose, ref, watch } from 'vue'
import { usePlayer } from '@/platform/audio'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { onPageHide } from '@/platform/pages'

interface EvidenceSegment {
  audioId?: string | number
  /** ms from the start of the recording. */
  startOffset?: number | string
  endOffset?: number | string
  text?: string
}
export interface EvidenceDetail {
  segments?: EvidenceSegment[] | null
  trigger?: { speechName?: string; audioId?: string | number } | null
}

export function achievementTone(text: string) {
  // Tested first because the text may also hold a word of the groups below: 完全未达成 gives danger,
  // not strong.
  if (text.includes('未达成')) return 'danger'
  if (/充分|完全|满分|优秀|较好/.test(text)) return 'strong'
  return /基本|初步/.test(text) ? 'soft' : 'muted'
}

const commandTimeout = 5000

/** Plays one stretch (in ms) of a recording. A pause keeps the position, and a finished stretch stays full. */
export function useEvidencePlayer(stretch: () => { url: string; start: number; end: number }) {
  const player = usePlayer()
  const progress = ref(0)
  const playing = ref(false)
  const pending = ref(false)
  const current = computed(stretch)
  let timer: ReturnType<typeof setTimeout> | undefined

  function endCommand() {
    clearTimeout(timer)
    pending.value = false
  }
  function stop(at: number) {
    endCommand()
    playing.value = false
    player.pause()
    progress.value = at
  }

  function prepare() {
    stop(0)
    const { url, start, end } = current.value
    if (!url) return
    // The stretch is in ms and the player counts in seconds, so 1500 becomes 1.5. An end at or
    // before the start sets no limit.
    player.until = end > start ? end / 1000 : undefined
    player.startTime = start / 1000
    if (player.src === url) player.seek(start / 1000)
    else player.src = url
  }
  watch([() => current.value.url, () => current.value.start, () => current.value.end], prepare, {
    immediate: true,
  })

  function toggle() {
    if (playing.value) return stop(progress.value)
    // A finished stretch stands at 1 and has to go back to its start, while a paused one goes on
    // from where it is.
    if (progress.value >= 1) prepare()
    playing.value = pending.value = true
    timer = setTimeout(() => {
      stop(progress.value)
      showToast('录音加载失败，请重试')
    }, commandTimeout)
    player.play()
  }

  player.on('play', () => {
    endCommand()
    playing.value = true
  })
  // The late pause of the previous segment must not cancel a play that is starting.
  for (const event of ['pause', 'stop'] as const) player.on(event, () => (playing.value = pending.value))
  player.on('ended', () => stop(1))
  player.on('timeupdate', ({ currentTime }) => {
    if (!playing.value) return
    const { start, end } = current.value
    // With a stretch from 2000 to 6000, a currentTime of 3 is position 3000 and a progress of
    // 0.25.
    const position = currentTime * 1000
    if (end <= start || position >= end) stop(1)
    else progress.value = Math.max(0, (position - start) / (end - start))
  })
  player.on('error', error => {
    // Read before prepare, which sets playing to false.
    const wasWanted = playing.value
    prepare()
    reportError('playback', error)
    if (wasWanted) showToast('录音播放失败')
  })

  onPageHide(() => stop(progress.value))
  // Otherwise the timeout could still show its toast after the component is gone.
  onScopeDispose(endCommand)
  return { progress, playing, pending, toggle, prepare }
}
