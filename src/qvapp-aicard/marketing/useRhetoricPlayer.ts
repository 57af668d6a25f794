/*
 * Drives one audio player through the nodes of a set and mirrors its condition in a reactive state
 * for the playback bar. handlePlay selects a node and starts it; the events of the player then
 * update the state, and the end of one example calls handlePlay for the next.
 */
import { reactive, watch } from 'vue'
import { usePlayer } from '@/platform/audio'
import { reportError } from '@/platform/log'
import { onPageHide } from '@/platform/pages'
import { systemInfo } from '@/platform/system'
import type { Ref } from 'vue'
import type { RhetoricContext } from './api/rhetoric'

/** Plays the audio examples one after the other. `onStart` runs when a new node begins to play. */
export function useRhetoricPlayer(nodes: Readonly<Ref<RhetoricContext[]>>, onStart: (index: number) => void) {
  const player = usePlayer()
  const canSetSpeed = systemInfo().platform !== 'harmonyos'
  const state = reactive({
    currentAudioIndex: -1,
    isPlaying: false,
    currentTime: 0,
    duration: 0,
    playbackRate: '1',
  })
  // True from the choice of a node until its first play event, so resuming after a pause does not
  // run onStart again.
  let isStarting = false

  const applyRate = () => canSetSpeed && (player.playbackRate = Number(state.playbackRate))
  watch(() => state.playbackRate, applyRate)

  function closeMediaControll() {
    player.stop()
    Object.assign(state, { currentAudioIndex: -1, isPlaying: false })
  }

  /** Plays the first node with audio from `from` on; past the last one the bar closes. */
  function handlePlay(from: number) {
    // Nodes without audio are skipped. With audio at 1 and 4, starting from 2 plays 4, and
    // starting from 5 closes the bar.
    const index = nodes.value.findIndex((node, at) => at >= from && node.contextMp3File)
    if (index < 0) return closeMediaControll()
    player.stop()
    Object.assign(state, { currentAudioIndex: index, currentTime: 0, duration: 0 })
    isStarting = true
    player.src = nodes.value[index].contextMp3File!
    // Set again for each new source, so the chosen speed carries over from node to node.
    applyRate()
    player.play()
  }

  // Leaves isPlaying alone; the play and pause events set it, so the state follows the player and
  // not the tap.
  const toggle = () => (state.isPlaying ? player.pause() : player.play())
  function seek(seconds: number) {
    state.currentTime = seconds
    player.seek(seconds)
  }

  player.on('play', () => {
    state.isPlaying = true
    if (isStarting) onStart(state.currentAudioIndex)
    isStarting = false
  })
  player.on('pause', () => (state.isPlaying = false))
  player.on('timeupdate', ({ currentTime }) => {
    state.currentTime = currentTime
    // The duration can be NaN before the audio's metadata is known; until then the state keeps its
    // 0.
    if (Number.isFinite(player.duration)) state.duration = player.duration
  })
  player.on('ended', () => handlePlay(state.currentAudioIndex + 1))
  player.on('error', error => {
    reportError('audio example', error)
    state.isPlaying = false
    // Returns to the start but keeps the node selected, so toggle can try it again.
    seek(0)
  })
  onPageHide(() => player.pause())

  return { state, canSetSpeed, handlePlay, toggle, seek, closeMediaControll }
}
export type RhetoricPlayer = ReturnType<typeof useRhetoricPlayer>
