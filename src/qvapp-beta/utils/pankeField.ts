/** A field of the customer review: how an answer is kept, shown, counted and sent. */
import { splitList, textOf } from '@/utils/looseFields'
import { buildLeafOptions, type FieldOption, type FieldSelector } from '@/utils/portraitFields'

/** `bizValueType` with the name that the form shows; 6 has no input. */
export const fieldsValueType: Record<number, string> = {
  1: '单选',
  2: '多选',
  3: '文本',
  4: '百分比',
  5: '时间',
  6: '超链接',
  7: '数字',
  8: '多选下拉-单选',
  9: '多选下拉-多选',
}

/** A part of an answer; the text of the other choice has no option's id. */
export interface PankeValueStruct {
  valueId: string
  value: string
  isOther: 0 | 1
  aiRecall?: unknown
}

export interface PankeOption {
  valueId: string
  value: string
  /** The option above it in a tree. */
  valueParentId?: string
  checked?: boolean
  /** The AI has proposed it. */
  aiRecall?: boolean
  /** What the user typed for the other choice. */
  otherVal?: string
}

export interface PankeField {
  fieldId: string
  title: string
  bizValueType: number
  remark?: string
  required?: number
  /** Several values are joined by ",". */
  value?: string
  valueId?: string
  valueStructs?: PankeValueStruct[]
  options?: PankeOption[]
  /** Of a tree; comes before `options`. */
  selectors?: FieldSelector[]
  supportOther?: number
  otherValue?: string
  /** The user may edit it. */
  manualModify?: unknown
  /** Offers what the AI recalls of it. */
  aiRecall?: unknown
  /** The answer is the AI's. */
  isAi?: unknown
  structured?: unknown
  /** Letter case tells its options apart, also the other choice. */
  hasExactIds?: boolean
  /** The answer of a choice or a tree as it came, until the user edits it. */
  untouched?: Pick<PankeField, 'value' | 'valueId' | 'valueStructs'>
  /** Its group in the form, and its place there. */
  fieldsIndex?: number
  fieldsIdx?: number
  [field: string]: any
}

const other = 'OTHER'
const otherName = '其他'
const joined = (parts: readonly unknown[]) => parts.map(textOf).join(',')

/** Servers write the other choice in either case. */
export const isOtherId = (id: unknown) => textOf(id).toUpperCase() === other
export const isOtherIn = (field: Partial<PankeField> | undefined, id: unknown) =>
  field?.hasExactIds ? id === 'other' : isOtherId(id)
export const isChoice = ({ bizValueType }: Pick<PankeField, 'bizValueType'>) => [1, 2].includes(bizValueType)
export const isTree = ({ bizValueType }: Pick<PankeField, 'bizValueType'>) => [8, 9].includes(bizValueType)

// trees

export const getSelectors = ({ selectors, options }: Partial<PankeField>): FieldSelector[] =>
  selectors?.length
    ? selectors.map(({ id, name, value, parentId, status = 1 }) => ({
        id,
        name: name || value,
        value: value || name,
        parentId,
        status,
      }))
    : (options ?? []).map(({ valueId, value, valueParentId }) => ({
        id: valueId,
        name: value,
        value,
        parentId: valueParentId,
        status: 1,
      }))

export function getOptionLabel(leaves: readonly FieldOption[], raw: unknown): string {
  const wanted = textOf(raw).trim()
  if (!wanted) return ''
  const last = wanted.split('/').filter(Boolean).at(-1)
  const leaf = leaves.find(({ value, label }) => value === wanted || label === wanted || value === last)
  return leaf ? leaf.label || textOf(leaf.value) : ''
}

/** What a tree's row shows of its value. */
export function getFieldValue(field: PankeField): string {
  if (!isTree(field)) return ''
  const leaves = buildLeafOptions(getSelectors(field))
  const values = field.bizValueType === 9 ? splitList(field.value) : [field.value]
  return values
    .map(value => getOptionLabel(leaves, value))
    .filter(Boolean)
    .join(',')
}

const deepest = 20

/** The names down to each option, by its id. */
function pathLabels(options: readonly PankeOption[] = []): Map<string, string> {
  const byId = new Map(options.map(option => [textOf(option.valueId), option]))
  const labels = new Map<string, string>()
  for (const id of byId.keys()) {
    const names: string[] = []
    let at = id ? byId.get(id) : undefined
    for (let steps = 0; at && steps < deepest; steps++, at = byId.get(textOf(at.valueParentId)))
      if (at.value) names.unshift(at.value)
    if (names.length) labels.set(id, names.join('/'))
  }
  return labels
}

// answers

