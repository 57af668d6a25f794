/** Prices and payment plans of one house of a deal, in exact decimals. The entries are edited in place. */
import Big from 'big.js'
import { listOf } from '@/qv-base/http/dataOf'
import type {
  DiscountInfo,
  DiscountPrices,
  PaymentPlan,
  PlanRow,
  PricedHouse,
  StackedDiscounts,
  Subscription,
} from '@/qvapp-vrz/util/api/dealRecords'
import { decimalOf } from '@/utils/money'
import { deepClone } from '@/utils/deepClone'
import { type DealHouseEntry, paymentPlanItemTemplate, type PlanRowFields } from './transaction/dealFields'

export type DiscountOption = DiscountInfo & DiscountPrices & { fieldId: string | number; fieldValue: string }
export type PaymentOption = PaymentPlan & { fieldId?: string | number; fieldValue: string }

const sumText = (sum: Big) => (sum.eq(sum.round()) ? sum.toFixed() : sum.toFixed(2))
const isRatio = (row: PlanRow) => Number(row.amountType) === 1

export const isCustomPlan = (entry: DealHouseEntry) => entry.paymentMethod.fieldId === 0

export const discountInfoOf = ({ discountId, discountName, discountDesc }: DiscountInfo) => ({
  discountId: discountId ?? '',
  discountName: discountName ?? '',
  discountDesc: discountDesc ?? '',
})

/** The discounts that a stored deal names; a single one may stand in the record itself. */
export const storedDiscounts = (deal: DiscountInfo & { discountInfos?: DiscountInfo[] | null }) =>
  (deal.discountInfos?.length ? listOf(deal.discountInfos) : deal.discountName ? [deal] : []).map(
    discountInfoOf,
  )

/** Shows discounts and the prices they give together. Without a discount the prices can be typed. */
export function showPrice(
  entry: DealHouseEntry,
  price: StackedDiscounts,
  enableEdit = !price.discountInfoList?.length,
) {
  const { subscriptionTotalPrice, subscriptionUnitPrice, subscriptionInsideUnitPrice } = price
  entry.discountInfos = listOf(price.discountInfoList).map(discountInfoOf)
  Object.assign(entry.roomTradePrice, { fieldValue: subscriptionTotalPrice ?? '', enableEdit })
  Object.assign(entry.buildTradePrice, { fieldValue: subscriptionUnitPrice ?? '', enableEdit })
  Object.assign(entry.useTradePrice, { fieldValue: subscriptionInsideUnitPrice ?? '', enableEdit })
  entry.pricedTotal = String(entry.roomTradePrice.fieldValue)
}

const discountsKey = (discounts: DiscountInfo[]) =>
  JSON.stringify(discounts.map(one => String(one.discountId || one.discountName)).sort())

/** The price that was typed or agreed for these discounts. */
export const ownPrice = (entry: DealHouseEntry, discounts: DiscountInfo[]) =>
  entry.ownPrices[discountsKey(discounts)]

export function keepPrice(entry: DealHouseEntry) {
  entry.ownPrices[discountsKey(entry.discountInfos)] = {
    discountInfoList: entry.discountInfos,
    subscriptionTotalPrice: entry.roomTradePrice.fieldValue,
    subscriptionUnitPrice: entry.buildTradePrice.fieldValue,
    subscriptionInsideUnitPrice: entry.useTradePrice.fieldValue,
  }
}

/** `subscription`: the one that is being turned into a signing. */
export function setUpPricing(entry: DealHouseEntry, house: PricedHouse, subscription?: Subscription) {
  const discounts = listOf(house.detailInfoVo)
  entry.detailInfoVo.fieldValues = discounts.map((one): DiscountOption => ({
    ...one,
    fieldId: one.discountId ?? '',
    fieldValue: one.discountName ?? '',
  }))
  showPrice(entry, { ...discounts[0], discountInfoList: discounts.slice(0, 1) })
  if (subscription) {
    const agreed = {
      discountInfoList: storedDiscounts(subscription),
      subscriptionTotalPrice: subscription.roomTradePrice,
      subscriptionUnitPrice: subscription.buildUnitPrice,
      subscriptionInsideUnitPrice: subscription.useUnitPrice,
    }
    showPrice(entry, agreed, !!entry.roomTradePrice.enableEdit)
    keepPrice(entry)
  }
  const custom = {
    payHeaderId: 0,
    payHeaderName: '其他',
    crmCusPlanDetailVo: subscription?.planInfoVo?.crmCusPlanDetailVo ?? [],
  }
  entry.paymentMethod.fieldValues = [...listOf(house.planInfoVo), custom].map((plan): PaymentOption => ({
    ...plan,
    fieldValue: plan.payHeaderName ?? '',
    fieldId: plan.payHeaderId,
  }))
}

/** Derives both unit prices from a typed total, unless an area is missing; false without a total. */
export function setUnitPrices(entry: DealHouseEntry): boolean {
  const [total, buildArea, useArea] = [
    entry.roomTradePrice.fieldValue,
    entry.house.buildArea,
    entry.house.useArea,
  ].map(decimalOf)
  if (total && buildArea?.gt(0) && useArea?.gt(0)) {
    entry.buildTradePrice.fieldValue = total.div(buildArea).toFixed(2)
    entry.useTradePrice.fieldValue = total.div(useArea).toFixed(2)
  }
  return !!total
}

