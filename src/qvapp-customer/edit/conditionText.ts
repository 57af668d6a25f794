/** What filter conditions say, for those who read them. */
import type { ConditionField, ConditionOption } from '@/api/customerGroupApi'
import { formatDynamicsTimeLabel } from '@/utils/customerText'
import { formatRecentTime } from '@/utils/date'
import { fieldCodeOf, type TempGroupCondition } from '@/utils/temp-condition'
import { textFilterText } from './text-filter'

/**
 * Depth first, a node before its children, so the first of several equal values gives the name.
 * Both sides are compared as text: 9 finds "9".
 */
const findOption = (options: readonly ConditionOption[], value: unknown): ConditionOption | undefined => {
  for (const option of options) {
    if (String(option.value) === String(value)) return option
    const below = findOption(option.children ?? [], value)
    if (below) return below
  }
  return undefined
}

/** The names of chosen options, joined by "、"; an unknown value shows itself. */
export function conditionOptionLabel(
  fieldCode: string,
  values: unknown,
  fields: readonly ConditionField[] = [],
  otherText = '',
): string {
  // A field that is not in the list has no options, so its values show themselves.
  const options = fields.find(field => fieldCodeOf(field) === fieldCode)?.values ?? []
  // One value and a list are treated alike; empty ones are dropped so that no stray "、" appears.
  return [values]
    .flat()
    .filter(value => value !== null && value !== undefined && value !== '')
    .map(value => {
      // Comes before the search, as an option named 其他 would otherwise hide the typed text.
      if (value === 'other') return otherText ? `其他-${otherText}` : '其他'
      return findOption(options, value)?.name ?? String(value)
    })
    .join('、')
}

/** "2025-03-01 至 2025-03-31", or the name of a relative time. */
export function dateConditionLabel(
  _fieldCode: string,
  condition: TempGroupCondition | undefined,
  values: readonly unknown[] | null | undefined = condition?.values,
  _fields: readonly ConditionField[] = [],
): string {
  // The rule goes first because the days stored beside it may be those of an earlier day.
  const relative = formatDynamicsTimeLabel(condition)
  if (relative) return relative
  // Cuts off the time, and leaves out an empty end: ["2025-03-01", ""] reads as one day without 至.
  const days = (values ?? []).map(value => String(value ?? '').slice(0, 10)).filter(Boolean)
  return days.join(' 至 ')
}

const day = (value: unknown) => formatRecentTime(String(value ?? '').slice(0, 10), { appendTime: false })

/** A condition of an earlier filter, in short. */
export function conditionDescription(condition: TempGroupCondition): string {
  // Missing values become an empty list, a single one a list of one.
  const values = [condition.values ?? []].flat()
  switch (Number(condition.fieldFormat)) {
    case 3:
      // If the operator gives no text, the first value is shown.
      return textFilterText(condition.operator, values) || String(values[0] ?? '')
    case 5: {
      const relative = formatDynamicsTimeLabel(condition)
      return relative || values.map(day).join(' - ')
    }
    case 6:
      return values.join(' ~ ')
    case 7:
      return String(values[0] ?? '')
  }
  // Options, trees and typed texts end here, as does a condition without a format. `descVal` is
  // preferred because values may be mere codes; "A级|B级" reads "A级、B级".
  return (condition.descVal || values.join('|')).replaceAll('|', '、')
}
