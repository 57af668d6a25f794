/** The field templates of the deal pages. Every record is a deep copy of its template. */
import { listOf } from '@/qv-base/http/dataOf'
import { type CustomField, residentIdType } from '@/qvapp-vrz/components/customFromItem/fields'
import type { DealHouse } from '@/qvapp-vrz/houses/houseRecords'
import type {
  DealCustomerGroup,
  DiscountInfo,
  Originator,
  PaymentPlan,
  SaleBelongCustomer,
  StackedDiscounts,
} from '@/qvapp-vrz/util/api/dealRecords'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { deepClone } from '@/utils/deepClone'

/**
 * A name's code is its position plus `first`. With certificates starting at 1, code 2 or '2' gives
 * the second name, and that name gives 2 again.
 */
function twoWayMap(names: string[], first: number) {
  return {
    // Number(null) would be 0, which is a real code where the codes start at 0. NaN makes a
    // missing code end in undefined instead.
    nameOf: (code: unknown): string | undefined => names[Number(code ?? NaN) - first],
    // An unknown name gives undefined. Without the test, indexOf would turn it into first - 1.
    codeOf: (name: string) => (names.includes(name) ? names.indexOf(name) + first : undefined),
  }
}

/**
 * The order carries the codes, so a new name may only go at the end. Inserting one would shift the
 * meaning of stored codes after it. The same holds for the payment methods below.
 */
const certificateNames = [
  residentIdType,
  '中国护照',
  '军人证',
  '香港身份证',
  '澳门身份证',
  '台湾身份证',
  '其他',
]
const paymentMethodNames = ['未知', '按揭贷款', '公积金', '按揭贷款+公积金', '分期付款', '全款']

export const certificateTypeMap = twoWayMap(certificateNames, 1)
export const paymentMethodMap = twoWayMap(paymentMethodNames, 0)

/**
 * fieldKey equals the code that certificateTypeMap gives for the same name, as both count from 1.
 */
const certificateTypeOptions = certificateNames.map((fieldValue, at) => ({
  id: String(15060 + at),
  fieldId: '240651064578146304',
  estateId: '0',
  defaultFlag: 0,
  fieldKey: at + 1,
  fieldValue,
  fieldValueRank: String(at + 1),
}))

/**
 * The base of the three field makers: locked, not required and empty. Each maker spreads `more`
 * last, so a caller's settings win over the defaults.
 */
const shown = (fieldName: string, more?: CustomField): CustomField => ({
  fieldName,
  required: false,
  enableEdit: false,
  fieldValue: '',
  ...more,
})
const optional = (fieldName: string, more?: CustomField) => shown(fieldName, { enableEdit: true, ...more })
/**
 * Required also means editable unless the caller says otherwise, as the customer's phone does with
 * enableEdit: false.
 */
const required = (fieldName: string, more?: CustomField) => optional(fieldName, { required: true, ...more })
/**
 * One field with two values: fieldValue is the kind of document, cardNo its number.
 */
const card = (key?: string) =>
  required('证件号码', {
    key,
    fieldType: 1,
    fieldValue: residentIdType,
    cardNo: '',
    fieldValues: certificateTypeOptions,
  })

const customerTemplate = {
  name: required('姓名'),
  phones: required('手机号', { enableEdit: false }),
  card: card(),
  address: required('通讯地址', { key: 'address' }),
}

/**
 * Taken from the customer template, so a field added there must be added to the stakeholder
 * template too before the code compiles.
 */
export type PersonFields = typeof customerTemplate
export type CustomerFields = PersonFields & { oppId?: Id; oppType?: number }

/**
 * Unlike the customer's, the phone can be edited here, because a stakeholder may be entered by
 * hand.
 */
const stakeholdersTemplate: PersonFields = {
  name: required('姓名', { key: 'originatorName' }),
  phones: required('手机号', {
    key: 'originatorPhone',
    selectCodeArr: [{ areaCode: '86', isDelete: false, phone: '' }],
  }),
  card: card('originatorCard'),
  address: required('通讯地址', { key: 'originatorAddress' }),
}

/**
 * In a new row only the actual sum can be edited. The other fields stay locked until a copy of the
 * row is changed.
 */
export const paymentPlanItemTemplate = {
  payName: shown('款项名称'),
  payType: shown('款项类型', {
    fieldValues: [
      { fieldValue: '非贷款类房贷', fieldId: '1' },
      { fieldValue: '贷款类房贷', fieldId: '2' },
    ],
  }),
  payReally: optional('实际款项金额', { fieldValue: 0 }),
  payCloseTime: shown('付款截止时间'),
  amountType: shown('款项方式'),
  amount: shown('款项方式'),
  ratio: shown('款项方式'),
  payTime: shown('付款时间', { fieldValue: 0 }),
  day: shown('天数', { fieldValue: 0 }),
}
export type PlanRowFields = typeof paymentPlanItemTemplate
/**
 * The plan of a record, but with its rows as form fields instead of plain values.
 */
type HousePlan = Omit<PaymentPlan, 'crmCusPlanDetailVo'> & { crmCusPlanDetailVo: PlanRowFields[] }

