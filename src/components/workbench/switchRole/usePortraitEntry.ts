/*
 * Holds the authorization summary while its entry is visible, and undefined otherwise. A refresh
 * clears the old summary before it asks for a new one, and a failed request leaves it cleared.
 */
import { shallowRef } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { reportError } from '@/platform/log'
import {
  getAuthorizationSummary,
  portraitSessionKey,
  type AuthorizationSummary,
} from '@/services/portraitEntry'

/** Whether the outside CRM's accounts are offered to this user in this project. */
export function usePortraitEntry() {
  const summary = shallowRef<AuthorizationSummary>()
  const { begin, invalidate } = useLatest()

  function drop() {
    invalidate()
    summary.value = undefined
  }

  async function refresh() {
    summary.value = undefined
    const isLatest = begin()
    const key = portraitSessionKey()
    if (!key) return
    try {
      const { data } = await getAuthorizationSummary()
      // The key is read again because it may have changed during the request, and the answer would
      // then belong to the earlier one.
      if (isLatest() && key === portraitSessionKey()) summary.value = data?.entryVisible ? data : undefined
    } catch (error) {
      reportError('entrance to authorised accounts', error)
    }
  }
  return { summary, drop, refresh }
}
