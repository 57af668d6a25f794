/** The conditions that select a task's customers. */
import type { FieldMetadata, FieldOption } from '@/api/follow-task-api'
import { listOf } from '@/qv-base/http/dataOf'
import { toTimestampMs } from '@/utils/date'

export interface FilterField extends FieldMetadata {
  value: string
  label: string
  options: FieldOption[]
}
/**
 * The id plays no part in the checks: two conditions with different ids but the same field,
 * operator and values count as repeated.
 */
export interface FilterCondition {
  id: number
  field: string
  operator: string
  values: any[]
}

/**
 * Fills value and id from one another, and name and label likewise, down through all children, so
 * that later code can rely on value and name. A value of 0 is kept, as only null and undefined
 * fall back to the id.
 */
function normalizeOption(option: FieldOption): FieldOption {
  const value = option.value ?? option.id
  const name = option.name ?? option.label ?? String(value)
  return {
    id: value,
    value,
    name,
    label: name,
    children: option.children && listOf(option.children).map(normalizeOption),
  }
}
export const toFilterField = (field: FieldMetadata): FilterField => ({
  ...field,
  value: field.fieldKey,
  label: field.fieldName || field.fieldKey,
  options: listOf(field.options).map(normalizeOption),
})

const isDuration = ({ inputType, type }: FieldMetadata) => [inputType, type].includes('duration')

/**
 * The order decides: options win over the format, so a field with fieldFormat 5 that also has
 * options is picked from a list and not from a calendar. One option with children is enough for a
 * tree.
 */
export function valueKindOf(field: FilterField) {
  if (field.options.some(option => option.children?.length)) return 'tree'
  if (field.options.length) return 'options'
  if (field.fieldFormat === 5) return 'date'
  return isDuration(field) || [4, 7].includes(field.fieldFormat ?? 0) ? 'number' : 'text'
}

const emptyOperators = ['empty', 'not_empty']
export const needsValue = (operator: string) => !emptyOperators.includes(operator)

const operatorLabels: Record<string, string> = {
  eq: '等于',
  ne: '不等于',
  contains: '包含',
  not_contains: '不包含',
  before: '早于',
  after: '晚于',
  empty: '为空',
  not_empty: '不为空',
}
const numberLabels: Record<string, string> = { before: '小于', after: '大于' }
/** A number as `sample` selects the wording for numbers. */
export const operatorLabel = (operator: string, sample?: unknown) =>
  (Number.isFinite(Number(sample)) && numberLabels[operator]) || operatorLabels[operator] || operator

/**
 * The first entry matters, as a row that changes to another field starts with it. For choices,
 * formats 2 and 9 compare by containment and the others by equality.
 */
export function operatorsOf(field?: FilterField) {
  if (!field) return []
  const kind = valueKindOf(field)
  const choice = [2, 9].includes(field.fieldFormat ?? 0) ? ['contains', 'not_contains'] : ['eq', 'ne']
  const own = {
    tree: choice,
    options: choice,
    date: ['after', 'before', 'eq'],
    number: ['after', 'before', 'eq', 'ne'],
    text: ['contains', 'not_contains', 'eq', 'ne'],
  }[kind]
  return [...own, ...emptyOperators].map(value => ({
    value,
    label: operatorLabel(value, kind === 'number' ? 0 : undefined),
  }))
}

const flatten = (options: FieldOption[]): FieldOption[] =>
  options.flatMap(option => [option, ...flatten(option.children ?? [])])
/**
 * Looks at every level of a tree. The match is strict, so the text '1' doesn't find an option with
 * the number 1, and a value without an option is shown as it is.
 */
export const valueNamesOf = ({ values }: FilterCondition, field?: FilterField) =>
  values.map(
    value => flatten(field?.options ?? []).find(option => option.value === value)?.name ?? String(value),
  )

/**
 * A 0 counts as a value because it is tested as text, while blanks or an empty list don't. The
 * operators for empty and not empty need no value.
 */
const isComplete = ({ field, operator, values }: FilterCondition) =>
  Boolean(field && operator && (!needsValue(operator) || values.some(value => String(value).trim())))

/**
 * Expects at least two conditions, all on the same field, and returns text to put behind the
 * field's name, or ''.
 */
