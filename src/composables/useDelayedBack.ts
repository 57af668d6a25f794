import { useTimeoutFn } from '@vueuse/core'
import { goBack, usePage } from '@/platform/pages'
import { redirectToHome } from '@/qv-base/utils/tools'

/**
 * Goes back a moment after a success, so that its toast can be read; home from a page that a link opened.
 * Not when the user has left the page already.
 */
export function useDelayedBack(ms = 1000): () => void {
  const { shown } = usePage()
  const { start } = useTimeoutFn(
    async () => {
      if (!shown.value) return
      const moved = await goBack()
      if (!moved.ok && moved.error.reason === 'notFound') await redirectToHome()
    },
    ms,
    { immediate: false },
  )
  return start
}
