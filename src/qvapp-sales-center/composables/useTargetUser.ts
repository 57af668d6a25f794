import { ref } from 'vue'
import type { CursorPage } from '@/api/staff-center-api'
import { promiseTimeout } from '@vueuse/core'
import { goBackOrHome, useIsOnTop } from '@/composables/goBackOrHome'
import { showToast } from '@/platform/dialogs'
import { onPageLoad, queryText } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import { normalizePositiveId } from '@/utils/ids'
import { check } from '../utils/checks'

/** The staff member named by the route. Without a valid id the page says so and goes back. */
export function useTargetUser(onReady: (query: Parameters<typeof queryText>[0]) => unknown) {
  const targetUserId = ref('')
  const isOnTop = useIsOnTop()
  onPageLoad(query => {
    targetUserId.value = normalizePositiveId(queryText(query, 'targetUserId')) ?? ''
    if (targetUserId.value) return void onReady(query)
    showToast('缺少员工信息')
    void promiseTimeout(500).then(() => (isOnTop() ? goBackOrHome() : undefined))
  })
  return targetUserId
}

/** Gives a request's failure a fallback text. */
export const orFail = <T>(request: Promise<T>, fallback: string): Promise<T> =>
  request.catch(cause => Promise.reject(new Error(failureText(cause, fallback), { cause })))

export function cursorPageOf<T>(page: CursorPage<T> | null | undefined, message: string) {
  check(Array.isArray(page?.items), message)
  const { items, hasMore, nextCursorTime: cursorTime, nextCursorId: cursorId } = page
  return {
    content: items,
    // Without a cursor the next request would bring the first page again.
    hasMore: hasMore === true && Boolean(cursorTime || cursorId),
    cursor: { cursorTime, cursorId },
  }
}
