/** The server-described form of a customer, and how a saved form changes the customer. */
import {
  type CustomField,
  type CustomFieldGroup,
  fieldFormat,
} from '@/qvapp-vrz/components/customFromItem/fields'
import { type ProfileField, profileFields } from '../../world/profile'
import {
  certificateTypes,
  intentLevels,
  knowWays,
  pathText,
  sourceGroups,
  sourceOption,
  tagGroups,
} from '../../world/sales/catalogue'
import { opportunities, type Opportunity } from '../../world/sales/opportunities'
import { intentLevelOf, tagListOf } from './customerCard'

export const genders = [
  { fieldKey: 1, fieldValue: '男' },
  { fieldKey: 2, fieldValue: '女' },
]

/**
 * `more` is spread last and can replace any default, even the id. Null and undefined values become
 * empty text, which matters on saving, since `applyCustomerForm` skips undefined but treats empty
 * text as a cleared field.
 */
export const formField = (
  colName: string,
  fieldName: string,
  format: keyof typeof fieldFormat,
  fieldValue: unknown,
  more: Partial<CustomField> = {},
): CustomField => ({
  fieldId: colName,
  colName,
  fieldName,
  fieldFormat: fieldFormat[format],
  fieldValue: fieldValue ?? '',
  required: false,
  enableEdit: true,
  ...more,
})

/**
 * `know_way` is left out because the basic section already asks for it as a tree.
 */
const choices = (estateId: string, className: (name: string) => boolean) =>
  profileFields(estateId).filter(
    field => field.values.length && field.code !== 'know_way' && className(field.className),
  )

/** The profile fields that say what the customer wants. */
export const intentFields = (estateId: string) => choices(estateId, name => name !== '客户背景')

/**
 * A multiple choice is handed out as a list and saved as one text: "a、b" becomes a and b here, and
 * `applyCustomerForm` joins them again. Option keys are positions counted from 0.
 */
export const choiceField = ({ code, name, values, many }: ProfileField, value = '') =>
  formField(code, name, many ? 'checkbox' : 'radio', many ? value.split('、').filter(Boolean) : value, {
    fieldValues: values.map((fieldValue, fieldKey) => ({ fieldKey, fieldValue })),
  })

/** Basic data, intent and background; without a customer the empty form. */
export function customerForm(estateId: string, one?: Opportunity): CustomFieldGroup[] {
  const customer = one?.customer
  const filled = (field: ProfileField) => choiceField(field, customer?.profile[field.code])
  // The text of `knowWay` is for display; the node's id travels in `otherId`, which is what the
  // setter reads. `cardType` counts from 1, hence the subtraction, and the type is shown just when
  // there is a card number. The phone can be edited unless the opportunity hides it.
  const basic = [
    formField('name', '客户姓名', 'single', customer?.name, { required: true }),
    formField('phone', '手机号', 'phone', one && opportunities.phonesOf(one).join(','), {
      required: true,
      enableEdit: !one?.hiddenPhone,
    }),
    formField(
      'gender',
      '性别',
      'gender',
      genders.find(({ fieldKey }) => fieldKey === customer?.gender)?.fieldValue,
      {
        fieldValues: genders,
      },
    ),
    formField('knowWay', '认知途径', 'knowWay', one && pathText(knowWays, one.knowWayId), {
      fieldValues: knowWays,
      otherId: one?.knowWayId,
    }),
    formField(
      'cardType',
      '证件信息',
      'idNumber',
      one?.cardNo ? certificateTypes[one.cardType - 1]?.fieldValue : '',
      {
        fieldValues: certificateTypes,
        cardNo: one?.cardNo ?? '',
      },
    ),
    formField('address', '通讯地址', 'single', one?.address),
    // The chosen option's id stands in place of the field's own.
    formField('source', '获知渠道', 'cascade', '', {
      fieldValues: sourceGroups,
      ...sourceOption(one?.fields.source),
      fieldName: '获知渠道',
    }),
  ]
  const intent = [
    formField('intentLevel', '意向等级', 'radio', customer && intentLevelOf(customer)?.fieldValue, {
      fieldValues: intentLevels,
    }),
    ...intentFields(estateId).map(filled),
    formField('tag', '客户标签', 'tag', one ? tagListOf(one) : [], { fieldValues: tagGroups }),
  ]
  return [
    { name: '基础信息', data: basic },
    { name: '意向信息', data: intent },
    {
      name: '客户属性',
      data: [
        ...choices(estateId, name => name === '客户背景').map(filled),
        formField('remark', '备注', 'multi', one?.fields.remark),
      ],
    },
  ]
}

/**
 * The last two fields shown here have no setter of their own, so `applyCustomerForm` stores them
 * by name in `fields`, from where they are read again.
 */