/** A typed row may have no type yet: it is stored as ''. */
export function planRowFields(row: PlanRow, payReally: unknown, isEditable = false): PlanRowFields {
  const fields = deepClone(paymentPlanItemTemplate)
  const payType = row.payType === '' ? '' : Number(row.payType) === 1 ? '非贷款类房贷' : '贷款类房贷'
  const values: Record<string, unknown> = { ...row, payType, payReally }
  for (const [key, field] of Object.entries(fields)) {
    field.fieldValue = values[key] ?? field.fieldValue
    field.enableEdit ||= isEditable
  }
  return fields
}

/** The sum of each row. The fixed ones reduce the first share. */
function sumsOf(rows: PlanRow[], total?: Big) {
  const fixedSum = rows
    .filter(row => !isRatio(row))
    .reduce((sum, row) => sum.plus(decimalOf(row.amount) ?? 0), new Big(0))
  let [percent, due] = [new Big(0), new Big(0)]
  return rows.map(row => {
    if (!isRatio(row)) return row.amount
    // What is due by this row, less what was due before it: so the rounded sums add up to the total.
    percent = percent.plus(decimalOf(row.ratio) ?? 0)
    const share = total!.times(percent).div(100).round(2).minus(fixedSum)
    const before = due
    due = share.lt(0) ? new Big(0) : share
    return sumText(due.minus(before))
  })
}

/**
 * Splits the total by the house's current option, or brings back what was typed or agreed there. `isAnew` undoes what
 * was typed into its sums. Returns false when the plan needs a total and there is none.
 */
export function computePlan(entry: DealHouseEntry, isAnew = false): boolean {
  const option: PaymentOption | undefined = entry.paymentMethod.fieldValues?.[entry.activePaymentMethodIndex]
  if (!option) return true
  const isCustom = option.payHeaderId === 0
  const total = decimalOf(entry.roomTradePrice.fieldValue)
  const rows = listOf(option.crmCusPlanDetailVo)
  // A typed plan outlasts a new price, and is compared with it at the submission.
  const key = `${entry.activePaymentMethodIndex} ${isCustom ? '' : total}`
  const shown = entry.shownPlans[key]
  if (shown) {
    entry.planInfoVo = shown
    // Without shares, all that stands there was typed. Sums may also have been typed for the new price beforehand.
    const isKept = !total || !rows.some(isRatio) || (!isAnew && submittedPlan(entry))
    if (isCustom && isKept) return true
    const sums = isCustom ? sumsOf(rows, total) : []
    for (const { payReally } of shown.crmCusPlanDetailVo) {
      const { given, fieldValue } = payReally
      // Rows that were added by hand have no given sum.
      if (given && (isAnew || fieldValue === given.sum))
        payReally.fieldValue = given.sum = sums[given.at] ?? given.sum
    }
    return true
  }
  if (!total && rows.some(isRatio)) {
    Object.assign(entry.paymentMethod, { fieldValue: '', fieldId: '' })
    entry.planInfoVo = { crmCusPlanDetailVo: [] }
    return false
  }
  const crmCusPlanDetailVo = sumsOf(rows, total).map((sum, at) => {
    const fields = planRowFields(rows[at], sum, isCustom)
    // The sum as it was computed or agreed, to tell a typed one.
    fields.payReally.given = { at, sum: fields.payReally.fieldValue }
    return fields
  })
  entry.planInfoVo = entry.shownPlans[key] = { ...option, crmCusPlanDetailVo }
  return true
}

/** What a row's sum depends on. Names and deadlines may differ between a subscription and its signing. */
const sumTerms = (row: PlanRow) => [isRatio(row) && Number(row.ratio), Number(row.payType) === 1].join()

/** A signing keeps the sums that its subscription agreed on, if the plan has the same rows and they make up the price. */
export function takeOverPlan(entry: DealHouseEntry, { crmCusPlanDetailVo }: PaymentPlan) {
  const agreed = listOf(crmCusPlanDetailVo)
  const option: PaymentOption = entry.paymentMethod.fieldValues![entry.activePaymentMethodIndex]
  if (agreed.map(sumTerms).join(';') !== listOf(option.crmCusPlanDetailVo).map(sumTerms).join(';')) return
  const planInfoVo = deepClone(entry.planInfoVo)
  planInfoVo.crmCusPlanDetailVo.forEach(
    ({ payReally }, at) => (payReally.fieldValue = payReally.given.sum = agreed[at].amount),
  )
  if (submittedPlan({ ...entry, planInfoVo })) Object.assign(entry.planInfoVo, planInfoVo)
}

/** The plan as it is sent; undefined when its rows miss the total by more than a cent. */
export function submittedPlan({ planInfoVo, roomTradePrice }: DealHouseEntry): PaymentPlan | undefined {
  const rows = planInfoVo.crmCusPlanDetailVo
  const sum = rows.reduce(
    (sum, row) => sum.plus(decimalOf(row.payReally.fieldValue) ?? 0).round(2),
    new Big(0),
  )
  if (
    rows.length &&
    sum
      .minus(decimalOf(roomTradePrice.fieldValue) ?? 0)
      .abs()
      .gt('0.01')
  )
    return
  const crmCusPlanDetailVo = rows.map(row => ({
    ...Object.fromEntries(Object.entries(row).map(([key, field]) => [key, field.fieldValue || ''])),
    amount: row.payReally.fieldValue,
    payType: row.payType.fieldValues?.find(one => one.fieldValue === row.payType.fieldValue)?.fieldId ?? '',
  }))
  return { ...planInfoVo, crmCusPlanDetailVo }
}
