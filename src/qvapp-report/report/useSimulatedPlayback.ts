import { useIntervalFn } from '@vueuse/core'
import { ref } from 'vue'

/** A position that advances once a second; reports have no audio yet. */
export function useSimulatedPlayback(duration: number, start: number) {
  const position = ref(start)
  /** The place under the finger, while it moves the knob. */
  const held = ref<number>()
  const { isActive: isPlaying, pause, resume } = useIntervalFn(tick, 1000, { immediate: false })

  function tick() {
    if (held.value === undefined) seek(position.value + 1)
  }

  function seek(seconds: number) {
    position.value = Math.min(duration, Math.max(0, seconds))
    if (position.value >= duration) pause()
  }

  function release(seconds: number) {
    seek(seconds)
    if (isPlaying.value) resume()
  }

  const toggle = () => (isPlaying.value ? pause() : resume())
  return { position, held, isPlaying, seek, release, toggle }
}
