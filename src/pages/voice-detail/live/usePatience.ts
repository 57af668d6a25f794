import { ref, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'

const longest = 5 * 60_000

/** Turns true when something has been waited for so long that it will hardly come. */
export function usePatience(isWaiting: () => boolean, ms = longest) {
  const isOverdue = ref(false)
  const { start, stop } = useTimeoutFn(() => (isOverdue.value = true), ms, { immediate: false })
  watch(
    isWaiting,
    now => {
      isOverdue.value = false
      if (now) start()
      else stop()
    },
    { immediate: true },
  )
  return isOverdue
}
