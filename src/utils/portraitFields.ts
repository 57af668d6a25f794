import { trimmedText } from './looseFields'
import { partsOfText, readChoices } from './storedChoices'
/** The profile fields of customer forms: options, values and checks, whatever form shows them. */
export const PortraitFieldFormat = {
  single: 1,
  multiple: 2,
  text: 3,
  /** 0 counts as a value. */
  number: 4,
  date: 5,
  range: 6,
  decimal: 7,
  leaf: 8,
  leaves: 9,
} as const

/** An option as the project has configured it. */
export interface FieldSelector {
  id?: any
  parentId?: any
  name?: string
  value?: any
  /** 0: not offered any more. */
  status?: number
}

export interface FieldNode extends FieldSelector {
  children: FieldNode[]
}

export interface FieldOption {
  id?: any
  parentId?: any
  value: any
  /** Of a leaf: the names from the top down, joined by "/". */
  label: string
  path?: string[]
  status?: number
  isOther?: boolean
}

/** A field as `getSceneFieldConfig` answers it. */
export interface FieldConfig {
  id?: any
  fieldCode?: string
  fieldName?: string
  fieldFormat?: number | string
  selectors?: FieldSelector[] | null
  /** Offers "其他" with a text of its own. */
  supportOther?: boolean | number | string
  /** 0: switched off. */
  status?: number
  [field: string]: any
}

/** The customer's own gender, not a child's. Projects choose their own field codes. */
export const isGenderField = ({ fieldCode, fieldName }: FieldConfig) =>
  fieldCode === 'gender' || ['性别', '客户性别'].includes(nameKey(fieldName))

export interface PortraitField extends FieldConfig {
  fieldName: string
  fieldFormat: number
  selectors: FieldSelector[]
  required: number
  treeList: FieldNode[]
  options: FieldOption[]
  /** A list for 2 and 9, a pair of texts for 6, else one value. */
  value: any
  otherValue: string
  showOtherInput: boolean
}

export interface FieldTag {
  tagName: string
  tagValue?: unknown
}

const other = 'other'
const otherName = '其他'

export const isMultipleField = ({ fieldFormat }: Pick<PortraitField, 'fieldFormat'>) =>
  fieldFormat === PortraitFieldFormat.multiple || fieldFormat === PortraitFieldFormat.leaves
export const isTreeField = ({ fieldFormat }: Pick<PortraitField, 'fieldFormat'>) =>
  fieldFormat === PortraitFieldFormat.leaf || fieldFormat === PortraitFieldFormat.leaves
const isChoiceField = (field: Pick<PortraitField, 'fieldFormat'>) =>
  field.fieldFormat === PortraitFieldFormat.single || isMultipleField(field) || isTreeField(field)

export const allowsOther = ({ supportOther }: Pick<FieldConfig, 'supportOther'>) =>
  [true, 1, '1', 'true'].includes(supportOther as never)

const otherNode: FieldNode = { id: other, value: other, name: otherName, status: 1, children: [] }
const otherOption: FieldOption = { id: other, value: other, label: otherName, isOther: true }

export function buildTreeOptions(selectors: readonly FieldSelector[] = [], supportOther = false) {
  const nodes = selectors.map((selector): FieldNode => ({
    ...selector,
    status: selector.status ?? 1,
    children: [],
  }))
  const byId = new Map(nodes.map(node => [String(node.id), node]))
  const isAbove = (node: FieldNode, below: FieldNode) => {
    for (let at: FieldNode | undefined = node, steps = nodes.length; at && steps--;)
      if (at === below) return true
      else at = byId.get(String(at.parentId))
    return false
  }
  // Options that name one another as parents would vanish, or never end.
  const parentOf = (node: FieldNode) => {
    const parent = byId.get(String(node.parentId))
    return parent && !isAbove(parent, node) ? parent : undefined
  }
  const roots: FieldNode[] = []
  for (const node of nodes) (parentOf(node)?.children ?? roots).push(node)
  if (supportOther) roots.push(otherNode)
  return roots
}

