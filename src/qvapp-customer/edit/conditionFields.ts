/** The fields of the filter editors: how a stored condition fills one, and the condition that it makes. */
import dayjs from 'dayjs'
import type { ConditionField, ConditionOption } from '@/api/customerGroupApi'
import type { TreeNode } from '@/components/picker/treeChoice'
import type { DynamicTimeChoice } from '@/components/picker/datetime/dynamicChoice'
import { optionOf, type AnswerOption } from '@/utils/answers'
import { localTimeRange } from '@/utils/dynamicTime'
import { searchKeyword } from '@/utils/phone'
import { allowsOther } from '@/utils/portraitFields'
import type { TempGroupCondition } from '@/utils/temp-condition'
import { dateConditionLabel } from './conditionText'
import { isActiveTextFilter, needsKeyword, normalizeOperator, textFilterText } from './text-filter'

export interface EditedField extends ConditionField {
  values: ConditionOption[]
  /** Chosen values, both ends of a range, two days, or one text. */
  defVal: string[]
  /** What was chosen, as text; parts joined by "|". */
  descVal: string
  /** Of chosen leaves, from the top of the tree down. */
  paths: string[]
  operator: string
  otherContent: string
  checkedOther: boolean
  dynamicsTime?: { timeType?: any; variable?: any } & Partial<DynamicTimeChoice>
  /** Of a field shown among the filtered ones: the class that it came from. */
  originalGroupId?: string
}

export const groupsCode = '_groups'
const other = 'other'
const otherOption = { value: other, name: '其他', status: 1 }
const formatOf = ({ fieldFormat }: Pick<ConditionField, 'fieldFormat'>) => Number(fieldFormat)
export const isTree = (field: ConditionField) => formatOf(field) === 8 || formatOf(field) === 9
/** Its values are people. */
export const isStaffField = ({ filedCode }: Pick<ConditionField, 'filedCode'>) =>
  ['user_id', 'visit_sale'].includes(filedCode)

const texts = (values: unknown): string[] =>
  [values ?? []].flat().flatMap(value => (value === null || value === undefined ? [] : [String(value)]))
const parts = (text: string) =>
  text
    .split('|')
    .map(part => part.trim())
    .filter(Boolean)
/** Nodes that nobody has named are stored as "-1". */
export const readablePath = (path: string) => path.replace(/(^|[/|])-1(?=$|[/|])/g, '$1未知')

const empty = { defVal: [], descVal: '', paths: [], operator: '', otherContent: '', checkedOther: false }

export function startField(field: ConditionField): EditedField {
  const options = (field.values ?? []).filter(option => option.value !== other)
  const values = allowsOther(field) && !isStaffField(field) ? [...options, otherOption] : options
  return { ...field, ...empty, values, dynamicsTime: undefined }
}

const saysSomething = (condition: TempGroupCondition) =>
  texts(condition.values).length > 0 ||
  Boolean(condition.dynamicsTime || condition.operator || condition.supportOther)

function pathsOf({ fullValues, path, descVal, values }: TempGroupCondition): string[] {
  const paths = texts(fullValues?.length ? fullValues : path).flatMap(parts)
  if (paths.length) return paths
  const own = texts(values)
  // A filter's values are the paths of which `descVal` is the readable form.
  return descVal && descVal !== readablePath(own.join('|')) ? parts(descVal) : own
}

/** The field with what stored conditions say. After a drill-down there may be several: their choices add up. */
export function fillField(field: EditedField, stored: readonly TempGroupCondition[] = []): EditedField {
  const code = field.filedCode
  const found = stored.filter(one => (one.filedCode || one.fieldCode) === code && saysSomething(one))
  const condition = found.at(-1)
  if (!condition) return field
  const values = texts(condition.values)
  const chosen = [...new Set(found.flatMap(one => texts(one.values)))]
  switch (formatOf(field)) {
    case 3: {
      const operator = normalizeOperator(condition.operator, values)
      return { ...field, operator, defVal: values, descVal: textFilterText(operator, values) }
    }
    case 4:
      return { ...field, defVal: values, descVal: values.join('|') }
    case 5:
      return fillTime(field, condition, values)
    case 6:
    case 7:
      return { ...field, defVal: values, descVal: values.join(formatOf(field) === 6 ? ' ~ ' : '|') }
    case 8:
    case 9: {
      // Leaves of different branches may have one value.
      const defVal = found.length > 1 ? chosen : values
      const paths = [...new Set(found.flatMap(pathsOf))]
      return { ...field, defVal, paths, descVal: paths.join('|') }
    }
  }
  const withOther = found.find(one => one.supportOther || texts(one.values).includes(other))
  if (!withOther) return chooseOptions(field, chosen)
  // The field may have stopped offering it.
  const offered = [...field.values.filter(option => option.value !== other), otherOption]
  return chooseOptions({ ...field, values: offered }, [...chosen, other], withOther.otherContent ?? '')
}

