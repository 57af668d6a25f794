import { useIntervalFn } from '@vueuse/core'
import { ref } from 'vue'

/** A position that advances once a second; reports have no audio yet. */
export function useSimulatedPlayback(duration: number, start: number) {
  const position = ref(start)
  const isDragging = ref(false)
  const { isActive: isPlaying, pause, resume } = useIntervalFn(tick, 1000, { immediate: false })

  function tick() {
    if (!isDragging.value) seek(position.value + 1)
  }

  function seek(seconds: number) {
    position.value = Math.min(duration, Math.max(0, seconds))
    if (position.value >= duration) pause()
  }

  function release(seconds: number) {
    isDragging.value = false
    seek(seconds)
    if (isPlaying.value) resume()
  }

  const toggle = () => (isPlaying.value ? pause() : resume())
  return { position, isDragging, isPlaying, seek, release, toggle }
}
