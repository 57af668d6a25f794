/*
 * Holds the buyers picked for a deal and decides whether a tap may add or remove one. `start` must
 * run first, because the deal record tells which customers were there from the start.
 * `selectedCard` then handles each tap: it refuses, removes, or checks for orders and adds.
 * Original customers of a subscription that becomes a signing stay chosen and don't use up the
 * limit.
 */
import { computed, ref, shallowRef } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import type { TransactionParams } from '@/qvapp-vrz/houses/dealEvents'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { SaleBelongCustomer } from '@/qvapp-vrz/util/api/dealRecords'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

/** How many customers can be added. Those of the subscription that becomes a signing don't count. */
export const maxBuyers = 4

type Keyed = Pick<SaleBelongCustomer, 'oppId'>
/**
 * Ids are compared as text, so 7 and '7' are the same customer.
 */
const isSame = (one: Keyed) => (other: Keyed) => String(one.oppId) === String(other.oppId)

/** The buyers chosen for a deal. */
export function useCustomerChoice() {
  const options = shallowRef<TransactionParams>()
  const selectItems = ref<SaleBelongCustomer[]>([])

  const isChosen = (row: Keyed) => selectItems.value.some(isSame(row))
  const isOriginalCustomerInTurnSigning = (row: Keyed) =>
    options.value?.type === 'signing' && !!options.value.tradeId && !!options.value.cus?.some(isSame(row))
  // Five original customers and two new ones give 2. In any other deal all seven would count.
  const addedCount = computed(
    () => selectItems.value.filter(one => !isOriginalCustomerInTurnSigning(one)).length,
  )
  // The rule that original customers stay lies in `selectedCard`, not here.
  const removeCustomer = (row: Keyed) =>
    void (selectItems.value = selectItems.value.filter(one => !isSame(row)(one)))

  function start(record: TransactionParams) {
    options.value = record
    // A copy, so that ticking customers doesn't change the list in the record.
    selectItems.value = [...(record.cus ?? [])]
  }

  async function hasSubscription(row: Keyed) {
    const query = { type: 50, oppIds: [row.oppId], estateId: getCurrentIdsSync().estateId }
    return listOf((await customerCenterApi.getCusOrderList(query)).data).some(isSame(row))
  }

  async function selectedCard(row: SaleBelongCustomer) {
    if (row.jointHiddenPhoneFlag) return showToast('当前客户存在隐号联名，请先补全隐号再进行交易')
    if (isChosen(row))
      return isOriginalCustomerInTurnSigning(row)
        ? showToast('转签约场景下，原有客户不能取消勾选')
        : removeCustomer(row)
    // With no room left the order check is skipped, and the tap goes on to the limit message.
    if (options.value?.type === 'signing' && addedCount.value < maxBuyers) {
      try {
        if (await hasSubscription(row)) return showToast('当前客户已经存在认购订单，无法发起签约')
      } catch (error) {
        // A failed check adds nobody.
        return reportError('order check', error)
      }
    }
    // Other taps may have come in during the check.
    if (isChosen(row)) return
    // Tested again after the wait: with three added, two taps can both pass the first test, and
    // the second to finish is stopped here.
    if (addedCount.value >= maxBuyers) showToast('最多能添加4个')
    else selectItems.value.push(row)
  }

  return {
    options,
    selectItems,
    isChosen,
    isOriginalCustomerInTurnSigning,
    addedCount,
    start,
    selectedCard,
    removeCustomer,
  }
}