function fillTime(field: EditedField, condition: TempGroupCondition, values: string[]): EditedField {
  const { timeType, variable, item } = (condition.dynamicsTime ?? {}) as NonNullable<
    EditedField['dynamicsTime']
  >
  const type = timeType || item?.timeType
  if (!type) return chooseTime(field, values)
  const count = variable ?? item?.variable
  // The days that it stands for today, not those of the day on which it was saved.
  return chooseTime(field, localTimeRange(type, Number(count)) ?? values, { timeType: type, variable: count })
}

/** Days as the time picker gives them, with the rule that they came from. */
export function chooseTime(
  field: EditedField,
  days: readonly string[],
  dynamicsTime?: EditedField['dynamicsTime'],
): EditedField {
  const defVal = days.map(day => day.slice(0, 10))
  const chosen = { ...field, defVal, dynamicsTime }
  return { ...chosen, descVal: dateConditionLabel(field.filedCode, chosen as TempGroupCondition, defVal) }
}

const maxDays = 732

/** Why a day can't be the start (0) or the end (1) of the field's range. */
export function dayProblem({ defVal }: EditedField, end: 0 | 1, day: string): string {
  const other = defVal[1 - end]
  if (!other) return ''
  const days = end ? dayjs(day).diff(other, 'day') : dayjs(other).diff(day, 'day')
  if (days < 0) return end ? '不能小于开始时间' : '不能大于结束时间'
  return days > maxDays ? '时间筛选范围不能超过两年' : ''
}

/** One end of the range; the other stays as it is, empty too. */
export function chooseDay(field: EditedField, end: 0 | 1, day: string): EditedField {
  const days = [0, 1].map(at => (at === end ? day : (field.defVal[at] ?? '')))
  return chooseTime(field, days.some(Boolean) ? days : [])
}

/** Values that are not among the field's options, or not yet, stay chosen. They are named only without known ones. */
export function chooseOptions(field: EditedField, values: readonly string[], otherContent = ''): EditedField {
  const known = field.values.filter(option => values.includes(String(option.value)))
  const unknown = values
    .filter(value => !known.some(option => String(option.value) === value))
    .map(value => ({ value, name: value }))
  const checkedOther = known.some(option => option.value === other)
  const nameOf = ({ value, name }: ConditionOption) =>
    value === other && otherContent ? `其他-${otherContent}` : name
  return {
    ...field,
    defVal: [...known, ...unknown].map(option => String(option.value)),
    descVal: (known.length ? known : unknown).map(nameOf).join('|'),
    otherContent: checkedOther ? otherContent : '',
    checkedOther,
  }
}

/** Leaves of a tree field; their paths are what people read. */
export function chooseLeaves(
  field: EditedField,
  leaves: readonly { value?: any; path: string }[],
): EditedField {
  const chosen = formatOf(field) === 8 ? leaves.slice(0, 1) : leaves
  const paths = chosen.map(({ path }) => path)
  return { ...field, defVal: chosen.map(({ value }) => String(value)), paths, descVal: paths.join('|') }
}

export const chooseText = (field: EditedField, operator: string, values: string[]): EditedField => ({
  ...field,
  operator,
  defVal: values,
  descVal: textFilterText(operator, values),
})

/** The tree for its picker, with the leaves that are chosen. Values may repeat, so a leaf is known by its place. */
export function treeToEdit({ values, defVal, paths }: EditedField) {
  const leaves: AnswerOption[] = []
  const withIds = (nodes: readonly ConditionOption[], above = '', names = ''): TreeNode[] =>
    nodes.map((node, at) => {
      const id = `${above}/${at}`
      const children = withIds(node.children ?? [], id, `${names}${node.name}/`)
      const label = readablePath(node.path || names + node.name)
      if (!children.length) leaves.push({ id, value: node.value, label, path: label.split('/') })
      return { ...node, id, children }
    })
  const list = withIds(values)
  const activeIds = paths.map((path, at) => {
    const name = readablePath(path)
    const leaf = optionOf(leaves, { valueId: '', value: name, isOther: 0 })
    if (!leaf) list.push({ id: path, value: defVal[at] ?? path, name, path, status: 0 })
    return String(leaf?.id ?? path)
  })
  return { list, activeIds }
}

