import { useTimeoutFn } from '@vueuse/core'
import { goBack, usePage } from '@/platform/pages'

/** Goes back a moment after a success, so that its toast can be read; not when the user has left the page already. */
export function useDelayedBack(ms = 1000): () => void {
  const { shown } = usePage()
  const { start } = useTimeoutFn(
    () => {
      if (shown.value) void goBack()
    },
    ms,
    { immediate: false },
  )
  return start
}
