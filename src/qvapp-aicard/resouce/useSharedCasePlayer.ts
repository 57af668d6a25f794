/*
 * Wraps the platform's audio player in reactive state that a page can show, and notices when
 * enough of the sound was heard. The player's events fill in isPlaying, duration and the running
 * time, converted from seconds to ms. audioInit gives the player its address; after an error it
 * runs again with the address kept in fileUrl.
 */
import { reactive } from 'vue'
import { usePlayer } from '@/platform/audio'
import { showToast } from '@/platform/dialogs'
import { failureText } from '@/qv-base/http/failure'

const listenedAfter = 119_000
const loadingAttempts = 2

/** The player of a shared case. `onListened` runs once, when the listener has heard enough of it. */
export function useSharedCasePlayer(onListened: () => void) {
  const player = usePlayer()
  /** Times in ms; the duration is 0 until the sound can play. */
  const state = reactive({ isPlaying: false, currentTime: 0, duration: 0, rate: 1 })
  let fileUrl = ''
  let attempts = 0
  let isReported = false

  function audioInit(url = fileUrl) {
    fileUrl = url
    attempts++
    Object.assign(player, { src: url, title: '正在播放', volume: 1, playbackRate: 1 })
    Object.assign(state, { currentTime: 0, rate: 1 })
    player.pause()
  }

  player.on('canplay', () => {
    if (Number.isFinite(player.duration)) state.duration = player.duration * 1000
  })
  player.on('play', () => (state.isPlaying = true))
  for (const event of ['waiting', 'stop', 'pause', 'ended'] as const)
    player.on(event, () => (state.isPlaying = false))
  player.on('error', error => {
    state.isPlaying = false
    showToast(failureText(error, '音频加载错误'))
    // attempts includes the first load, so with two allowed an error leads to one reload and the
    // next error ends here.
    if (attempts >= loadingAttempts) return
    player.stop()
    player.src = ''
    audioInit()
  })
  player.on('timeupdate', ({ currentTime }) => {
    state.isPlaying = !player.paused
    // A duration of 0 would make the limit below -1000, which counts as reached at once.
    if (!state.duration) return
    state.currentTime = Math.min(currentTime * 1000, state.duration)
    // A sound of 200 s counts as heard at 119 s, one of 60 s at 59 s.
    const enough = state.duration >= listenedAfter ? listenedAfter : state.duration - 1000
    if (isReported || state.currentTime < enough) return
    isReported = true
    onListened()
  })

  function seek(time: number) {
    state.currentTime = time
    player.seek(time / 1000)
  }
  const setRate = (rate: number) => (state.rate = player.playbackRate = rate)
  return { state, audioInit, seek, setRate, play: () => player.play(), pause: () => player.pause() }
}
