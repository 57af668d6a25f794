import { promiseTimeout } from '@vueuse/core'
import { goBackOrHome, useIsOnTop } from '@/composables/useLeaveQuestion'

/**
 * Lets a success toast be read, tells the other pages, and leaves. Await it inside `useSubmit`, so that the
 * button stays busy. A user who has left in the meantime is not moved, but the lists still hear of the change.
 */
export function useAfterSave() {
  const isOnTop = useIsOnTop()
  return async (ms: number, announce?: () => void, leave: () => unknown = () => goBackOrHome()) => {
    await promiseTimeout(ms)
    announce?.()
    if (isOnTop()) await leave()
  }
}
