import { computed, onScopeDispose, ref, watch } from 'vue'
import { showToast } from '@/platform/dialogs'
import { usePlayer } from '@/platform/audio'
import { onPageHide } from '@/platform/pages'

/** A stretch of a recording, or a whole one that is stored as several files. */
export interface Clip {
  url?: string
  /** ms from the start of the recording. */
  beginTime?: number | string | null
  endTime?: number | string | null
  /** `duration` in ms, until the file itself has told it. */
  fragments?: { url: string; duration?: number }[]
}
interface Part {
  url: string
  from: number
  length: number
}

const secondsOf = (ms: unknown) => Math.max(0, Number(ms) / 1000 || 0)

function partsOf(clip: Clip | undefined): Part[] {
  if (clip?.fragments?.length)
    return clip.fragments.map(({ url, duration }) => ({ url, from: 0, length: secondsOf(duration) }))
  if (!clip?.url) return []
  const from = secondsOf(clip.beginTime)
  return [{ url: clip.url, from, length: Math.max(0, secondsOf(clip.endTime) - from) }]
}

/** Plays exactly the stretch of a clip, and goes through the files of a recording as if they were one. */
export function usePassagePlayer(clip: () => Clip | undefined) {
  const player = usePlayer()
  const parts = ref<Part[]>([])
  const at = ref(0)
  /** Seconds within the current part. */
  const second = ref(0)
  const playing = ref(false)
  const waiting = ref(false)

  const before = (index: number) => parts.value.slice(0, index).reduce((sum, { length }) => sum + length, 0)
  const length = computed(() => before(parts.value.length))
  const position = computed(() => Math.min(before(at.value) + second.value, length.value || Infinity))
  const progress = computed(() => (length.value ? position.value / length.value : 0))
  const isWhole = () => Boolean(clip()?.fragments?.length)

  function load(index: number) {
    const part = parts.value[index]
    at.value = index
    second.value = 0
    if (!part) return
    player.until = part.length && !isWhole() ? part.from + part.length : undefined
    player.startTime = part.from
    if (player.src === part.url) player.seek(part.from)
    else player.src = part.url
  }

  /** The record of a file may lack its length, or give it in seconds. */
  function readLength(part: Part) {
    const file = new Audio()
    file.preload = 'metadata'
    file.onloadedmetadata = () => Number.isFinite(file.duration) && (part.length = file.duration)
    file.src = part.url
  }

  function prepare() {
    player.pause()
    playing.value = waiting.value = false
    parts.value = partsOf(clip())
    load(0)
    // After the sound that is played first: on a slow line it would wait for them.
    if (isWhole()) parts.value.forEach(readLength)
  }
  watch(clip, prepare, { immediate: true })

  function play({ fromStart = false } = {}) {
    if (!parts.value.length) return showToast('音频地址错误')
    if (fromStart || progress.value >= 1) load(0)
    waiting.value = true
    player.play()
  }
  function pause() {
    waiting.value = false
    player.pause()
  }

  player.on('canplay', () => {
    const part = parts.value[at.value]
    if (part && !part.length && Number.isFinite(player.duration)) part.length = player.duration - part.from
  })
  player.on('play', () => {
    playing.value = true
    waiting.value = false
  })
  player.on('waiting', () => (waiting.value = playing.value))
  player.on('timeupdate', ({ currentTime }) => {
    waiting.value = false
    second.value = Math.max(0, currentTime - (parts.value[at.value]?.from ?? 0))
  })
  for (const event of ['pause', 'stop'] as const)
    player.on(event, () => (playing.value = waiting.value = false))
  player.on('ended', () => {
    if (at.value + 1 < parts.value.length) {
      load(at.value + 1)
      player.play()
      return
    }
    playing.value = false
    // A clip goes back to its start; a whole recording stays at its end until it is played again.
    second.value = isWhole() ? parts.value[at.value].length : 0
  })
  player.on('error', ({ reason }) => {
    playing.value = waiting.value = false
    if (reason !== 'denied') showToast('音频播放失败')
  })

  onPageHide(pause)
  onScopeDispose(pause)
  return {
    playing,
    waiting,
    position,
    length,
    progress,
    play,
    pause,
    rewind: prepare,
    setRate: (rate: number) => (player.playbackRate = rate),
  }
}
