import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { listOf } from '@/qv-base/http/dataOf'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { DiscountInfo, DiscountPrices, StackedDiscounts } from '@/qvapp-vrz/util/api/dealRecords'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import {
  computePlan,
  type DiscountOption,
  keepPrice,
  ownPrice,
  type PaymentOption,
  planRowFields,
  setUnitPrices,
  showPrice,
} from './dealPricing'
import type { DealHouseEntry } from './transaction/dealFields'

export type DealPricing = ReturnType<typeof useDealPricing>

const idsOf = (discounts: DiscountInfo[]) =>
  discounts.map(one => one.discountId ?? '').filter(id => id !== '')

/** What the user does to a house's discounts, total and payment plan. */
export function useDealPricing() {
  /** Each house's discounts as last priced; a failed query goes back to them. */
  const priced = new WeakMap<DealHouseEntry, DiscountInfo[]>()
  let outstanding = 0

  /** A new price never picks the payment method: that stays the consultant's choice. */
  function splitTotal(entry: DealHouseEntry, isAnew?: boolean) {
    if (!computePlan(entry, isAnew)) showToast('请先填写认购/签约总价')
  }

  function confirmPaymentMethod(entry: DealHouseEntry, position: number) {
    const option: PaymentOption | undefined = entry.paymentMethod.fieldValues?.[position]
    if (!option) return
    const isChosen = !!entry.paymentMethod.fieldValue && position === entry.activePaymentMethodIndex
    entry.activePaymentMethodIndex = position
    Object.assign(entry.paymentMethod, { fieldValue: option.fieldValue, fieldId: option.fieldId })
    splitTotal(entry, isChosen)
  }

  function confirmPrice(entry: DealHouseEntry, price: StackedDiscounts) {
    priced.delete(entry)
    showPrice(entry, price)
    // Without a discount the plan stays until there is a total again.
    if (entry.discountInfos.length || entry.pricedTotal) splitTotal(entry)
  }

  /** Lets the server price `wanted` together. A later change of the house's discounts voids the response. */
  async function queryDiscountOnDiscountAndSync(entry: DealHouseEntry, wanted: DiscountInfo[]) {
    if (!priced.has(entry)) priced.set(entry, entry.discountInfos)
    entry.discountInfos = wanted
    const asked = entry.discountInfos
    // The response replaces the plan, so nothing can be typed into it meanwhile.
    outstanding++
    const response = await masked('加载中', () =>
      customerCenterApi.getQueryDiscountOnDiscount({
        estateId: getCurrentIdsSync().estateId,
        houseIds: [entry.house.houseId],
        discountIds: idsOf(wanted),
      }),
    ).catch(error => reportError('stacked discounts', error))
    outstanding--
    if (entry.discountInfos !== asked) return
    // The server may name the discounts by their ids alone.
    const discountInfoList = listOf(response?.data?.discountInfoList).map(
      one =>
        (!one.discountName &&
          wanted.find(({ discountId }) => String(discountId) === String(one.discountId))) ||
        one,
    )
    if (discountInfoList.length) return confirmPrice(entry, { ...response!.data, discountInfoList })
    entry.discountInfos = priced.get(entry)!
    priced.delete(entry)
    showToast('折上折计算失败，请重试')
  }

  /** A typed or agreed price goes before `listed`, the house's price for a single discount or none. */
  async function changeDiscounts(entry: DealHouseEntry, wanted: DiscountInfo[], listed?: DiscountPrices) {
    const price = ownPrice(entry, wanted) ?? (listed && { ...listed, discountInfoList: wanted })
    return price ? confirmPrice(entry, price) : queryDiscountOnDiscountAndSync(entry, wanted)
  }

  async function confirmDiscountPicker(entry: DealHouseEntry, position = 0) {
    const option: DiscountOption | undefined = entry.detailInfoVo.fieldValues?.[position]
    if (!option) return
    const selected = idsOf(entry.discountInfos).map(String)
    if (selected.includes(String(option.fieldId))) return showToast('该折扣方案已添加')
    const added = {
      discountId: option.fieldId,
      discountName: option.fieldValue,
      discountDesc: option.discountDesc,
    }
    if (selected.length) return changeDiscounts(entry, [...entry.discountInfos, added])
    keepPrice(entry)
    return changeDiscounts(entry, [added], option)
  }

  async function removeDiscount(entry: DealHouseEntry, position: number) {
    if (!entry.discountInfos[position]) return
    const others = entry.discountInfos.filter((_, at) => at !== position)
    return changeDiscounts(entry, others, others.length ? undefined : {})
  }

  /** Leaving an unchanged total must not undo the sums typed into the plan. */
  function fieldValueChange(entry: DealHouseEntry) {
    const total = String(entry.roomTradePrice.fieldValue)
    if (total === entry.pricedTotal) return
    entry.pricedTotal = total
    if (setUnitPrices(entry)) splitTotal(entry)
  }

  return {
    /** Why no application may be sent now. */
    problem: () => (outstanding ? '价格计算中，请稍候' : undefined),
    confirmDiscountPicker,
    removeDiscount,
    fieldValueChange,
    confirmPaymentMethod,
    addPaymentMethod: (entry: DealHouseEntry) =>
      entry.planInfoVo.crmCusPlanDetailVo.push(planRowFields({ payType: '' }, 0, true)),
    removePaymentMethod: (entry: DealHouseEntry, position: number) =>
      entry.planInfoVo.crmCusPlanDetailVo.splice(position, 1),
  }
}
