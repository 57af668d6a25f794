import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { listOf } from '@/qv-base/http/dataOf'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { DiscountInfo } from '@/qvapp-vrz/util/api/dealRecords'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import {
  computePlan,
  discountInfoOf,
  type DiscountOption,
  discountOption,
  isCustomPlan,
  keepPrice,
  type PaymentOption,
  planRowFields,
  restorePrice,
  setUnitPrices,
  showDiscount,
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

  function splitTotal(entry: DealHouseEntry) {
    if (!computePlan(entry)) showToast('请先填写认购/签约总价')
  }

  /**
   * A new price never picks the payment method: that stays the consultant's choice. Nor does it touch a typed
   * plan, which the submission compares with the total.
   */
  function recomputePlan(entry: DealHouseEntry) {
    if (!isCustomPlan(entry)) splitTotal(entry)
  }

  function confirmPaymentMethod(entry: DealHouseEntry, position: number) {
    const option: PaymentOption | undefined = entry.paymentMethod.fieldValues?.[position]
    if (!option) return
    entry.activePaymentMethodIndex = position
    Object.assign(entry.paymentMethod, { fieldValue: option.fieldValue, fieldId: option.fieldId })
    splitTotal(entry)
  }

  function confirmPickerByOption(entry: DealHouseEntry, option: DiscountOption) {
    priced.delete(entry)
    showDiscount(entry, option)
    recomputePlan(entry)
  }

  function confirmOwnPrice(entry: DealHouseEntry, discounts: DiscountInfo[]): boolean {
    if (!restorePrice(entry, discounts)) return false
    priced.delete(entry)
    if (entry.pricedTotal) recomputePlan(entry)
    return true
  }

  /** Lets the server price `wanted` together. A later change of the house's discounts voids the response. */
  async function queryDiscountOnDiscountAndSync(
    entry: DealHouseEntry,
    wanted: DiscountInfo[],
    preferredId: unknown,
  ) {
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
    const list = listOf(response?.data?.discountInfoList)
    if (!list.length) {
      entry.discountInfos = priced.get(entry)!
      priced.delete(entry)
      return showToast('折上折计算失败，请重试')
    }
    entry.discountInfos = list.map(discountInfoOf)
    const shown = list.find(one => String(one.discountId) === String(preferredId)) ?? list[0]
    confirmPickerByOption(entry, discountOption(shown, response!.data!))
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
    const wanted = [...entry.discountInfos, added]
    if (!selected.length) keepPrice(entry)
    if (confirmOwnPrice(entry, wanted)) return
    if (selected.length) return queryDiscountOnDiscountAndSync(entry, wanted, option.fieldId)
    entry.discountInfos = [added]
    confirmPickerByOption(entry, option)
  }

  async function removeDiscount(entry: DealHouseEntry, position: number) {
    if (!entry.discountInfos[position]) return
    const others = entry.discountInfos.filter((_, at) => at !== position)
    if (confirmOwnPrice(entry, others)) return
    if (others.length) return queryDiscountOnDiscountAndSync(entry, others, others[0].discountId)
    entry.discountInfos = []
    priced.delete(entry)
    showDiscount(entry)
  }

  /** Leaving an unchanged total must not undo the sums typed into the plan. */
  function fieldValueChange(entry: DealHouseEntry) {
    const total = String(entry.roomTradePrice.fieldValue)
    if (total === entry.pricedTotal) return
    entry.pricedTotal = total
    if (setUnitPrices(entry)) recomputePlan(entry)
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
