import type { PagedRecord } from './usePagedList'

/** What renders a list: `WindowedRows`, or the `PageFooterIndicator` below plain rows. */
export interface ShownRows {
  /** The first and the last row on the screen. */
  rowsOnShow(): [number, number]
}

/** When a page shows again: renews the rows on the screen, or the whole list if one of them is no longer there. */
export async function renewShown(record: PagedRecord<any>, rows?: ShownRows | null) {
  // On a new day the list loads again by itself. Before its first load, waiting would show the empty view.
  if (record.list.length) await new Promise(done => setTimeout(done))
  if (record.loading) return
  if (!rows || !record.list.length || record.error) return void (await record.rebuild())
  const [from, to] = rows.rowsOnShow()
  const before = record.list.slice(from, to + 1)
  await record.renew(from, to)
  if (!record.loading && record.list.some(row => before.includes(row))) await record.rebuild()
}
