import { isTyped, lastOf, optionOf, optionsNamed, readAnswer, typedText } from './answers'
import { isEmpty, splitList, textOf, trimmedText } from './looseFields'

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
  id: string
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
  /** Ids of options: a list for 2 and 9, else one. A pair of texts for 6, else a text. */
  value: any
  otherValue: string
  showOtherInput: boolean
}

export interface FieldTag {
  tagName: string
  tagValue?: unknown
  /** Tells leaves apart that share a name. */
  valueId?: unknown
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
const idOf = ({ id, value, name }: FieldSelector) => textOf(isEmpty(id) ? (value ?? name) : id)

export function buildTreeOptions(selectors: readonly FieldSelector[] = [], supportOther = false) {
  const nodes = selectors.map((selector): FieldNode => ({
    ...selector,
    id: idOf(selector),
    name: selector.name || selector.value,
    value: selector.value || selector.name,
    status: selector.status ?? 1,
    children: [],
  }))
  const byId = new Map(nodes.map(node => [node.id, node]))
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
      const path = [...above, trimmedText(name)]
      return children.length ? leavesOf(children, path) : [{ id, value, label: path.join('/'), path, status }]
    })
  return withOther(leavesOf(buildTreeOptions(selectors), []), supportOther)
}

const withOther = (options: FieldOption[], supportOther: boolean): FieldOption[] =>
  supportOther ? [...options, otherOption] : options

const plainOptions = (selectors: readonly FieldSelector[], supportOther: boolean) =>
  withOther(
    selectors.map(selector => ({
      id: idOf(selector),
      value: selector.value ?? selector.name,
      label: trimmedText(selector.name || selector.value),
      status: selector.status,
    })),
    supportOther,
  )

/** The field with these options. */
function withSelectors<Field extends FieldConfig & { fieldFormat: number }>(
  field: Field,
  selectors: FieldSelector[],
) {
  const supportOther = isChoiceField(field) && allowsOther(field)
  const isTree = isTreeField(field) && selectors.length > 0
  return {
    ...field,
    selectors,
    treeList: isTree ? buildTreeOptions(selectors, supportOther) : [],
    options: (isTree ? buildLeafOptions : plainOptions)(selectors, supportOther),
  }
}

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
  const field = {
    ...config,
    fieldFormat: Number(config.fieldFormat),
    fieldName: trimmedText(config.fieldName),
    required,
  }
  return { ...withSelectors(field, config.selectors ?? []), ...emptyEntry(field) }
}

/** The entry for chosen ids; the other text stays as long as "其他" is chosen. */
export function chooseValues(field: PortraitField, ids: readonly string[]): Entry {
  const showOtherInput = ids.includes(other)
  return {
    value: isMultipleField(field) ? [...ids] : (ids[0] ?? ''),
    showOtherInput,
    otherValue: showOtherInput ? field.otherValue : '',
  }
}

/** A tap on an option: several choices collect, a chosen single one goes. */
export function selectOption(field: PortraitField, id: string): Entry {
  const ids = chosenValues(field)
  const rest = ids.filter(chosen => chosen !== id)
  if (rest.length < ids.length) return chooseValues(field, rest)
  return chooseValues(field, isMultipleField(field) ? [...ids, id] : [id])
}

export const chosenValues = ({ value }: Pick<PortraitField, 'value'>): string[] =>
  [value].flat().filter(one => !isEmpty(one))

/** False for a choice that has no options, and so can't be answered. */
export const hasAnswers = (field: PortraitField) =>
  !isChoiceField(field) || field.options.some(({ status }) => status !== 0) || chosenValues(field).length > 0

