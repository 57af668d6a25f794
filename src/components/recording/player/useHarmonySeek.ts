import { computed } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { reportError } from '@/platform/log'

interface HarmonySeek {
  /** Delay in ms between the pause and the seek. */
  seekAfter: number
  /** Delay in ms between the seek and the restart. */
  resumeAfter: number
  pause(): void
  seek(): void
  resume(): void
  /** Runs in place of `resume` when the seek throws. */
  recover(): void
}

/** The HarmonyOS player only seeks while paused, and needs a moment before and after. */
export function useHarmonySeek({ seekAfter, resumeAfter, pause, seek, resume, recover }: HarmonySeek) {
  const resuming = useTimeoutFn(resume, resumeAfter, { immediate: false })
  const seeking = useTimeoutFn(
    () => {
      try {
        seek()
        resuming.start()
      } catch (error) {
        reportError('seek', error)
        recover()
      }
    },
    seekAfter,
    { immediate: false },
  )

  return {
    /** Playback is paused for a seek and will restart by itself. */
    isActive: computed(() => seeking.isPending.value || resuming.isPending.value),
    start() {
      resuming.stop()
      pause()
      seeking.start()
    },
    cancel() {
      seeking.stop()
      resuming.stop()
    },
  }
}
