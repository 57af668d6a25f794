/** A field of the customer review: how an answer is kept, shown, counted and sent. */
import { sameId } from '@/utils/ids'
import { splitList, textOf, trimmedText } from '@/utils/looseFields'
import { allowsOther, buildLeafOptions, type FieldOption, type FieldSelector } from '@/utils/portraitFields'
import { partsOfText, readChoices, type StoredPart } from '@/utils/storedChoices'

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
  /** 0: not offered any more. */
  status?: number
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
  /** The answer of a tree as it came, until the user edits it. */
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
export const isChoice = ({ bizValueType = 0 }: Partial<PankeField>) => [1, 2].includes(bizValueType)
export const isTree = ({ bizValueType = 0 }: Partial<PankeField>) => [8, 9].includes(bizValueType)

const isTyped = ({ isOther }: Pick<PankeValueStruct, 'isOther'>) => Number(isOther) === 1
const typedText = (structs: readonly PankeValueStruct[]) =>
  structs
    .filter(isTyped)
    .map(({ value }) => value)
    .join(',')
const plain = (value: string): PankeValueStruct[] => [{ valueId: '', value, isOther: 0 }]
const keysIn =
  ({ hasExactIds }: Partial<PankeField>) =>
  ({ valueId, value }: Partial<Pick<PankeOption, 'valueId' | 'value'>>) => ({
    id: hasExactIds ? textOf(valueId) : textOf(valueId).toLowerCase(),
    names: value ? [value] : [],
  })

/**
 * The stored answer, whichever of `valueStructs`, `valueId`, `value` and `otherValue` the server has filled. The others
 * may be null, empty or absent.
 */
export function storedStructs(field: Partial<PankeField>): PankeValueStruct[] {
  const structs = field.valueStructs ?? []
  const list = (joined: unknown) => splitList(isTree(field) ? textOf(joined).replaceAll('|', ',') : joined)
  const ids = list(field.valueId)
  if (structs.length && structs.filter(one => one.valueId || isTyped(one)).length >= ids.length)
    return structs
  if (isChoice(field)) return choiceStructs(field, ids)
  const value = textOf(field.value)
  if (!isTree(field)) return value ? plain(value) : []
  const texts = field.bizValueType === 9 ? list(value) : [value]
  return (ids.length ? ids : texts).map((_, at) => ({
    valueId: ids[at] ?? '',
    value: texts[at] ?? '',
    isOther: 0,
  }))
}

function choiceStructs(field: Partial<PankeField>, ids: string[]): PankeValueStruct[] {
  const keysOf = keysIn(field)
  const options = (field.options ?? []).filter(({ valueId }) => !isOtherIn(field, valueId))
  const optionOf = (valueId: string) => options.find(option => keysOf(option).id === keysOf({ valueId }).id)
  const ownIds = ids.filter(id => !isOtherIn(field, id))
  // Other names in the text belong to removed options, or were typed.
  const named = ids.length ? ownIds.flatMap(id => optionOf(id) ?? []) : options
  const isName = (text: string) => named.some(({ value }) => value === text)
  const texts = partsOfText(field.value, isName, field.bizValueType === 2)
  const chosen = ids.length ? named : readChoices(texts, options, keysOf).chosen
  const unnamed = texts.flatMap(({ text = '' }) => (isName(text) ? [] : text.split(',')))

  const otherValue = typedText(field.valueStructs ?? []) || trimmedText(field.otherValue)
  const hasOther = ownIds.length < ids.length || Boolean(otherValue)
  const removed = ownIds
    .filter(id => !optionOf(id))
    .map((valueId, at, { length }) => {
      const isLast = at === length - 1 && !hasOther
      return { valueId, value: unnamed.splice(0, isLast ? unnamed.length : 1).join(',') }
    })
    .filter(({ value }) => value)
  // The ids may leave out the other choice. A text without the chosen names belongs to another answer.
  const isCurrent = chosen.every(({ value }) => texts.some(({ text }) => text === value))
  const typed = otherValue || (hasOther || isCurrent ? unnamed.join(',') : '')
  return [
    ...[...options.filter(option => chosen.includes(option)), ...removed].map(
      ({ valueId, value }): PankeValueStruct => ({ valueId, value, isOther: 0 }),
    ),
    ...(typed || hasOther ? [{ valueId: 'other', value: typed, isOther: 1 } as const] : []),
  ]
}

