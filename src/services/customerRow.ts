import type { CustomerRecord, VorId } from '@/api/customerApi'
import { openPage } from '@/platform/pages'

type Row = Partial<CustomerRecord>
let tapped: Row | undefined

/** Opens a page from a customer's row. The customer's page shows the row until its own record has loaded. */
export async function openFromRow(url: string, row?: Row) {
  tapped = row
  const moved = await openPage(url)
  // The next page may be opened by a link, which has no row.
  if (tapped === row) tapped = undefined
  return moved
}

/** The row that this customer's page is being opened from. */
export const rowOf = (vorId: VorId): Row | undefined =>
  tapped?.cusName && String(tapped.vorId || tapped.id) === vorId ? tapped : undefined
