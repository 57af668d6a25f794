/** The checks of the deal forms and the records they send. A check returns its first message, if any. */
import { residentIdType } from '@/qvapp-vrz/components/customFromItem/fields'
import type { DealApplicationHouse, Originator } from '@/qvapp-vrz/util/api/dealRecords'
import { isBlank } from '@/utils/looseFields'
import { submittedPlan } from '../dealPricing'
import {
  certificateTypeMap,
  type CustomerFields,
  type DealHouseEntry,
  dealWord,
  type PersonFields,
} from './dealFields'

/**
 * Eighteen characters: six digits that don't begin with 0, a year from 1800 to 2099, month, day,
 * three digits, and a digit or X in either case. In 330106199001011234 the date is 1990, 01, 01.
 */
const residentId = /^[1-9]\d{5}(?:18|19|20)\d{2}(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])\d{3}[\dXx]$/

/** The messages get a person's position, from 1, and the field's label. */
interface PersonRules {
  keys: (keyof PersonFields)[]
  empty(position: number, label: string): string
  /** Without this function, resident ids are not checked. */
  wrong?(position: number, label: string): string
}

/**
 * The order of the keys is the order of the checks, so it decides which message comes first for a
 * person with several gaps.
 */
const withoutAddress: PersonRules['keys'] = ['name', 'phones', 'card']
const allFields: PersonRules['keys'] = [...withoutAddress, 'address']
const stakeholder: PersonRules = {
  keys: allFields,
  empty: (at, label) => `请填写权益人${at}${label}`,
  wrong: (at, label) => `请输入权益人${at}正确的${label}`,
}

/**
 * The two sets for resubmitted deals have no `wrong`, so there only missing values stop the deal.
 * `satisfies` checks each set against PersonRules while its key stays known to the callers.
 */
export const personRules = {
  customer: {
    keys: allFields,
    empty: (at, label) => `请填写第${at}个客户的${label}`,
    wrong: (at, label) => `请输入第${at}个客户的${label}`,
  },
  stakeholder,
  simpleCustomer: {
    keys: withoutAddress,
    empty: (_, label) => `请填写客户的${label}`,
    wrong: (_, label) => `请输入正确的${label}`,
  },
  simpleStakeholder: { ...stakeholder, keys: withoutAddress },
  resubmittedCustomer: { keys: withoutAddress, empty: (_, label) => `请填写${label}` },
  resubmittedStakeholder: { keys: allFields, empty: (_, label) => `请填写${label}` },
} satisfies Record<string, PersonRules>

/**
 * Goes through one person after the other and stops at the first gap. An empty list passes, with
 * undefined as the result.
 */
export function checkPeople(people: PersonFields[], { keys, empty, wrong }: PersonRules) {
  for (const [at, person] of people.entries())
    for (const key of keys) {
      const { fieldName = '', fieldValue, cardNo = '' } = person[key]
      // The value of the card field is the kind of document, which is filled in from the start.
      // The number sits in cardNo and needs a test of its own.
      if (isBlank(fieldValue) || (key === 'card' && !cardNo)) return empty(at + 1, fieldName)
      // Only resident ids have a fixed form. For a passport it is enough that a number is there.
      if (wrong && key === 'card' && fieldValue === residentIdType && !residentId.test(cardNo))
        return wrong(at + 1, fieldName)
    }
}

export function checkHiddenNumbers(customers: CustomerFields[]) {
  // A masked number such as 135****0685 still counts as filled in, so checkPeople would let it
  // pass.
  if (customers.some(({ phones }) => String(phones.fieldValue).includes('*')))
    return '当前客户存在隐号联名，请先补全隐号再进行交易'
}

/** The houses of the forms that don't edit a payment plan. */
export function checkSimpleHouses(entries: DealHouseEntry[], rules: PersonRules) {
  // The houses are checked in order, each one completely before the next.
  for (const entry of entries) {
    if (isBlank(entry.roomTradePrice.fieldValue)) return '请填写交易总价'
    if (!entry.paymentMethod.fieldValue) return '请选择付款方式'
    const message = checkPeople(entry.stakeholders, rules)
    if (message) return message
  }
}

/**
 * The total and the payment method come before the plan, so that a house lacking them gets the
 * more exact message. Each of these messages names the house, as several may be on the form.
 */
export function checkPricedHouses(entries: DealHouseEntry[], transactionType: string) {
  for (const entry of entries) {
    const name = entry.house.fieldValue
    if (isBlank(entry.roomTradePrice.fieldValue)) return `请填写${name}的${dealWord(transactionType)}总价`
    if (!entry.paymentMethod.fieldValue) return `请选择${name}的付款方式`
    // No plan to submit means that its sums don't match the total, and the deal is held back.
    if (!submittedPlan(entry)) return `当前${name}的回款计划总金额与交易总价不一致`
    const message = checkPeople(entry.stakeholders, stakeholder)
    if (message) return message
  }
}

/**
 * The form holds the name of the document and the record its code: '中国护照' is sent as 2. A name
 * outside the list gives undefined.
 */
export const sentCustomer = ({ oppId, name, phones, card }: CustomerFields) => ({
  oppId,
  name: name.fieldValue,
  phones: phones.fieldValue,
  cardNo: card.cardNo,
  cardType: certificateTypeMap.codeOf(card.fieldValue),
})

export const sentCustomerWithAddress = (customer: CustomerFields) => ({
  ...sentCustomer(customer),
  address: customer.address.fieldValue,
})

export const originatorOf = ({ name, phones, card, address }: PersonFields): Originator => ({
  originatorName: name.fieldValue,
  // The phone field keeps the area code in front of its value.
  originatorPhone: phones.fieldValue,
  originatorCardNo: card.cardNo,
  originatorCardType: certificateTypeMap.codeOf(card.fieldValue),
  originatorAddress: address.fieldValue,
})

/**
 * The part that deals have in common. A resubmitted house adds its deposit, payment method,
 * discounts and plan to it.
 */
export const sentHouse = (entry: DealHouseEntry): DealApplicationHouse => ({
  houseId: entry.house.houseId,
  buildTradePrice: entry.buildTradePrice.fieldValue,
  useTradePrice: entry.useTradePrice.fieldValue,
  roomTradePrice: entry.roomTradePrice.fieldValue,
  originators: entry.stakeholders.map(originatorOf),
})