export const enterpriseForm = ({ enterprise, fields }: Opportunity): CustomFieldGroup[] => [
  {
    name: '基础信息',
    data: [
      formField('enterpriseName', '企业名称', 'single', enterprise?.name, { required: true }),
      formField('enterpriseCode', '社会信用代码', 'single', enterprise?.creditCode, { required: true }),
      formField('legalPerson', '法定代表人', 'single', fields.legalPerson),
    ],
  },
  { name: '意向信息', data: [formField('enterpriseNeed', '购置需求', 'multi', fields.enterpriseNeed)] },
]

export const fieldsOf = (groups?: readonly CustomFieldGroup[] | null) =>
  (groups ?? []).flatMap(group => group.data ?? [])

/**
 * Replaces all tags rather than adding to them. A tag without a source gets 0, and of a repeated
 * tag the last source stays.
 */
export function setTags(one: Opportunity, tags: { tagId: string; tagSource?: number | null }[]) {
  one.tags = Object.fromEntries(tags.map(tag => [tag.tagId, tag.tagSource ?? 0]))
}

function setPhones(one: Opportunity, text: string) {
  // Reads the same comma-joined list that the form shows: the first number is the customer's main
  // one, the others go to the opportunity.
  const [first, ...others] = text.split(',').filter(Boolean)
  // An empty text changes nothing, so the main number can't be cleared by a form.
  if (!first) return
  one.otherPhones = others
  // A first number with asterisks is a masked display of the stored one. Writing it back would
  // destroy the real number.
  if (first.includes('*')) return
  // A listed prefix is cut off and kept apart: "0085212345678" gives 00852 and 12345678. Without
  // one the area code is 0086 and the whole text is the number.
  const areaCode = /^00(?:65|852|853|886)/.exec(first)?.[0]
  Object.assign(one.customer, { areaCode: areaCode ?? '0086', phone: first.slice(areaCode?.length ?? 0) })
}

const keyOf = (options: { fieldKey: number; fieldValue: string }[], value: unknown) =>
  options.find(option => option.fieldValue === value)?.fieldKey

/**
 * Keyed by `colName`, for fields that need more than a plain copy. A setter receives empty text in
 * place of null and may read the whole field when the value alone isn't enough.
 */
const setters: Record<string, ((one: Opportunity, value: any, field: CustomField) => unknown) | undefined> = {
  // An empty name keeps the old one.
  name: ({ customer }, name) => (customer.name = name || customer.name),
  phone: setPhones,
  gender: ({ customer }, text) => (customer.gender = (keyOf(genders, text) ?? 0) as 0 | 1 | 2),
  knowWay: (one, _, { otherId }) => (one.knowWayId = String(otherId ?? '')),
  // An unknown certificate type falls back to 1, and a field without `cardNo` clears the number.
  cardType: (one, text, { cardNo = '' }) =>
    Object.assign(one, { cardType: keyOf(certificateTypes, text) ?? 1, cardNo }),
  address: (one, text) => (one.address = text),
  // Reads the id of the field, not its value, because the form puts the chosen option's id there.
  source: (one, _, { fieldId }) => (one.fields.source = sourceOption(fieldId)?.fieldId),
  // Keeps the first character, by which `intentLevelOf` finds the level again.
  intentLevel: ({ customer }, text) => (customer.intentLevel = String(text).slice(0, 1)),
  tag: (one, groups) =>
    setTags(
      one,
      (groups || []).flatMap((group: any) => group.childrenTags ?? []),
    ),
  // New text comes last and the placeholder first, so name and code can arrive in either order
  // without one wiping out the other.
  enterpriseName: (one, name) => (one.enterprise = { creditCode: '', ...one.enterprise, name }),
  enterpriseCode: (one, creditCode) => (one.enterprise = { name: '', ...one.enterprise, creditCode }),
}

export function applyCustomerForm(one: Opportunity, groups?: readonly CustomFieldGroup[] | null) {
  const profileCodes = profileFields(one.customer.estateId).map(field => field.code)
  for (const field of fieldsOf(groups)) {
    // Undefined means that the form says nothing about this field; null goes on as empty text and
    // clears it.
    if (field.fieldValue === undefined) continue
    const key = String(field.colName ?? field.fieldId)
    const value = field.fieldValue ?? ''
    // A setter takes precedence, then names outside the profile go to `fields`, and the rest to
    // the customer's profile. Wrapping and flattening lets one line handle both shapes: the text a
    // stays a, and the list of a and b becomes "a、b". An empty value removes the profile entry.
    if (setters[key]) setters[key](one, value, field)
    else if (!profileCodes.includes(key)) one.fields[key] = value
    else if (value.length) one.customer.profile[key] = [value].flat().join('、')
    else delete one.customer.profile[key]
  }
}