/** The options that an editor shows, the chosen ones marked. What the field doesn't offer shows while it is chosen. */
export function optionsToEdit(field: PankeField): PankeOption[] {
  const keysOf = keysIn(field)
  const structs = storedStructs(field)
  const parts = structs.map((struct): StoredPart => ({
    id: keysOf(struct).id,
    text: struct.value,
    isOther: isTyped(struct),
  }))
  const options = field.options ?? []
  const { chosen, missing, otherText } = readChoices(parts, options, keysOf)
  const other = {
    valueId: 'other',
    value: otherName,
    ...options.find(({ valueId }) => isOtherIn(field, valueId)),
    checked: Boolean(otherText) || parts.some(({ isOther }) => isOther),
    otherVal: otherText,
  }
  return [
    ...options
      .filter(({ valueId }) => !isOtherIn(field, valueId))
      .map(option => ({ ...option, checked: chosen.includes(option) }))
      .filter(({ status, checked }) => status !== 0 || checked),
    ...structs
      .filter(struct => missing.some(({ id }) => id === keysOf(struct).id))
      .map(({ valueId, value }) => ({ valueId, value, checked: true })),
    ...(other.checked || allowsOther(field) || options.some(({ valueId }) => isOtherIn(field, valueId))
      ? [other]
      : []),
  ]
}

// trees

const asSelector = ({
  valueId,
  value,
  valueParentId,
  status,
}: Pick<PankeOption, 'valueId' | 'value' | 'valueParentId' | 'status'>): FieldSelector => ({
  id: valueId,
  name: value,
  value,
  parentId: valueParentId,
  status,
})

/** The nodes of a tree. A leaf that the field holds stays one when the project has removed it. */
export function getSelectors(field: Partial<PankeField>): FieldSelector[] {
  const { selectors, options } = field
  const rows = selectors?.length ? selectors : (options ?? []).map(asSelector)
  const offered = rows.map(({ id, name, value, parentId, status = 1 }) => ({
    id,
    name: name || value,
    value: value || name,
    parentId,
    status,
  }))
  const isOffered = (id: string) =>
    offered.some(row => sameId(row.id, id) || sameId(row.id, id.split('/').at(-1)))
  const lost = storedStructs(field).filter(
    ({ valueId, value }) => valueId && value && !isOffered(textOf(valueId)),
  )
  return [...offered, ...lost.map(struct => ({ ...asSelector(struct), status: 0 }))]
}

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

// answers

/** A field as the service sends it, with its answer as the form shows it. */
export function withAnswer(field: PankeField): PankeField {
  const options = field.options ?? []
  // A plain answer may come with its value alone.
  if (!field.valueStructs?.length && !isChoice(field)) return field
  const structs = storedStructs(field)
  const ids = structs.map(struct => (isTyped(struct) ? other : struct.valueId))
  const values = structs.map(({ value }) => value)
  const recalled = structs.filter(({ aiRecall }) => aiRecall).map(({ valueId }) => valueId)
  const isOffered = Number(field.supportOther) !== 1 || options.some(({ valueId }) => isOtherId(valueId))
  const offered = isOffered ? options : [...options, { value: otherName, valueId: other }]
  const marked = optionsToEdit({ ...field, options: offered }).map(option => ({
    ...option,
    aiRecall: recalled.includes(option.valueId) || (isOtherId(option.valueId) && recalled.some(isOtherId)),
  }))
  return {
    ...field,
    value: joined(values),
    valueId: joined(ids),
    valueStructs: structs,
    otherValue: typedText(structs),
    isAi: recalled.length > 0,
    options: isChoice(field) ? marked : options,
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
  if (isChoice(field)) {
    const options = field.options ?? []
    const valueStructs = field.valueStructs ?? []
    const own = valueStructs.filter(struct => !isTyped(struct))
    const typed = valueStructs.filter(isTyped)
    const structs = [
      ...own.map(({ valueId, value }): PankeValueStruct => ({ valueId, value, isOther: 0 })),
      ...typed.map(({ value }): PankeValueStruct => ({ valueId: '', value, isOther: 1 })),
    ]
    const isSingle = field.bizValueType === 1
    return {
      ...field,
      ...(isSingle && isOtherId(options.at(-1)?.valueId) && { options: options.slice(0, -1) }),
      valueId: joined(own.map(({ valueId }) => valueId)),
      valueStructs: isSingle && !structs.length ? plain('') : structs,
    }
  }
  if (isTree(field)) {
    const labels = new Map(buildLeafOptions(getSelectors(field)).map(({ id, label }) => [textOf(id), label]))
    const structs = splitList(field.valueId)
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
  return { ...field, valueStructs: plain(textOf(field.value)) }
}