/**
 * The total is required yet locked at first, so code outside this template has to fill or unlock
 * it. The lists and maps further down belong to one house and must never be shared, which is why
 * houseEntry copies the whole template.
 */
const houseDealTemplate = {
  house: shown('', { required: true, houseId: '' }),
  stadTotalPrice: optional('标准总价'),
  buildArea: optional('建筑面积'),
  useArea: optional('套内面积'),
  roomTradePrice: shown('交易总价', { required: true }),
  depositPrice: optional('定金'),
  detailInfoVo: optional('折扣', { fieldValues: [] }),
  buildTradePrice: shown('建筑单价'),
  useTradePrice: shown('套内单价'),
  paymentMethod: required('付款方式', {
    fieldValues: paymentMethodNames.map(fieldValue => ({ fieldValue })),
  }),
  stakeholders: [] as PersonFields[],
  discountInfos: [] as DiscountInfo[],
  planInfoVo: { crmCusPlanDetailVo: [] } as HousePlan,
  /** The plans that were on show, by option and total, with the sums that were typed or agreed. */
  shownPlans: {} as Record<string, HousePlan | undefined>,
  /** Typed and agreed prices, which no query returns, by their discounts. */
  ownPrices: {} as Record<string, StackedDiscounts | undefined>,
  /** The payment option last chosen on this house. */
  activePaymentMethodIndex: 0,
  /** The total that the unit prices and the plan were derived from. */
  pricedTotal: '',
}
export type DealHouseEntry = typeof houseDealTemplate

export const preSubscriptionTemplate = {
  house: optional('认筹房源', { fieldValues: [] }),
  preDepositAmount: required('认筹金额'),
  preExpireDate: required('认筹失效日期'),
  remark: optional('备注'),
}

/**
 * Everything but 'subscription' counts as a signing, a missing type included. applyTypeOf follows
 * the same rule, so word and code agree.
 */
export const dealWord = (transactionType?: string) => (transactionType === 'subscription' ? '认购' : '签约')
export const applyTypeOf = (transactionType?: string) => (transactionType === 'subscription' ? 50 : 60)

type Person = Omit<SaleBelongCustomer, 'oppId'>

function personFields(template: PersonFields, { name, phones, cardNo, cardType, address }: Person) {
  // Without the copy, typing into one person's fields would change the template and so everybody
  // created later.
  const fields = deepClone(template)
  fields.name.fieldValue = name ?? ''
  // The field has room for one number, so further ones are dropped here.
  fields.phones.fieldValue = phones?.[0] ?? ''
  // A missing or unknown code shows as a resident id, and the number is then checked as one.
  fields.card.fieldValue = certificateTypeMap.nameOf(cardType) ?? residentIdType
  fields.card.cardNo = cardNo ?? ''
  fields.address.fieldValue = address ?? ''
  return fields
}

export const customerFields = (customer: SaleBelongCustomer): CustomerFields => ({
  ...personFields(customerTemplate, customer),
  oppId: customer.oppId,
})

/**
 * Called without a person, it gives a blank stakeholder to be filled in by hand.
 */
export const stakeholderFields = (person: Person = {}) => personFields(stakeholdersTemplate, person)

/**
 * Stored numbers lose a leading "86_", so 86_13812346620 becomes 13812346620. Another prefix stays
 * as it is. A missing list gives no stakeholders.
 */
export const buildStakeholdersFromOriginators = (originators?: Originator[] | null) =>
  listOf(originators).map(one =>
    stakeholderFields({
      name: one.originatorName,
      // The phone field shows the area code beside the number.
      phones: [one.originatorPhone?.replace(/^86_/, '') ?? ''],
      cardNo: one.originatorCardNo,
      cardType: one.originatorCardType,
      address: one.originatorAddress,
    }),
  )

export interface CustomerGroupFields {
  groupId: Id
  customers: CustomerFields[]
}

/**
 * A joint customer's phone is one text with commas between the numbers. It is split here, and
 * personFields takes the first part: 'a,b' shows a.
 */
export const customerGroupsOf = (groups?: DealCustomerGroup[] | null): CustomerGroupFields[] =>
  listOf(groups).map(({ groupId, jointCusList }) => ({
    groupId,
    customers: listOf(jointCusList).map(one => ({
      ...customerFields({ ...one, phones: one.phone?.split(',') }),
      oppType: one.oppType,
    })),
  }))

/**
 * The areas are stored twice: on the house field beside the id, and as values of their own fields.
 * Missing ones become empty text in the latter only.
 */
export function houseEntry({ houseId, houseName, buildArea, useArea }: DealHouse, transactionType?: string) {
  const entry = deepClone(houseDealTemplate)
  Object.assign(entry.house, {
    fieldName: `${dealWord(transactionType)}房源`,
    fieldValue: houseName ?? '',
    houseId,
    buildArea,
    useArea,
  })
  entry.buildArea.fieldValue = buildArea ?? ''
  entry.useArea.fieldValue = useArea ?? ''
  return entry
}