export function buildLeafOptions(
  selectors: readonly FieldSelector[] = [],
  supportOther = false,
): FieldOption[] {
  const leavesOf = (nodes: FieldNode[], above: string[]): FieldOption[] =>
    nodes.flatMap(({ id, value, name, status, children }) => {
      const path = [...above, trimmedText(name || value)]
      return children.length ? leavesOf(children, path) : [{ id, value, label: path.join('/'), path, status }]
    })
  return withOther(leavesOf(buildTreeOptions(selectors), []), supportOther)
}

const withOther = (options: FieldOption[], supportOther: boolean): FieldOption[] =>
  supportOther ? [...options, otherOption] : options

const plainOptions = (selectors: readonly FieldSelector[], supportOther: boolean) =>
  withOther(
    selectors.map(({ id, parentId, name, value, status }) => ({
      id,
      parentId,
      value: value ?? name,
      label: trimmedText(name || value),
      status,
    })),
    supportOther,
  )

const emptyValue = (field: Pick<PortraitField, 'fieldFormat'>) =>
  isMultipleField(field) ? [] : field.fieldFormat === PortraitFieldFormat.range ? ['', ''] : ''

/** The parts of a field that the user changes. */
type Entry = Pick<PortraitField, 'value' | 'otherValue' | 'showOtherInput'>
export const emptyEntry = (field: Pick<PortraitField, 'fieldFormat'>): Entry => ({
  value: emptyValue(field),
  otherValue: '',
  showOtherInput: false,
})

export function normalizeField(config: FieldConfig, { required = 0 } = {}): PortraitField {
  const selectors = config.selectors ?? []
  const field = { fieldFormat: Number(config.fieldFormat) }
  const supportOther = isChoiceField(field) && allowsOther(config)
  const isTree = isTreeField(field) && selectors.length > 0
  return {
    ...config,
    ...field,
    fieldName: trimmedText(config.fieldName),
    selectors,
    required,
    treeList: isTree ? buildTreeOptions(selectors, supportOther) : [],
    options: (isTree ? buildLeafOptions : plainOptions)(selectors, supportOther),
    ...emptyEntry(field),
  }
}

const isOther = (option?: Partial<FieldOption>) => Boolean(option?.isOther || option?.value === other)

/** The entry for chosen values; the other text stays as long as "其他" is chosen. */
export function chooseValues(field: PortraitField, values: readonly unknown[]): Entry {
  const showOtherInput = values.includes(other)
  return {
    value: isMultipleField(field) ? [...values] : (values[0] ?? ''),
    showOtherInput,
    otherValue: showOtherInput ? field.otherValue : '',
  }
}

/** A tap on an option: several choices collect, a chosen single one goes. */
export function selectOption(field: PortraitField, option: Pick<FieldOption, 'value' | 'isOther'>): Entry {
  const value = isOther(option) ? other : option.value
  const values = chosenValues(field)
  const rest = values.filter(chosen => chosen !== value)
  if (rest.length < values.length) return chooseValues(field, rest)
  return chooseValues(field, isMultipleField(field) ? [...values, value] : [value])
}

export const chosenValues = ({ value }: Pick<PortraitField, 'value'>): unknown[] =>
  (Array.isArray(value) ? value : [value]).filter(one => one !== '' && one !== null && one !== undefined)

const labelOf = ({ options }: PortraitField, value: unknown) =>
  trimmedText(options.find(option => String(option.value) === String(value))?.label)

/** The value as text: what people read, and what is saved as a tag. */
export function getFieldValue(field: PortraitField): string {
  const { fieldFormat, value, otherValue } = field
  if (isChoiceField(field)) {
    const hasText = field.showOtherInput && trimmedText(otherValue)
    return chosenValues(field)
      .filter(one => one !== other)
      .map(one => labelOf(field, one))
      .concat(chosenValues(field).includes(other) ? hasText || (isMultipleField(field) ? '' : otherName) : '')
      .filter(Boolean)
      .join(',')
  }
  if (fieldFormat === PortraitFieldFormat.range) {
    const [low, high] = [value?.[0], value?.[1]].map(trimmedText)
    return low || high ? `${low}~${high}` : ''
  }
  return trimmedText(value)
}

export interface FieldProblem {
  field: PortraitField
  message: string
}

/** The first field that can't be sent as it is. */
export function validatePortraitFields(fields: readonly PortraitField[]): FieldProblem | undefined {
  for (const field of fields) {
    const message = problemOf(field)
    if (message) return { field, message }
  }
  return undefined
}

