/*
 * Puts a segment's conditions into words, once as a short summary joined with `>` and once as full
 * lines with the field names. Both views are built from the same texts, which `valueText` words
 * according to the field's format, and both begin with the group name if there is one.
 */
import type { ConditionField } from '@/api/customerGroupApi'
import { conditionOptionLabel, dateConditionLabel } from '@/qvapp-customer/edit/conditionText'
import { textFilterText } from '@/qvapp-customer/edit/text-filter'
import { shorten } from '@/utils/cutText'
import type { TempGroupCondition } from '@/utils/temp-condition'
import { fieldCodeOf } from '@/utils/temp-condition'

function valueText(condition: TempGroupCondition, fields: ConditionField[]) {
  const { descVal, supportOther, otherContent } = condition
  // Accepts a single value, a list or nothing. The result is a new array, so the `push` below
  // leaves the condition itself unchanged.
  const values = [condition.values ?? []].flat()
  // Makes a format given as text comparable with the numbers below; a missing one becomes NaN and
  // falls through to the description or the option labels.
  const format = Number(condition.fieldFormat)
  if (format === 3) return textFilterText(condition.operator, values) || values.join('、')
  if (format === 4) return values.join('、')
  // The values 1 and 5 give `1~5`.
  if (format === 6) return values.join('~')
  if (format === 5) return dateConditionLabel(fieldCodeOf(condition), condition, values, fields)
  // A stored description wins over labels looked up from the options.
  if (descVal) return descVal.replaceAll('|', '、')
  if (supportOther && !values.includes('other')) values.push('other')
  return conditionOptionLabel(fieldCodeOf(condition), values, fields, otherContent)
}

/** The segment as a one-line summary and as full lines. */
export function generateFilterList(
  conditions: TempGroupCondition[],
  groupName: string,
  fields: ConditionField[],
) {
  const own = conditions.map(one => ({ name: one.fieldName ?? '', text: valueText(one, fields) }))
  const group = groupName ? [groupName.replaceAll('|', '、')] : []
  return {
    filterStr: [...group, ...own.map(({ text }) => shorten(text, 5))].join('>'),
    filterList: [...group, ...own.map(({ name, text }) => `${name}：${text}`)],
  }
}
