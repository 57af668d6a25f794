import type { PagedRecord } from './usePagedList'

/** What renders a list: `WindowedRows`, or the `PageFooterIndicator` below plain rows. */
export interface ShownRows {
  /** The first and the last row on the screen. */
  rowsOnShow(): [number, number]
}

/** The places of the first and the last of these rows that are on the screen. */
export function rowsOnScreen(rows: Element[]): [number, number] {
  const boxes = rows.map(row => row.getBoundingClientRect())
  const first = boxes.findIndex(({ bottom }) => bottom > 0)
  const last = boxes.findLastIndex(({ top }) => top < innerHeight)
  return [Math.max(0, first), Math.max(0, last)]
}

/** When a page shows again: renews the rows on the screen, or the whole list if one of them is no longer there. */
export async function renewShown(record: PagedRecord<any>, rows?: ShownRows | null) {
  // On a new day the list loads again by itself. Before its first load, waiting would show the empty view.
  if (record.list.length) await new Promise(done => setTimeout(done))
  if (!rows || !record.list.length || record.error) return void (record.loading || (await record.rebuild()))
  const [from, to] = rows.rowsOnShow()
  const before = record.list.slice(from, to + 1)
  await record.renew(from, to)
  if (!record.loading && record.list.some(row => before.includes(row))) await record.rebuild()
}