function conflictOf(conditions: FilterCondition[], field?: FilterField): string {
  const valuesOf = (operator: string) =>
    conditions.filter(one => one.operator === operator).flatMap(one => one.values.map(String))
  const share = (a: string, b: string) => valuesOf(a).some(value => valuesOf(b).includes(value))
  if (conditions.some(one => !needsValue(one.operator))) return '的空值操作符不能与同字段其他条件同时使用'
  if (share('eq', 'ne') || share('contains', 'not_contains')) return '存在筛选值相同的冲突操作符'
  // Other fields without a before or after stop here, so a text field may equal several different
  // values while a date may not.
  if (field?.fieldFormat !== 5 && !valuesOf('before').length && !valuesOf('after').length) return ''

  const isNumber = field !== undefined && (field.fieldFormat === 7 || valueKindOf(field) === 'number')
  const measured = (operator: string) => valuesOf(operator).map(isNumber ? Number : toTimestampMs)
  // Several bounds narrow to the tightest: after 3 and after 5 give 5. Without any, the maximum of
  // nothing is -Infinity and the minimum below is Infinity, so a missing bound never conflicts.
  const lower = Math.max(...measured('after'))
  const upper = Math.min(...measured('before'))
  const equal = [...new Set(measured('eq'))]
  if (lower >= upper) return '的时间下界必须早于时间上界'
  if (equal.length > 1) return '不能同时等于多个不同时间'
  // Both bounds are exclusive, so after 3 together with equal to 3 is a conflict.
  return equal.some(value => value <= lower || value >= upper) ? '的等于时间不在有效上下界内' : ''
}

/** Returns the first problem of the conditions, or ''. */
export function checkConditions(conditions: FilterCondition[], fields: FilterField[]): string {
  // An empty list passes, which means that a task without any conditions is allowed.
  if (!conditions.every(isComplete)) return '请完整填写筛选条件'
  const fieldOf = (key: string) => fields.find(field => field.fieldKey === key)
  const nameOf = (key: string) => fieldOf(key)?.fieldName || key
  // The order and repetition of values don't matter: ['b', 'a', 'b'] and ['a', 'b'] give the same
  // signature.
  const signatures = conditions.map(({ field, operator, values }) =>
    JSON.stringify([field, operator, [...new Set(values.map(String))].sort()]),
  )
  // indexOf finds the first equal signature, so a smaller index means that this condition has
  // appeared before.
  const repeated = conditions.find((_, index) => signatures.indexOf(signatures[index]) < index)
  if (repeated) return `${nameOf(repeated.field)}存在重复筛选条件`
  for (const key of new Set(conditions.map(one => one.field))) {
    const own = conditions.filter(one => one.field === key)
    const conflict = own.length > 1 && conflictOf(own, fieldOf(key))
    if (conflict) return nameOf(key) + conflict
  }
  return ''
}

/** Compares decimals digit by digit, so that long ones stay exact. */
function isGreater(a: string, b: string) {
  const [[aWhole, aPart = ''], [bWhole, bPart = '']] = [a.split('.'), b.split('.')]
  if (aWhole.length !== bWhole.length) return aWhole.length > bWhole.length
  // With whole parts of equal length and padded fractions, comparing text equals comparing
  // numbers: 2.5 against 2.45 becomes '250' against '245'. This needs whole parts without leading
  // zeros.
  return aWhole + aPart.padEnd(bPart.length, '0') > bWhole + bPart.padEnd(aPart.length, '0')
}

/** What a number field keeps of the typed text. */
export function tidyNumberInput(typed: string, field: FieldMetadata): string {
  const max = String(field.max ?? '')
  const text = typed.trim()
  if (text.startsWith('-')) return '0'
  const parts = /^(\d+)(\.\d*)?$/.exec(text)
  // A number in exponent form such as 1e+21 becomes the maximum, or '' where the field has none.
  // Other text that isn't a plain decimal is cleared.
  if (!parts) return /^\d+(\.\d*)?e\+?\d+$/i.test(text) ? max : ''
  // '007' becomes '7', while a lone '0' stays. A duration keeps the point and one decimal, so
  // '2.57' gives '2.5' and an unfinished '2.' remains; other fields lose the fraction.
  const number = parts[1].replace(/^0+(?=\d)/, '') + (isDuration(field) ? (parts[2] ?? '').slice(0, 2) : '')
  return max && isGreater(number, max) ? max : number
}
