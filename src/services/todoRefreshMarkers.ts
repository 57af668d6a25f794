/** Which customer's reminders to renew when a list shows again: one marker a listing page. */
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { isRecord } from '@/utils/looseFields'

export interface TodoRefreshMarker {
  /** Route of the listing page. */
  sourcePage: string
  linkCode: string
  todoId: string
  /** The customer. */
  id: string
  visitId: string
}

const key = '_QV_CUSTOMER_TODO_REFRESH_MARKERS'
const keyOf = (sourcePage = '') => sourcePage.trim().replace(/^\//, '')

function markers(): Record<string, TodoRefreshMarker> {
  const stored = storage.get(key)
  return isRecord(stored) ? stored : {}
}

/** An unreadable or full storage never keeps a reminder from opening. */
function guarded<T>(failure: string, work: () => T): T | null {
  try {
    return work()
  } catch (error) {
    reportError(failure, error)
    return null
  }
}

export function writeTodoMarker(marker: TodoRefreshMarker) {
  const page = keyOf(marker.sourcePage)
  if (!page || !marker.linkCode || !marker.id) return
  guarded('写入客户待办刷新标记失败:', () =>
    storage.set(key, { ...markers(), [page]: { ...marker, sourcePage: page } }),
  )
}

function remove(page: string) {
  const left = markers()
  delete left[page]
  storage.set(key, left)
}

export function clearTodoMarker(sourcePage?: string) {
  guarded('清理客户待办刷新标记失败:', () => remove(keyOf(sourcePage)))
}

/** Returns the page's marker once; with ids only when it is about one of these customers. */
export function takeTodoRefreshMarker(sourcePage?: string, ids: unknown[] = []): TodoRefreshMarker | null {
  return guarded('读取客户待办刷新标记失败:', () => {
    const page = keyOf(sourcePage)
    const marker = markers()[page]
    if (!page || !marker?.linkCode) return null
    const wanted = ids.map(id => String(id ?? '').trim()).filter(Boolean)
    if (wanted.length && !wanted.includes(String(marker.id).trim())) return null
    remove(page)
    return marker
  })
}

/** A customer whom the server no longer returns after this reminder leaves the list. */
export const shouldRemoveMissingCustomer = (marker?: Partial<TodoRefreshMarker> | null) =>
  Boolean(marker?.linkCode)
