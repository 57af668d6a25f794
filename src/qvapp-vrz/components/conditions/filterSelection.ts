/*
 * Holds the rules of a chip selection as functions that return a new selection and leave the given
 * one as it was, so a caller has to keep the result. A selection starts in `startSelection`,
 * passes through `toggleChip` for each tap and ends in `resolveFilter`, which turns its ids into
 * records. The time chip is kept apart from the other ids because it carries two dates.
 */
import type { FilterGroup, FilterOption, FiltrateResult, FiltrateSelection } from './types'

/** A pane's working selection: every member is present. */
export interface WorkingSelection {
  selectId: string[]
  timeData: { timeId: string; startTime: number; endTime: number }
  inputData: Record<string, string>
}

export function startSelection(given?: FiltrateSelection | null, now = Date.now()): WorkingSelection {
  // Dates that are missing or 0 both fall back to `now` below.
  const { timeId = '', startTime, endTime } = given?.timeData ?? {}
  return {
    selectId: [...(given?.selectId ?? [])],
    timeData: { timeId, startTime: startTime || now, endTime: endTime || now },
    inputData: { ...given?.inputData },
  }
}

/** The selection after a tap on a chip. */
export function toggleChip(selection: WorkingSelection, group: FilterGroup, id: string): WorkingSelection {
  const { selectId, timeData } = selection
  if (group.actionType === 'radioTime')
    return { ...selection, timeData: { ...timeData, timeId: timeData.timeId === id ? '' : id } }
  // A radio chip clears its whole group, a multi chip just itself. A chip that was chosen before
  // the tap is not added again.
  const replaced = group.actionType === 'radio' ? (group.children ?? []).map(chip => chip.id) : [id]
  const others = selectId.filter(one => !replaced.includes(one))
  return { ...selection, selectId: selectId.includes(id) ? others : [...others, id] }
}

/** Digits only, without leading zeros; a lone "0" stays. */
export const wholeNumberText = (typed: string) => typed.replace(/\D/g, '').replace(/^0+(?=\d)/, '')

/** The chosen chips as records. Ids that the groups lack are skipped. */
export function resolveFilter(groups: readonly FilterGroup[], selection: WorkingSelection): FiltrateResult {
  const chips = new Map(groups.flatMap(group => group.children ?? []).map(chip => [chip.id, chip]))
  const { timeId, startTime, endTime } = selection.timeData
  const select = selection.selectId.flatMap<FilterOption>(id => (chips.has(id) ? { ...chips.get(id)! } : []))
  // A missing entry gives NaN and empty text gives 0; the test below turns both away.
  const expireDay = Number(selection.inputData.expireDay)
  if (Number.isInteger(expireDay) && expireDay > 0)
    select.push({ id: 'expireDay', name: '逾期时间', field: 'expireDay', value: expireDay })
  const timeChip = chips.get(timeId)
  return { select, timeList: timeChip ? [{ ...timeChip, startTime, endTime }] : [] }
}