function problemOf(field: PortraitField): string {
  const { fieldName, fieldFormat, value } = field
  if (field.showOtherInput && chosenValues(field).includes(other) && !trimmedText(field.otherValue))
    return `请填写${fieldName}的其他内容`
  if (!field.required) return ''
  if (!getFieldValue(field)) return `${fieldName}为必填项`
  const isHalf =
    fieldFormat === PortraitFieldFormat.range && !(trimmedText(value[0]) && trimmedText(value[1]))
  return isHalf ? `请完善${fieldName}范围` : ''
}

/** Names of fields and tags differ in blanks and marks only. */
const nameKey = (name: unknown) =>
  trimmedText(name)
    .replace(/[\s:：*]/g, '')
    .toLowerCase()

const keysOf = ({ value, label, path }: FieldOption) => ({
  id: '',
  names: [label, value, path?.at(-1)].map(trimmedText),
})

/** What a stored text says of a choice field. A text that no option names makes "其他" a choice until it is taken back. */
function applySelectTagValue(field: PortraitField, tagValue: unknown): Partial<PortraitField> {
  const offered = field.options.filter(option => !isOther(option))
  const isName = (text: string) => offered.some(option => keysOf(option).names.includes(text))
  const parts = partsOfText(tagValue, isName, isMultipleField(field))
  const { chosen, otherText } = readChoices(parts, offered, keysOf)
  const values = chosen.map(({ value }) => value)
  const entry = chooseValues(field, otherText ? [...values, other] : values)
  if (allowsOther(field)) return { ...entry, otherValue: otherText }
  const status = 0
  return {
    ...entry,
    otherValue: otherText,
    options: otherText ? [...offered, { ...otherOption, status }] : offered,
    treeList: [
      ...field.treeList.filter(({ id }) => id !== other),
      ...(otherText && isTreeField(field) ? [{ ...otherNode, status }] : []),
    ],
  }
}

function applyTagValue(field: PortraitField, tagValue: unknown): Partial<PortraitField> {
  if (isChoiceField(field)) return applySelectTagValue(field, tagValue)
  const text = trimmedText(tagValue)
  const [low = '', high = ''] = text.split(/[~～]/).map(trimmedText)
  return { ...emptyEntry(field), value: field.fieldFormat === PortraitFieldFormat.range ? [low, high] : text }
}

/** The fields with a customer's tags in them, and empty where there is none. */
export function applyCustomerTagsToPortrait(
  fields: readonly PortraitField[],
  tags: readonly FieldTag[] = [],
): PortraitField[] {
  const byName = new Map(tags.map(tag => [nameKey(tag.tagName), tag.tagValue]))
  return fields.map(field => ({
    ...field,
    ...applyTagValue(field, byName.get(nameKey(field.fieldName))),
  }))
}

/** The tags of a new customer: one for each field that says something. */
export const buildTags = (fields: readonly PortraitField[]) =>
  fields
    .map(field => ({ tagName: field.fieldName, tagValue: getFieldValue(field) }))
    .filter(({ tagValue }) => tagValue)

/** The tags that the user has changed; an emptied field comes with an empty text. */
export function changedTags(fields: readonly PortraitField[], loaded: readonly FieldTag[]) {
  const before = applyCustomerTagsToPortrait(fields, loaded).map(getFieldValue)
  return fields
    .map(field => ({ tagName: field.fieldName, tagValue: getFieldValue(field) }))
    .filter(({ tagValue }, index) => tagValue !== before[index])
}

/**
 * The tags to save for a known customer: every field that says something, and an empty text for those that were emptied.
 * An untouched field goes back as it came.
 */
export function savedTags(fields: readonly PortraitField[], loaded: readonly FieldTag[] = []) {
  const changed = new Map(changedTags(fields, loaded).map(tag => [tag.tagName, tag]))
  const stored = new Map(loaded.map(tag => [nameKey(tag.tagName), trimmedText(tag.tagValue)]))
  return fields.flatMap(field => {
    const { fieldName: tagName } = field
    const tagValue = isChoiceField(field) ? getFieldValue(field) : stored.get(nameKey(tagName))
    return changed.get(tagName) ?? (tagValue ? [{ tagName, tagValue }] : [])
  })
}
