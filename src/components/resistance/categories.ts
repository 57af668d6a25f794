/** The category tabs over a list of resistance points. */
import type { ResistancePointRow } from '@/api/resistance'

export type ResistanceCategory = { label: string; value: string }

const OTHERS = '其他因素'
const categoryOf = ({ category }: ResistancePointRow) =>
  typeof category === 'string' ? category.trim() : (category ?? '')

export function buildCategoriesFromList(rows: readonly ResistancePointRow[]): ResistanceCategory[] {
  const found = new Set(rows.map(categoryOf))
  const hasBlank = found.delete('')
  const tabs = [{ label: '全部', value: 'all' }, ...[...found].map(value => ({ label: value, value }))]
  if (hasBlank && found.size && !found.has(OTHERS)) tabs.push({ label: OTHERS, value: '__others__' })
  return tabs
}

export function filterListByCategory<Row extends ResistancePointRow>(rows: readonly Row[], value: string) {
  const takesBlank = value === '__others__' || value === OTHERS
  return rows.filter(
    row => value === 'all' || (categoryOf(row) === '' ? takesBlank : categoryOf(row) === value),
  )
}

/** The strip's offset for the selected tab: the start for the first two, the end for the last three. */
export function tabOffset(index: number, count: number, visibleWidth: number, contentWidth: number) {
  const room = Math.max(0, contentWidth - visibleWidth)
  if (index < 2) return 0
  if (count > 3 && index >= count - 3) return room
  return Math.min(room, Math.max(0, (index * contentWidth) / count - visibleWidth / 2))
}
