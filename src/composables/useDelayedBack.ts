import { useTimeoutFn } from '@vueuse/core'
import { usePage } from '@/platform/pages'
import { goBackOrHome } from './useLeaveQuestion'

/**
 * Goes back a moment after a success, so that its toast can be read; home from a page that a link opened.
 * Not when the user has left the page already.
 */
export function useDelayedBack(ms = 1000): () => void {
  const { shown } = usePage()
  return useTimeoutFn(() => shown.value && goBackOrHome(), ms, { immediate: false }).start
}
