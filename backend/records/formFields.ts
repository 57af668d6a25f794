/** The profile fields as forms ask for them, and what a sent form makes of a customer. */
import {
  PortraitFieldFormat,
  type FieldConfig,
  type FieldSelector,
  type FieldTag,
} from '../../src/utils/portraitFields'
import { filterFields } from './filters'
import { world } from '../world'
import type { Customer } from '../world/customers'
import { noteChange } from '../world/portrait'
import { stamp } from '../world/time'

/**
 * The position is the code kept in `customer.gender`, so the order must not change. `dealStages`
 * works the same way for `dealStatus`, 0 to 3.
 */
const genders = ['未知', '男', '女']
const dealStages = ['未成交', '认筹', '认购', '签约']
const selector = (name: string, index: number, more: Partial<FieldSelector> = {}): FieldSelector => ({
  id: String(index + 1),
  parentId: '',
  name,
  value: name,
  status: 1,
  ...more,
})

type Node = NonNullable<ReturnType<typeof filterFields>[number]['values']>[number]
/** A tree as the flat list in which it is configured. */
const flat = (nodes: readonly Node[], above = ''): FieldSelector[] =>
  nodes.flatMap((node, index) => {
    // Ids spell out the place in the tree: the third leaf of the second branch is "2-3", with
    // parent "2".
    const id = above ? `${above}-${index + 1}` : String(index + 1)
    return [
      selector(node.name, 0, { id, parentId: above, value: node.value }),
      ...flat(node.children ?? [], id),
    ]
  })

/** The text under which a profile keeps an option: leaves that share a name go with their branch. */
export function keptName(option: FieldSelector, options: readonly FieldSelector[]): string {
  const branch = option.parentId && options.find(({ id }) => id === option.parentId)
  // 其他 occurs under both 主城区 and 近郊, so it is kept as 主城区/其他, while 西湖区 stays as it is.
  const isShared = options.some(other => other !== option && other.name === option.name)
  return branch && isShared ? `${branch.name}/${option.name}` : option.name!
}

export function formFields(estateId: string): FieldConfig[] {
  const filters = new Map(filterFields(estateId).map(field => [field.code, field]))
  // The field's own format goes first, then the filter's, then 1. A field without a filter is
  // asked for without selectors.
  const profile = world.customers.profileFields(estateId).map(field => {
    const filter = filters.get(field.code)
    return {
      id: field.fieldId,
      fieldCode: field.code,
      fieldName: field.name,
      className: field.className,
      fieldFormat: field.format ?? filter?.format ?? 1,
      selectors: filter?.values ? flat(filter.values) : [],
      supportOther: filter?.supportOther ? 1 : 0,
      status: 1,
    }
  })
  // `codes` are the values behind the names and default to them; for the intent level the form
  // shows "A级" and sends "A".
  const own = (
    id: string,
    fieldCode: string,
    fieldName: string,
    names: string[],
    codes = names,
  ): FieldConfig => ({
    id,
    fieldCode,
    fieldName,
    className: '基本信息',
    fieldFormat: 1,
    selectors: names.map((name, index) => selector(name, index, { value: codes[index] })),
    supportOther: 0,
    status: 1,
  })
  return [
    own('203', 'gender', '客户性别', ['男', '女', '未知']),
    own(
      '201',
      'intent_level',
      '意向等级',
      [...'ABCDE'].map(level => `${level}级`),
      [...'ABCDE'],
    ),
    own('204', 'deal_status', '成交状态', dealStages),
    ...profile,
  ]
}

/** Takes texts that are joined by "," apart; an option may have the mark in its own name. */
export function splitChoices(text: string, names: readonly string[]) {
  // The commas put around both sides keep a name from matching the middle of a longer one.
  const found = names.filter(name => name.includes(',') && `,${text},`.includes(`,${name},`))
  // Each name found is cut out before the rest is split. With the option "a,b", the text "c,a,b"
  // leaves ",c," and gives ["a,b", "c"]: names with a comma come first, whatever their place in
  // the text.
  const rest = found.reduce((left, name) => `,${left},`.replace(`,${name},`, ','), text)
  return [...found, ...rest.split(',')].map(part => part.trim()).filter(Boolean)
}

/** Of a tree, "主城区/西湖区,滨江区" is kept as "西湖区、滨江区". */
function keptText(text: string, { fieldFormat, selectors }: FieldConfig) {
  const format = Number(fieldFormat)
  const options = selectors ?? []
  if (format < PortraitFieldFormat.leaf)
    return format === PortraitFieldFormat.multiple
      ? splitChoices(
          text,
          options.map(({ name }) => name!),
        ).join('、')
      : text.trim()
  const leaves = options.filter(({ parentId }) => parentId)
  const pathOf = (leaf: FieldSelector) =>
    `${options.find(({ id }) => id === leaf.parentId)?.name}/${leaf.name}`
  return text
    .split(',')
    .filter(part => part.trim())
    .map(part => {
      // The full path is tried first, since it alone tells leaves of the same name apart; then the
      // last part of the path. A part that matches no leaf is kept as it was sent.
      const leaf =
        leaves.find(one => pathOf(one) === part.trim()) ??
        leaves.find(({ name }) => name === part.trim().split('/').at(-1))
      return leaf ? keptName(leaf, options) : part.trim()
    })
    .join('、')
}

export function fieldValue(customer: Customer, code: string) {
  // 0 also stands for customers who were never asked. A chosen "未知" is kept in the profile.
  if (code === 'gender' && customer.gender) return genders[customer.gender]
  return code === 'deal_status' ? dealStages[customer.dealStatus] : (customer.profile[code] ?? '')
}

function changeDeal(customer: Customer, text: string) {
  // A text that is no stage, the empty one included, gives -1 and so becomes 0.
  const stage = Math.max(0, dealStages.indexOf(text)) as Customer['dealStatus']
  customer.dealStatus = stage
  // Stage 1 fills `reserveTime`, 2 `subscribeTime`, 3 `signTime`. `||=` keeps a time that is
  // already set, and a step back to 0 clears none of them.
  if (stage) customer[(['reserveTime', 'subscribeTime', 'signTime'] as const)[stage - 1]] ||= stamp()
}

export function changeField(customer: Customer, code: string, text: string) {
  // Must come before the changes, because `fieldValue` reads the old value from the customer.
  noteChange(customer, code, text, fieldValue(customer, code))
  // Gender is stored twice, as a code here and as text in the profile below; the text tells a
  // chosen "未知" from a question never asked.
  if (code === 'gender') customer.gender = Math.max(0, genders.indexOf(text)) as Customer['gender']
  if (code === 'deal_status') changeDeal(customer, text)
  else if (text) customer.profile[code] = text
  else delete customer.profile[code]
}

/** Takes over what a form sends; answers what has changed, for the record. */
export function applyTags(customer: Customer, tags: readonly FieldTag[] = []): string[] {
  const fields = formFields(customer.estateId)
  return tags.flatMap(({ tagName, tagValue }) => {
    const field = fields.find(one => one.fieldName === tagName)
    // Names that the estate's form doesn't have are passed over, and so are undefined values. A
    // null goes on as an empty text and clears the field.
    if (!field || tagValue === undefined) return []
    const code = field.fieldCode!
    const text = keptText(String(tagValue ?? ''), field)
    // The comparison uses the text in its kept form, so a form sent back unchanged alters nothing
    // and adds no line to the record.
    if (text === fieldValue(customer, code)) return []
    changeField(customer, code, text)
    return [`【${tagName}】：${text || '已清空'}`]
  })
}