/** The value as text: what people read, and what is saved as a tag. */
export function getFieldValue(field: PortraitField): string {
  const { fieldFormat, value, otherValue, options } = field
  if (isChoiceField(field)) {
    const typed = trimmedText(otherValue) || (isMultipleField(field) ? '' : otherName)
    return chosenValues(field)
      .sort((a, b) => Number(a === other) - Number(b === other))
      .map(id => (id === other ? typed : options.find(option => option.id === id)?.label))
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

/** The field's tag. A project may have both "备注" and "备注：". */
function tagOf({ fieldName }: PortraitField, fields: readonly PortraitField[], tags: readonly FieldTag[]) {
  const isOwn = ({ tagName }: FieldTag) => trimmedText(tagName) === fieldName
  const isFree = ({ tagName }: FieldTag) => !fields.some(field => field.fieldName === trimmedText(tagName))
  return (
    tags.findLast(isOwn) ?? tags.findLast(tag => nameKey(tag.tagName) === nameKey(fieldName) && isFree(tag))
  )
}

/** What a stored text chooses. Options that the project has removed are offered until they are taken back. */
function withChoices(field: PortraitField, { tagValue, valueId }: Partial<FieldTag>): PortraitField {
  const offered = field.options.filter(({ isOther }) => !isOther)
  const kind = {
    isMultiple: isMultipleField(field),
    isTree: isTreeField(field),
    takesText: allowsOther(field),
  }
  const structs = readAnswer({ value: tagValue }, offered, kind)
  // The ids only tell apart leaves that share a name.
  const known = new Set(splitList(valueId).map(lastOf))
  const removed: FieldSelector[] = []
  const ids = structs.map(struct => {
    if (isTyped(struct)) return other
    const namesake = optionsNamed(offered, struct.value).find(({ id }) => known.delete(id))
    const option = optionOf(offered, struct) ?? namesake
    if (!option) removed.push({ value: struct.value, status: 0 })
    return option?.id ?? struct.value
  })
  const whole = removed.length ? withSelectors(field, [...field.selectors, ...removed]) : field
  return { ...whole, ...chooseValues({ ...field, otherValue: typedText(structs) }, ids) }
}

function withTag(field: PortraitField, tag: Partial<FieldTag> = {}): PortraitField {
  if (isChoiceField(field)) return withChoices(field, tag)
  const text = trimmedText(tag.tagValue)
  const [low = '', high = ''] = text.split(/[~～]/).map(trimmedText)
  return {
    ...field,
    ...emptyEntry(field),
    value: field.fieldFormat === PortraitFieldFormat.range ? [low, high] : text,
  }
}

/** The fields with a customer's tags in them, and empty where there is none. */
export const applyCustomerTagsToPortrait = (
  fields: readonly PortraitField[],
  tags: readonly FieldTag[] = [],
): PortraitField[] => fields.map(field => withTag(field, tagOf(field, fields, tags)))

/** In fields with several choices, stored and entered ones are united. In others the entry replaces what is stored. */
export function withEntered(stored: PortraitField, entered: PortraitField): PortraitField {
  if (!getFieldValue(entered)) return stored
  const { value, otherValue, showOtherInput } = entered
  if (!isMultipleField(stored)) return { ...stored, value, otherValue, showOtherInput }
  const texts = new Set([stored.otherValue, otherValue].flatMap(splitList))
  const ids = new Set([stored, entered].flatMap(chosenValues))
  return { ...stored, ...chooseValues({ ...stored, otherValue: [...texts].join(',') }, [...ids]) }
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
 * The changed tags for the customer that this one is merged into. Several choices are added to the stored ones of that
 * customer, and an emptied field changes nothing there.
 */
export function mergedTags(
  fields: readonly PortraitField[],
  loaded: readonly FieldTag[],
  theirs: readonly FieldTag[],
) {
  const stored = applyCustomerTagsToPortrait(fields, theirs)
  return changedTags(fields, loaded).flatMap(tag => {
    const at = fields.findIndex(({ fieldName }) => fieldName === tag.tagName)
    if (!tag.tagValue && getFieldValue(stored[at])) return []
    return { ...tag, tagValue: getFieldValue(withEntered(stored[at], fields[at])) }
  })
}

/**
 * The tags to save for a known customer: every field that says something, and an empty text for those that were emptied.
 * An untouched text goes back as it came.
 */
export function savedTags(fields: readonly PortraitField[], loaded: readonly FieldTag[] = []) {
  const changed = new Map(changedTags(fields, loaded).map(tag => [tag.tagName, tag]))
  return fields.flatMap(field => {
    const { fieldName: tagName } = field
    const stored = isChoiceField(field)
      ? getFieldValue(field)
      : trimmedText(tagOf(field, fields, loaded)?.tagValue)
    return changed.get(tagName) ?? (stored ? [{ tagName, tagValue: stored }] : [])
  })
}