/** A field as the service sends it, with its answer as the form shows it. */
export function withAnswer(field: PankeField): PankeField {
  const structs = field.valueStructs
  const options = field.options ?? []
  // A plain answer may come with its value alone.
  if (!structs || (!structs.length && !isChoice(field))) return field
  const ids = structs.map(({ isOther, valueId }) => (Number(isOther) === 1 ? other : valueId))
  const values = structs.map(({ value }) => value)
  const recalled = structs.filter(({ aiRecall }) => aiRecall).map(({ valueId }) => valueId)
  const marked = options.map(option => ({
    ...option,
    checked: values.includes(option.value) || (isOtherId(option.valueId) && ids.includes(other)),
    aiRecall: recalled.includes(option.valueId),
  }))
  if (Number(field.supportOther) === 1 && !options.some(({ valueId }) => isOtherId(valueId)))
    marked.push({
      value: otherName,
      valueId: other,
      checked: ids.includes(other),
      aiRecall: recalled.some(isOtherId),
    })
  return {
    ...field,
    value: joined(values),
    valueId: joined(ids),
    otherValue: structs.findLast(({ isOther }) => Number(isOther) === 1)?.value ?? '',
    isAi: recalled.length > 0,
    options: marked,
  }
}

export function isFilled(field: PankeField): boolean {
  const { bizValueType: type, value } = field
  const structs = field.valueStructs ?? []
  const options = field.options ?? []
  if (type === 4 || type === 7) return /^\d+$/.test(textOf(value))
  if ([3, 5, 6].includes(type)) return typeof value !== 'string' || value.trim() !== ''
  if (isTree(field)) return typeof value === 'string' && value.trim() !== ''
  if (!isChoice(field)) return false
  return (
    options.some(option => structs.some(({ value }) => value === option.value)) ||
    structs.some(({ valueId }) => isOtherId(valueId))
  )
}

/** What a widget reports. */
export interface FieldEdit {
  value?: unknown
  /** The chosen option of a single choice, the chosen ones of several. */
  optionValue?: PankeOption | PankeOption[]
  otherValue?: string
  /** All options with their marks. */
  list?: PankeOption[]
  /** The chosen leaves of a tree. */
  leaves?: { id: unknown; value: unknown }[]
}

const plain = (value: string): PankeValueStruct[] => [{ valueId: '', value, isOther: 0 }]

export function withEdit({ untouched: _untouched, ...field }: PankeField, edit: FieldEdit): PankeField {
  if (isChoice(field)) {
    const otherValue = edit.otherValue ?? ''
    const valueStructs = [edit.optionValue ?? []].flat().map(({ valueId, value }): PankeValueStruct => {
      const isOther = isOtherId(valueId)
      return { valueId, value: isOther ? otherValue : value, isOther: isOther ? 1 : 0 }
    })
    return {
      ...field,
      options: edit.list ?? field.options,
      value: joined(valueStructs.map(({ value }) => value)),
      valueId: joined(valueStructs.map(({ valueId }) => valueId)),
      valueStructs,
      ...(valueStructs.some(({ isOther }) => isOther) && { otherValue }),
    }
  }
  if (isTree(field)) {
    const all = edit.leaves ?? []
    const leaves = field.bizValueType === 8 ? all.slice(0, 1) : all
    return {
      ...field,
      value: joined(leaves.map(({ value }) => value)),
      valueId: joined(leaves.map(({ id }) => id)),
      valueStructs: leaves.map(({ id, value }) => ({
        valueId: textOf(id),
        value: textOf(value),
        isOther: 0,
      })),
    }
  }
  const value = textOf(edit.value)
  return { ...field, value, valueStructs: plain(value) }
}

/** The field as it is sent; the form's own record stays as it is. */
export function encodePankeValue(field: PankeField): PankeField {
  const options = field.options ?? []
  const value = field.value ?? ''
  const valueId = field.valueId ?? ''
  const otherValue = field.otherValue ?? ''
  const ids = splitList(valueId)
  const typed: PankeValueStruct = { valueId: '', value: otherValue, isOther: 1 }
  if (field.bizValueType === 1) {
    const own = isOtherId(options.at(-1)?.valueId) ? options.slice(0, -1) : options
    return ids.some(isOtherId)
      ? { ...field, options: own, valueId: '', valueStructs: [typed] }
      : { ...field, options: own, valueStructs: [{ valueId, value, isOther: 0 }] }
  }
  if (field.bizValueType === 2) {
    const known = ids.filter(id => !isOtherId(id))
    const chosen = options
      .filter(option => known.includes(option.valueId))
      .map(({ valueId, value }): PankeValueStruct => ({ valueId, value, isOther: 0 }))
    const isOther = known.length < ids.length
    return { ...field, valueId: joined(known), valueStructs: isOther ? [...chosen, typed] : chosen }
  }
  if (isTree(field)) {
    const labels = pathLabels(options.length ? options : getSelectors(field).map(asOption))
    const structs = ids
      // An answer that was saved by itself holds the ids down to its leaf.
      .map((id): PankeValueStruct => ({
        valueId: id,
        value: labels.get(id) ?? labels.get(id.split('/').at(-1)!) ?? '',
        isOther: 0,
      }))
      .filter(({ value }) => value)
    const shown = field.bizValueType === 8 ? structs.slice(0, 1) : structs
    return { ...field, value: joined(shown.map(({ value }) => value)), valueStructs: structs }
  }
  return { ...field, valueStructs: plain(textOf(value)) }
}

const asOption = ({ id, parentId, name, value }: FieldSelector): PankeOption => ({
  valueId: textOf(id),
  value: textOf(name || value),
  valueParentId: textOf(parentId),
})
