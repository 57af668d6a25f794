/*
 * Holds the state of a new subscription or signing while the user goes from the customers to the
 * houses. `newInit` resets it and loads prices and joint customers, and `nextStep` checks the
 * customers and builds one entry per house on the first visit. Later visits keep the entries and
 * only carry corrected customers over to the stakeholders. For that, the customers are remembered
 * at each load and compared when the user moves on.
 */
import { computed, ref, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { listOf } from '@/qv-base/http/dataOf'
import type { DealStart } from '@/qvapp-vrz/houses/dealEvents'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { PricedHouse, Subscription } from '@/qvapp-vrz/util/api/dealRecords'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { type PaymentOption, setUpPricing, takeOverPlan } from '../dealPricing'
import { useDealPricing } from '../useDealPricing'
import { checkPeople, originatorOf, personRules } from './dealChecks'
import {
  applyTypeOf,
  buildStakeholdersFromOriginators,
  type CustomerFields,
  customerGroupsOf,
  type DealHouseEntry,
  dealWord,
  houseEntry,
} from './dealFields'
import { useFollowingStakeholders } from './useFollowingStakeholders'

async function loadDeal({ type, houses, customers, tradeId }: DealStart) {
  // This comes first because the price query needs the subscription's house, discount and payment
  // method. Without a `tradeId` nothing is fetched, and an empty result becomes `undefined`.
  const subscription = (tradeId && (await customerCenterApi.getSub({ subId: tradeId })).data) || undefined
  const priced = await customerCenterApi.getQueryDiscountPay({
    houseIds: subscription ? [subscription.houseNo] : houses.map(house => house.houseId),
    estateId: getCurrentIdsSync().estateId,
    type: applyTypeOf(type),
    discountId: subscription?.discountId,
    payHeaderId: subscription?.planInfoVo?.payHeaderId,
  })
  const groups = await customerCenterApi.queryDealCusJoint({
    oppIds: customers.map(one => one.oppId),
    orderType: applyTypeOf(type),
  })
  return { subscription, houses: listOf(priced.data), jointCustomers: customerGroupsOf(groups.data) }
}

const buyingStakeholders = (buyers: CustomerFields[]) =>
  buildStakeholdersFromOriginators(buyers.map(originatorOf))

export function initHouseInfo(
  house: PricedHouse,
  type: string,
  customers: CustomerFields[],
  subscription?: Subscription,
) {
  const entry = houseEntry({ ...house, houseName: house.roomFullName }, type)
  const word = dealWord(type)
  entry.roomTradePrice.fieldName = `${word}总价`
  entry.buildTradePrice.fieldName = `${word}建筑单价`
  entry.useTradePrice.fieldName = `${word}套内单价`
  // An empty list of originators counts like a missing one: the buyers become the stakeholders.
  entry.stakeholders = subscription?.originators?.length
    ? buildStakeholdersFromOriginators(subscription.originators)
    : buyingStakeholders(customers)
  setUpPricing(entry, house, subscription)
  return entry
}

/** The two steps of a subscription or signing: the customers, then one entry per house. */
export function useNewTransaction() {
  const pricing = useDealPricing()
  const deal = useLoad(loadDeal)
  const transactionType = ref('')
  const setStep = ref<1 | 2>(1)
  const entries = ref<DealHouseEntry[]>([])
  const customers = computed(() => (deal.data?.jointCustomers ?? []).flatMap(group => group.customers))
  const { rememberBuyers, followBuyers } = useFollowingStakeholders(customers, entries)
  // With a sync flush the customers are remembered as they were loaded, before an edit can slip
  // in.
  watch(() => deal.data, rememberBuyers, { flush: 'sync' })

  function newInit(start: DealStart) {
    transactionType.value = start.type
    setStep.value = 1
    // `nextStep` builds entries only when there are none, so leftovers would show the previous
    // deal's houses.
    entries.value = []
    return deal.load(start)
  }

  function buildEntries() {
    const { houses = [], subscription } = deal.data ?? {}
    entries.value = houses.map(house =>
      initHouseInfo(house, transactionType.value, customers.value, subscription),
    )
    // Stakeholders built from the buyers match them as they are now. Those of a subscription match
    // the buyers as loaded, so that snapshot must stay: if an address was corrected from A to B in
    // step one, an originator with A still equals the remembered A and receives B. Remembering B
    // here would make A look edited by hand.
    if (!subscription?.originators?.length) rememberBuyers()
    const [first] = entries.value
    if (!first) return showToast('未获取到房源交易信息')
    if (!subscription?.planInfoVo) return
    // Both sides are compared as strings, since ids may come as numbers or text. With the options
    // 3 and 5 and a subscribed 5 the position is 1; a method that is no longer offered gives -1.
    const ids = (first.paymentMethod.fieldValues as PaymentOption[]).map(option => String(option.fieldId))
    const position = ids.lastIndexOf(String(subscription.planInfoVo.payHeaderId))
    if (position < 0) showToast('认购时的付款方式已停用，请重新选择')
    else {
      // Choosing the method computes a plan from the total, so the subscription's own plan has to
      // be taken over afterwards.
      pricing.confirmPaymentMethod(first, position)
      takeOverPlan(first, subscription.planInfoVo)
    }
  }

  function nextStep() {
    const message = checkPeople(customers.value, personRules.customer)
    if (message) return showToast(message)
    setStep.value = 2
    if (!entries.value.length) buildEntries()
    // Corrections from step one arrive here, also after going back, and stakeholders whose buyer
    // was removed drop out.
    followBuyers()
    // If that leaves a house without stakeholders, the current buyers take their place.
    for (const entry of entries.value)
      if (!entry.stakeholders.length) entry.stakeholders = buyingStakeholders(customers.value)
  }

  return { deal, pricing, transactionType, setStep, entries, customers, newInit, nextStep }
}
