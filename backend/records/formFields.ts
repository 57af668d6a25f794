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
    const id = above ? `${above}-${index + 1}` : String(index + 1)
    return [
      selector(node.name, 0, { id, parentId: above, value: node.value }),
      ...flat(node.children ?? [], id),
    ]
  })

export function formFields(estateId: string): FieldConfig[] {
  const filters = new Map(filterFields(estateId).map(field => [field.code, field]))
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
  const own = (id: string, fieldCode: string, fieldName: string, names: string[]): FieldConfig => ({
    id,
    fieldCode,
    fieldName,
    className: '基本信息',
    fieldFormat: 1,
    selectors: names.map((name, index) => selector(name, index)),
    supportOther: 0,
    status: 1,
  })
  return [
    own('203', 'gender', '客户性别', ['男', '女', '未知']),
    own('201', 'intent_level', '意向等级', [...'ABCDE']),
    own('204', 'deal_status', '成交状态', dealStages),
    ...profile,
  ]
}

/** Of a tree, "主城区/西湖区,滨江区" is kept as "西湖区、滨江区". */
const keptText = (text: string, format: number) =>
  (PortraitFieldFormat.multiple === format || format >= PortraitFieldFormat.leaf ? text.split(',') : [text])
    .map(part => (format >= PortraitFieldFormat.leaf ? part.split('/').at(-1)! : part).trim())
    .filter(Boolean)
    .join('、')

export function fieldValue(customer: Customer, code: string) {
  // 0 also stands for customers who were never asked. A chosen "未知" is kept in the profile.
  if (code === 'gender' && customer.gender) return genders[customer.gender]
  return code === 'deal_status' ? dealStages[customer.dealStatus] : (customer.profile[code] ?? '')
}

function changeDeal(customer: Customer, text: string) {
  const stage = Math.max(0, dealStages.indexOf(text)) as Customer['dealStatus']
  customer.dealStatus = stage
  if (stage) customer[(['reserveTime', 'subscribeTime', 'signTime'] as const)[stage - 1]] ||= stamp()
}

export function changeField(customer: Customer, code: string, text: string) {
  noteChange(customer, code, text, fieldValue(customer, code))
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
    if (!field || tagValue === undefined) return []
    const code = field.fieldCode!
    const text = keptText(String(tagValue ?? ''), Number(field.fieldFormat))
    if (text === fieldValue(customer, code)) return []
    changeField(customer, code, text)
    return [`【${tagName}】：${text || '已清空'}`]
  })
}
