/** A field of the customer review: how an answer is kept, shown, counted and sent. */
import {
  isOtherId,
  isTyped,
  optionOf,
  readAnswer,
  typedText,
  type AnswerOption,
  type ValueStruct,
} from '@/utils/answers'
import { sameId } from '@/utils/ids'
import { textOf } from '@/utils/looseFields'
import { allowsOther, buildLeafOptions, buildTreeOptions, type FieldSelector } from '@/utils/portraitFields'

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

export type PankeValueStruct = ValueStruct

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
  /** Its group in the form, and its place there. */
  fieldsIndex?: number
  fieldsIdx?: number
  [field: string]: any
}

const other = 'OTHER'
const otherName = '其他'
const joined = (parts: readonly unknown[]) => parts.map(textOf).join(',')

export const isChoice = ({ bizValueType = 0 }: Partial<PankeField>) => [1, 2].includes(bizValueType)
export const isTree = ({ bizValueType = 0 }: Partial<PankeField>) => [8, 9].includes(bizValueType)
const plain = (value: string): ValueStruct[] => [{ valueId: '', value, isOther: 0 }]

// options

const offeredSelectors = ({ selectors, options }: Partial<PankeField>): FieldSelector[] =>
  selectors?.length
    ? selectors
    : (options ?? []).map(({ valueId, value, valueParentId, status }) => ({
        id: valueId,
        value,
        parentId: valueParentId,
        status,
      }))

const ownOptions = ({ options }: Partial<PankeField>) =>
  (options ?? []).filter(({ valueId }) => !isOtherId(valueId))

function answerOptions(field: Partial<PankeField>): AnswerOption[] {
  if (isTree(field)) return buildLeafOptions(offeredSelectors(field))
  return ownOptions(field).map(({ valueId, value, status }) => ({
    id: valueId,
    label: textOf(value),
    status,
  }))
}

/** The stored answer, whichever fields the server has filled. */
export function storedStructs(field: Partial<PankeField>): ValueStruct[] {
  if (isChoice(field) || isTree(field))
    return readAnswer(field, answerOptions(field), {
      isMultiple: [2, 9].includes(field.bizValueType!),
      isTree: isTree(field),
      takesText: isChoice(field),
    })
  const value = textOf(field.value)
  return field.valueStructs?.length ? field.valueStructs : value ? plain(value) : []
}

/** The options that an editor shows, the chosen ones marked. What the field doesn't offer shows while it is chosen. */
export function optionsToEdit(field: PankeField): PankeOption[] {
  const structs = storedStructs(field)
  const options = answerOptions(field)
  const chosen = structs.map(struct => optionOf(options, struct))
  const hasOther = structs.some(isTyped)
  const otherChoice = field.options?.find(({ valueId }) => isOtherId(valueId))
  return [
    ...ownOptions(field)
      .map((option, at) => ({ ...option, checked: chosen.includes(options[at]) }))
      .filter(({ status, checked }) => status !== 0 || checked),
    ...structs
      .filter((struct, at) => !chosen[at] && !isTyped(struct))
      .map(({ valueId, value }) => ({ valueId, value, checked: true })),
    ...(hasOther || otherChoice || allowsOther(field)
      ? [
          {
            valueId: 'other',
            value: otherName,
            ...otherChoice,
            checked: hasOther,
            otherVal: typedText(structs),
          },
        ]
      : []),
  ]
}

// trees

/** The nodes of a tree. A leaf that the field holds stays one when the project has removed it. */
export function getSelectors(field: Partial<PankeField>): FieldSelector[] {
  const options = answerOptions(field)
  const offered = offeredSelectors(field)
  // An option that has become a branch keeps its id for that.
  const isBranch = (id: string) => offered.some(one => sameId(one.id, id))
  const removed = storedStructs(field).filter(struct => !optionOf(options, struct))
  return [
    ...offered,
    ...removed.map(({ valueId: id, value }) => ({ id: isBranch(id) ? '' : id, value, status: 0 })),
  ]
}

/** The tree for its picker, with the leaves that are chosen. */
export function treeToEdit(field: PankeField) {
  const selectors = getSelectors(field)
  const leaves = buildLeafOptions(selectors)
  const activeIds = storedStructs(field).map(struct => optionOf(leaves, struct)!.id)
  return { list: buildTreeOptions(selectors), activeIds }
}

