/** How a list of customers takes over what happened while another page covered it. */
import { takeTodoRefreshMarker } from '@/services/todo-link-strategy'
import type { CustomerChange } from '@/utils/customerEvents'
import { takeAvatarRefresh } from './cardActions'
import type { useCustomerList } from './useCustomerList'

type CustomerRows = ReturnType<typeof useCustomerList>

/** Another page has changed a customer. */
export async function takeChange(list: CustomerRows, { action, id, vorId }: CustomerChange = {}) {
  if (action === 'refresh') {
    // The row that was changed first, then all that are loaded.
    if (list.record.params.page > 1) void list.updateCustomerSingle(id || vorId)
    await list.refreshCustomerListKeepPosition()
  } else if (action === 'remove') list.removeCustomerSingle(vorId || id)
  else if (action === 'todo') await list.refreshCustomerTodoFields(id || vorId)
  else await list.updateCustomerSingle(id || vorId)
}

/** The list shows again: rows marked by what its cards opened are renewed, or all that are on the screen. */
export async function showAgain(list: CustomerRows, route: string, [from, to]: [number, number]) {
  const { record } = list
  const changed = takeAvatarRefresh()
  if (changed && !record.loading) void list.updateCustomerSingle(changed)
  const ids = record.list.map(({ id }) => id)
  const marker = takeTodoRefreshMarker(route, ids)
  if (marker) await list.refreshCustomerTodoFields(marker.id, marker)
  else if (record.error) await record.retry()
  else await record.renew(from, to)
}
