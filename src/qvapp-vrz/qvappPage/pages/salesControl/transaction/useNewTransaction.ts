import { computed, ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { listOf } from '@/qv-base/http/dataOf'
import type { DealStart } from '@/qvapp-vrz/houses/dealEvents'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { PricedHouse, Subscription } from '@/qvapp-vrz/util/api/dealRecords'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { deepClone } from '@/utils/deepClone'
import { type PaymentOption, setUpPricing, takeOverPlan } from '../dealPricing'
import { useDealPricing } from '../useDealPricing'
import { checkPeople, originatorOf, personRules } from './dealChecks'
import {
  applyTypeOf,
  buildStakeholdersFromOriginators,
  buyerOf,
  type CustomerFields,
  type CustomerGroupFields,
  customerGroupsOf,
  type DealHouseEntry,
  dealWord,
  houseEntry,
  type StakeholderFields,
} from './dealFields'

async function loadDeal({ type, houses, customers, tradeId }: DealStart) {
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
  buildStakeholdersFromOriginators(buyers.map(originatorOf)).map((person, at) => ({
    ...person,
    buyerId: buyers[at].oppId,
  }))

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
  entry.stakeholders = subscription?.originators?.length
    ? buildStakeholdersFromOriginators(subscription.originators)
    : buyingStakeholders(customers)
  setUpPricing(entry, house, subscription)
  return entry
}

const buyersOf = (groups: CustomerGroupFields[] = []) => groups.flatMap(group => group.customers)

/**
 * Stakeholders who are buyers follow them: a corrected buyer is corrected here, and a removed one is left out. Those
 * entered by hand stay.
 */
function followBuyers(stakeholders: StakeholderFields[], before: CustomerFields[], buyers: CustomerFields[]) {
  const following = stakeholders.filter(person => {
    const isBuyer = ({ oppId }: CustomerFields) => oppId === person.buyerId
    const old = before.find(isBuyer)
    const buyer = buyers.find(isBuyer)
    if (!old || !buyer) return !old
    for (const key of ['name', 'card', 'address'] as const)
      for (const part of ['fieldValue', 'cardNo'] as const)
        if (person[key][part] === old[key][part]) person[key][part] = buyer[key][part]
    return true
  })
  return following.length ? following : buyingStakeholders(buyers)
}

/** The two steps of a subscription or signing: the customers, then one entry per house. */
export function useNewTransaction() {
  const pricing = useDealPricing()
  /** The buyers as the stakeholders know them. */
  let knownBuyers: CustomerFields[] = []
  const deal = useLoad(loadDeal, {
    onLoaded: ({ jointCustomers }) => (knownBuyers = deepClone(buyersOf(jointCustomers))),
  })
  const transactionType = ref('')
  const setStep = ref<1 | 2>(1)
  const entries = ref<DealHouseEntry[]>([])
  const customers = computed(() => buyersOf(deal.data?.jointCustomers))

  function newInit(start: DealStart) {
    transactionType.value = start.type
    setStep.value = 1
    entries.value = []
    return deal.load(start)
  }

  function buildEntries() {
    const { houses = [], subscription } = deal.data ?? {}
    entries.value = houses.map(house =>
      initHouseInfo(house, transactionType.value, customers.value, subscription),
    )
    for (const { stakeholders } of entries.value)
      for (const person of stakeholders) person.buyerId ??= buyerOf(person, knownBuyers, stakeholders)?.oppId
    const [first] = entries.value
    if (!first) return showToast('未获取到房源交易信息')
    if (!subscription?.planInfoVo) return
    const ids = (first.paymentMethod.fieldValues as PaymentOption[]).map(option => String(option.fieldId))
    const position = ids.lastIndexOf(String(subscription.planInfoVo.payHeaderId))
    if (position < 0) showToast('认购时的付款方式已停用，请重新选择')
    else {
      pricing.confirmPaymentMethod(first, position)
      takeOverPlan(first, subscription.planInfoVo)
    }
  }

  function nextStep() {
    const message = checkPeople(customers.value, personRules.customer)
    if (message) return showToast(message)
    setStep.value = 2
    if (!entries.value.length) buildEntries()
    for (const entry of entries.value)
      entry.stakeholders = followBuyers(entry.stakeholders, knownBuyers, customers.value)
    knownBuyers = deepClone(customers.value)
  }

  return { deal, pricing, transactionType, setStep, entries, customers, newInit, nextStep }
}