/** Picked leaves as an answer. One that the tree has lost keeps the id it was stored with, if any. */
export function leafStructs(
  field: PankeField,
  leaves: readonly { id: unknown; value: unknown }[],
): ValueStruct[] {
  const ids = getSelectors(field).map(({ id }) => textOf(id))
  const stored = storedStructs(field)
  return leaves.slice(0, field.bizValueType === 8 ? 1 : undefined).map(({ id, value }) => ({
    valueId:
      !ids.length || ids.includes(textOf(id))
        ? textOf(id)
        : textOf(stored.find(struct => struct.value === value)?.valueId),
    value: textOf(value),
    isOther: 0,
  }))
}

/** The answer with the names from the top of the tree down. */
function labelled(field: PankeField): ValueStruct[] {
  const leaves = answerOptions(field)
  return storedStructs(field).map(struct => ({
    valueId: textOf(struct.valueId),
    value: optionOf(leaves, struct)?.label ?? textOf(struct.value),
    isOther: 0,
  }))
}

/** What a tree's row shows of its value. */
export const getFieldValue = (field: PankeField): string =>
  isTree(field) ? joined(labelled(field).map(({ value }) => value)) : ''

// answers

const withStructs = (field: PankeField, valueStructs: ValueStruct[]): PankeField => ({
  ...field,
  value: joined(valueStructs.map(({ value }) => value).filter(Boolean)),
  valueId: joined(valueStructs.map(struct => (isTyped(struct) ? other : struct.valueId)).filter(Boolean)),
  valueStructs,
  otherValue: typedText(valueStructs),
})

/** A field as the service sends it, with its answer as the form shows it. */
export function withAnswer(field: PankeField): PankeField {
  // A plain answer may come with its value alone.
  if (!field.valueStructs?.length && !isChoice(field) && !isTree(field)) return field
  const structs = storedStructs(field)
  const recalled = structs.filter(({ aiRecall }) => aiRecall).map(({ valueId }) => valueId)
  const options = field.options ?? []
  const isOffered = Number(field.supportOther) !== 1 || options.some(({ valueId }) => isOtherId(valueId))
  const offered = isOffered ? options : [...options, { value: otherName, valueId: other }]
  const marked = optionsToEdit({ ...field, options: offered }).map(option => ({
    ...option,
    aiRecall: recalled.includes(option.valueId) || (isOtherId(option.valueId) && recalled.some(isOtherId)),
  }))
  return {
    ...withStructs(field, structs),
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

export function withEdit(field: PankeField, edit: FieldEdit): PankeField {
  if (isChoice(field)) {
    const chosen = [edit.optionValue ?? []].flat().map(({ valueId, value }): ValueStruct => {
      const isOther = isOtherId(valueId)
      return { valueId, value: isOther ? (edit.otherValue ?? '') : value, isOther: isOther ? 1 : 0 }
    })
    return { ...withStructs(field, chosen), options: edit.list ?? field.options }
  }
  if (isTree(field)) return withStructs(field, leafStructs(field, edit.leaves ?? []))
  const value = textOf(edit.value)
  return { ...field, value, valueStructs: plain(value) }
}

/** The field as it is sent; the form's own record stays as it is. */
export function encodePankeValue(field: PankeField): PankeField {
  if (isTree(field)) return withStructs(field, labelled(field))
  if (!isChoice(field)) return { ...field, valueStructs: plain(textOf(field.value)) }
  const structs = field.valueStructs ?? []
  const own = structs
    .filter(struct => !isTyped(struct))
    .map(({ valueId, value }): ValueStruct => ({ valueId, value, isOther: 0 }))
  const typed = structs.filter(isTyped).map(({ value }): ValueStruct => ({ valueId: '', value, isOther: 1 }))
  const isSingle = field.bizValueType === 1
  // The form keeps the words of an other choice that was taken back.
  const options = (field.options ?? []).map(option => (option.checked ? option : { ...option, otherVal: '' }))
  return {
    ...field,
    options: isSingle && isOtherId(options.at(-1)?.valueId) ? options.slice(0, -1) : options,
    valueId: joined(own.map(({ valueId }) => valueId)),
    valueStructs: isSingle && !structs.length ? plain('') : [...own, ...typed],
  }
}
