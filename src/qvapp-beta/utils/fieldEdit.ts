/** Editing one field by itself: what the popup starts with, what it refuses and what it hands on. */
import { isOtherId } from '@/utils/answers'
import { textOf } from '@/utils/looseFields'
import { getSelectors, isChoice, leafStructs, optionsToEdit } from './pankeField'
import type { PankeField, PankeOption, PankeValueStruct } from './pankeField'

export const longestText = 1000

export interface FieldEntry {
  text: string
  percent: number
  options: PankeOption[]
  time: string
}

export interface EditedValue {
  structured?: unknown
  value: string | number
  /** Absent where the field has no options. */
  valueId?: string
  valueStructs?: PankeValueStruct[]
}

const isText = ({ bizValueType: type }: PankeField) => type === 3 || type === 7

export function entryOf(field: PankeField): FieldEntry {
  return {
    text: String(field.value ?? ''),
    percent: Math.min(100, Math.max(0, Number(field.value) || 0)),
    options: isChoice(field) ? optionsToEdit(field) : [],
    time: field.value ?? '',
  }
}

const numberText = /^(0|[1-9]\d*)(\.\d{1,2})?$/
export const numberProblem = '请输入正整数或两位小数'

/** A number may end in its point while it is being typed. */
export const isNumberSoFar = (text: string) => !text || numberText.test(text.replace(/\.$/, ''))
export const tidyNumber = (text: string) => text.replace(/^-/, '').replace(/(\.\d{2})\d+$/, '$1')

const chosenOf = ({ options }: FieldEntry) => options.filter(({ checked }) => checked)
const typedOther = ({ otherVal = '' }: PankeOption) => otherVal.trim()

/** Why the entry can't be saved. */
export function entryProblem(
  field: PankeField,
  entry: FieldEntry,
  otherProblem = '请输入其他的内容',
): string {
  const { bizValueType: type, required } = field
  const chosen = isChoice(field) ? chosenOf(entry) : []
  const text = entry.text.trim()
  if (chosen.some(option => isOtherId(option.valueId) && !typedOther(option))) return otherProblem
  if (isText(field) && required && !text) return '输入内容不能为空'
  if (type === 7 && text && !numberText.test(text)) return numberProblem
  if (isChoice(field) && required && !chosen.length) return '至少选择一个选项'
  if (type === 5 && required && !entry.time) return '请选择时间'
  return ''
}

export function editedValue(field: PankeField, entry: FieldEntry): EditedValue {
  const { bizValueType: type, structured } = field
  if (isChoice(field)) {
    const valueStructs = chosenOf(entry).map((option): PankeValueStruct => {
      const isOther = isOtherId(option.valueId)
      return {
        valueId: isOther ? 'other' : option.valueId,
        value: isOther ? typedOther(option) : option.value,
        isOther: isOther ? 1 : 0,
      }
    })
    return { structured, ...joinedStructs(valueStructs), valueStructs }
  }
  if (type === 4) return { structured, value: entry.percent }
  return { structured, value: type === 5 ? entry.time : entry.text.trim() }
}

/** Of a removed option the server may only know the id. */
const joinedStructs = (structs: PankeValueStruct[]) => ({
  value: structs
    .map(({ value }) => value)
    .filter(Boolean)
    .join(','),
  valueId: structs.map(({ valueId }) => valueId).join(','),
})

/** The ids from the top of the tree down to an option, joined by "/"; "" for one that the tree does not hold. */
function idPath(parents: ReadonlyMap<string, string>, id: string): string {
  if (!parents.size) return id
  const path: string[] = []
  for (let at = id; parents.has(at) && !path.includes(at); at = parents.get(at)!) path.unshift(at)
  return path.join('/')
}
const parentsOf = (field: Partial<PankeField>) =>
  new Map(
    getSelectors(field)
      .filter(({ id }) => textOf(id))
      .map(({ id, parentId }) => [textOf(id), textOf(parentId)]),
  )

/** Chosen leaves of a tree; `texts` say how each is shown. */
export function treeValue(
  field: PankeField,
  leaves: readonly { id: unknown; value: unknown }[],
  texts: readonly (string | undefined)[] = [],
): EditedValue & { valueStructs: PankeValueStruct[] } {
  const parents = parentsOf(field)
  const valueStructs = leafStructs(field, leaves).map((struct, at) => ({
    ...struct,
    valueId: idPath(parents, struct.valueId),
    value: texts[at] ?? struct.value,
  }))
  return { structured: field.structured, ...joinedStructs(valueStructs), valueStructs }
}

/** The other choice is named before its text. */
export const structsText = (structs: readonly Pick<PankeValueStruct, 'isOther' | 'value'>[] = []) =>
  structs
    .filter(({ value }) => value)
    .map(({ isOther, value }) => (isOther ? `其他-${value}` : value))
    .join(',')

declare module '@/platform/events' {
  interface Events {
    /** A field of a customer was saved. */
    changeValue: {
      vorId: string
      fieldId: string
      value?: string | number
      valueId: string
      /** The value as it is shown. */
      valueShowStr: string
    }
  }
}
