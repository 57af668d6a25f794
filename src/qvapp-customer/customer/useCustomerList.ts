import { markRaw, toRaw } from 'vue'
import {
  getCustomerList,
  getCustomerListItem,
  type CustomerListQuery,
  type CustomerRecord,
} from '@/api/customerApi'
import { usePagedList } from '@/composables/usePagedList'
import { reportError } from '@/platform/log'
import { shouldRemoveMissingCustomer, type TodoRefreshMarker } from '@/services/todo-link-strategy'
import { trimmedText } from '@/utils/looseFields'

const quiet = { isShowToast: 'none' } as const

/** Customers page by page, and what changes single rows without loading the list again. */
export function useCustomerList(
  query: () => Partial<CustomerListQuery>,
  /** `ready`: the cards can be drawn; rows that come earlier wait for it. */
  { size = 20, ready }: { size?: number; ready?: () => Promise<unknown> } = {},
) {
  const record = usePagedList<CustomerRecord, Partial<CustomerListQuery>>(
    async params => {
      // The list says itself why a page failed.
      const [{ data }] = await Promise.all([getCustomerList(params, quiet), ready?.()])
      return { ...data, content: data?.content?.map(row => markRaw(row)) }
    },
    { size, params: query },
  )
  const rows = () => toRaw(record.list) as CustomerRecord[]
  const find = (id: string) =>
    id
      ? rows().find(row => [row.id, row.vorId, row.customerId].some(own => trimmedText(own) === id))
      : undefined

  /** A changed row is a new record: thousands of them need no watching. */
  const updateRow = (changed: Partial<CustomerRecord>): boolean =>
    record.replace(trimmedText(changed.id), row => markRaw({ ...row, ...changed }))

  async function fresh(id: string) {
    try {
      return await getCustomerListItem({ id })
    } catch (error) {
      reportError('customer row', error, id)
      return undefined
    }
  }

  /** The row stays as it is when the server has nothing for it. */
  async function updateCustomerSingle(id: unknown): Promise<boolean> {
    const row = find(trimmedText(id))
    if (!row) return false
    const answer = await fresh(trimmedText(row.id))
    return Boolean(answer?.data?.id) && updateRow({ ...answer!.data, id: row.id })
  }

  function removeCustomerSingle(id: unknown): boolean {
    const row = find(trimmedText(id))
    return Boolean(row) && record.remove(row!.id)
  }

  /** After a handled reminder, the customer's row shows what it has changed, or disappears. */
  async function refreshCustomerTodoFields(id: unknown, marker?: Partial<TodoRefreshMarker> | null) {
    const row = find(trimmedText(id))
    if (!row) return false
    const answer = await fresh(trimmedText(row.id))
    if (!answer) return false
    if (!answer.data?.id) return shouldRemoveMissingCustomer(marker) && removeCustomerSingle(row.id)
    return updateRow({ ...answer.data, id: row.id, todos: answer.data.todos ?? [] })
  }

  const refreshCustomerListKeepPosition = () => record.rebuild()

  return {
    record,
    refreshCustomerListKeepPosition,
    refreshCustomerTodoFields,
    removeCustomerSingle,
    updateCustomerSingle,
    updateRow,
  }
}