/** What a range field keeps of typed text: at most 100. */
export function tidyBound(typed: string): string {
  if (Number(typed) > 100) return '100'
  return typed.replace(/[^\d.]/g, '').replace(/(\..*)\./g, '$1')
}

/** A number of at most two decimals, and whether the typed text was one. */
export function tidyNumber(typed: string): { text: string; isRight: boolean } {
  const digits = typed.replace(/[^\d.]/g, '').replace(/^0+(?=\d)/, '')
  const text = /^\d*(\.\d{0,2})?/.exec(digits)![0]
  return { text, isRight: text === typed.trim() }
}

/** Several texts, as people type and paste them: "138 0013 8000｜张三". */
const tidyTexts = (typed: string) => typed.split(/[|｜]/).map(searchKeyword).filter(Boolean).join('|')

/** Does the field say anything? */
export const isSet = (field: EditedField) =>
  formatOf(field) === 3
    ? isActiveTextFilter(field.operator, field.defVal)
    : Boolean(field.dynamicsTime?.timeType) || field.defVal.some(value => value.trim())

/** Two states of a field that say the same. */
export const isSame = (one: EditedField, other: EditedField) => stateOf(one) === stateOf(other)
const stateOf = (field: EditedField) => {
  const { defVal, operator, otherContent, dynamicsTime: time } = field
  if (!isSet(field)) return ''
  return JSON.stringify(
    time?.timeType
      ? [time.timeType, Number(time.variable) || 0]
      : [operator, otherContent, ...(isTree(field) ? field.paths : defVal)],
  )
}

export const clearField = (field: EditedField): EditedField => ({
  ...field,
  ...empty,
  dynamicsTime: undefined,
})

/** Both editors read the same field, and write it in their own way. */
export type Writer = 'temp' | 'group'
export interface Written {
  condition?: TempGroupCondition
  /** Why the field can't be saved as it is. */
  problem?: string
}

export function writeField(field: EditedField, writer: Writer): Written {
  const { filedCode, filedName, defVal, operator } = field
  if (!isSet(field)) return {}
  const descVal = isTree(field) && writer === 'temp' ? readablePath(field.descVal) : field.descVal
  const base = {
    filedCode,
    filed: filedName,
    fieldFormat: formatOf(field),
    ...(writer === 'temp' && { descVal }),
  }
  switch (formatOf(field)) {
    case 3:
      return { condition: { ...base, operator, values: needsKeyword(operator) ? defVal : [] } }
    case 4:
      return writer === 'temp'
        ? { condition: { ...base, values: [tidyTexts(defVal.join('|'))] } }
        : { condition: { ...base, values: defVal.map(tidyTexts), fullValues: [] } }
    case 7:
      return { condition: { ...base, values: defVal } }
    case 5:
      return writeTime(field, writer, base)
    case 6: {
      const [from = '', to = ''] = defVal
      if (!from || !to) return { problem: '请完善区间' }
      return Number(from) > Number(to)
        ? { problem: '区间范围不正确' }
        : { condition: { ...base, values: [from, to] } }
    }
    case 8:
    case 9:
      return writer === 'temp'
        ? { condition: { ...base, values: field.paths } }
        : { condition: { ...base, values: defVal, fullValues: field.paths } }
  }
  const values = defVal.filter(value => value !== other)
  const otherPart = field.checkedOther && { otherContent: field.otherContent, supportOther: true }
  return { condition: { ...base, values, ...(writer === 'group' && { fullValues: [] }), ...otherPart } }
}

function writeTime(field: EditedField, writer: Writer, base: TempGroupCondition): Written {
  const { defVal, dynamicsTime } = field
  const { timeType, variable } = dynamicsTime ?? {}
  const hasCount = variable !== undefined && variable !== ''
  const rule = timeType && { timeType, ...(hasCount && { variable }) }
  if (rule && writer === 'group') return { condition: { ...base, values: null as never, dynamicsTime: rule } }
  const [start, end] = defVal
  if (!start || !end) return { problem: '请完善时间筛选' }
  const values = [
    dayjs(start).startOf('day').format('YYYY-MM-DD HH:mm:ss'),
    dayjs(end).endOf('day').format('YYYY-MM-DD HH:mm:ss'),
  ]
  return { condition: { ...base, values, ...(rule && { dynamicsTime: { ...dynamicsTime, ...rule } }) } }
}
