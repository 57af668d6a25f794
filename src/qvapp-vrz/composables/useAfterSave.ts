import { promiseTimeout } from '@vueuse/core'
import { goBackOrHome } from '@/composables/useLeaveQuestion'
import { pageStack, usePage } from '@/platform/pages'

/**
 * Lets a success toast be read, tells the other pages, and leaves. Await it inside `useSubmit`, so that the
 * button stays busy. A user who has left in the meantime is not moved, but the lists still hear of the change.
 */
export function useAfterSave() {
  const { id } = usePage().entry
  return async (ms: number, announce?: () => void, leave: () => unknown = () => goBackOrHome()) => {
    await promiseTimeout(ms)
    announce?.()
    if (pageStack().at(-1)?.id === id) await leave()
  }
}
