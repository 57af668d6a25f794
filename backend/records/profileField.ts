/** A field of a customer's profile as the record shows it, and what a changed one makes of the customer. */
import type { CustomerTagField } from '@/api/customerApi'
import { changeField, formFields, keptName } from './formFields'
import { comments } from '../world/comments'
import type { Customer } from '../world/customers'
import { noteChange, sourceOf } from '../world/portrait'

/**
 * For a field with options, `value` holds the chosen names joined by "、", with typed text among
 * them; profileField sorts them apart again.
 */
interface Field {
  fieldId: string
  code: string
  name: string
  value: string
}

/** Forms count the kinds of fields otherwise than profiles: 7 is the profile's number, 3 its text. */
const formatOf = (format: unknown) => ({ 4: 7, 6: 3, 7: 7 })[Number(format)] ?? (Number(format) || 3)

/** Fields that need a word of explanation. */
const remarks: Record<string, string> = {
  resistance: '客户迟迟不下定的原因',
  price_range: '客户能接受的总价范围',
  competitor: '客户同时在看的其他项目',
}
/**
 * Sources that earn a field the tag 2 in profileField.
 */
const fromAi = new Set(['aivoice', 'follow'])

/**
 * Ids are compared as text, since they come as numbers or strings. An unknown field, or one
 * without options, gives an empty list.
 */
export const optionsOf = (estateId: string, fieldId: unknown) =>
  formFields(estateId).find(field => String(field.id) === String(fieldId))?.selectors ?? []

/**
 * Reads the forms and comments once for the customer and returns a function to run over the
 * fields. That function keeps what was read, so make a new one after a comment or form has
 * changed.
 */
export function profileField(customer: Customer) {
  const forms = new Map(formFields(customer.estateId).map(field => [String(field.id), field]))
  const commented = new Set(comments.ofCustomer(customer).map(({ targetId }) => targetId))
  return ({ fieldId, code, name, value }: Field) => {
    // The intent level skips its form and is shown as plain text: no options, and the default
    // format 3.
    const form = code === 'intent_level' ? undefined : forms.get(fieldId)
    const options = form?.selectors ?? []
    // Split only when there are options, so that free text containing "、" stays whole.
    const parts = options.length ? value.split('、').filter(Boolean) : []
    // Values are stored under keptName, which need not equal the option's name, so the comparison
    // must use it too.
    const optionFor = (part: string) => options.find(option => keptName(option, options) === part)
    const known = parts.flatMap(part => optionFor(part) ?? [])
    const others = parts.filter(part => !optionFor(part))
    const typed = others.join('、')
    // If the options include 学校 but not 公园, the value 学校、公园 is shown as 学校、其他-公园, with 公园 as the
    // typed part and only the first in `valueId`.
    const shown = [...known.map(option => option.name), ...(typed ? [`其他-${typed}`] : [])].join('、')
    // A level set on the customer counts as a person's edit and gets no tag; otherwise a level
    // that has a value is marked as coming from `aivoice`.
    const judged = customer.intentLevel ? 'customer-edit' : 'aivoice'
    const source = code === 'intent_level' ? value && judged : sourceOf(customer, code, value)
    return {
      fieldId,
      code,
      tagName: name,
      tagValue: options.length ? shown : value,
      valueShowStr: options.length ? shown : value,
      fieldValue: value || null,
      tagValueList: parts.map(part => ({ valueName: optionFor(part)?.name ?? part })),
      valueId: known.map(option => option.id).join(','),
      otherValue: typed,
      bizValueType: formatOf(form?.fieldFormat),
      supportOther: Number(form?.supportOther ?? 0),
      required: code === 'purpose' ? 1 : 0,
      hasComment: commented.has(fieldId),
      noShow: false,
      remark: remarks[code] ?? '',
      tags: source && fromAi.has(source) ? [2] : [],
    } satisfies CustomerTagField
  }
}

/** "1/1-2" names the option 1-2 below 1. */
function nameOf(customer: Customer, fieldId: string, path: string) {
  // Only the last part of the path is looked up. An unknown id gives an empty text, which
  // takeField drops.
  const options = optionsOf(customer.estateId, fieldId)
  const option = options.find(({ id }) => id === path.split('/').at(-1))
  return option ? keptName(option, options) : ''
}

/**
 * If `valueIds` is there, even empty, `fieldValue` is ignored; `otherValue` counts only beside it.
 * An empty list without typed text thus clears the field.
 */
export interface Submitted {
  fieldId: string
  valueIds?: string[]
  otherValue?: string
  fieldValue?: string
}

/** Returns what has changed, for the record; nothing for an unknown field. */
export function takeField(customer: Customer, { fieldId, valueIds, otherValue, fieldValue }: Submitted) {
  const value = valueIds
    ? [...valueIds.map(path => nameOf(customer, fieldId, path)), otherValue].filter(Boolean).join('、')
    : String(fieldValue ?? '').trim()
  // These two ids belong to properties of the customer itself, not to form fields, and are handled
  // before the form is searched.
  const own: Record<string, [key: 'name' | 'describe', name: string]> = {
    0: ['name', '客户名称'],
    202: ['describe', '客户描述'],
  }
  if (own[fieldId]) {
    const [key, name] = own[fieldId]
    // Must come before the assignment, as it passes on the old value.
    noteChange(customer, key, value, customer[key])
    customer[key] = value
    return `【${name}】：${value || '已清空'}`
  }
  const field = formFields(customer.estateId).find(({ id }) => String(id) === fieldId)
  // Leaves the customer untouched, so a caller can tell an unknown field from a cleared one, which
  // still returns a text.
  if (!field) return undefined
  changeField(customer, field.fieldCode!, value)
  return `【${field.fieldName}】：${value || '已清空'}`
}
