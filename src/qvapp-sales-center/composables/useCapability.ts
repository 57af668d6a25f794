/*
 * Loads the communication and the deal capability of a staff member into two separate states and
 * derives from both whether the deal tab is offered. Each load goes through runLoad, which numbers
 * it so that an overtaken answer can be told from the current one. The two loads may finish in
 * either order: a disabled deal state withdraws the offer or keeps the communication answer from
 * making it. Both do nothing while there is no user id.
 */
import { ref, shallowRef, type Ref } from 'vue'
import { getStaffCapability, getStaffDealCapability, type PeriodFields } from '@/api/staff-center-api'

import {
  applyCapabilityAnswer,
  applyDealCapabilityAnswer,
  type CapabilityProjection,
} from '../utils/capability'
import {
  isScorableItem,
  type CapabilityCategory,
  type CapabilityCategoryType,
} from '../utils/capabilityItems'
import { beginLoad, failLoad, idleLoad, type LoadState } from '../utils/loadState'

/** Runs one load of a state; a late response or failure changes nothing. */
export async function runLoad<T>(
  state: Ref<LoadState<T>>,
  period: string,
  request: () => Promise<{ data?: unknown }>,
  apply: (state: LoadState<T>, requestId: number, answer: unknown) => LoadState<T>,
  fallback: string,
) {
  state.value = beginLoad(state.value, period)
  const { requestId } = state.value
  try {
    const { data } = await request()
    // If a second load began while this one waited, the state holds a newer id and this answer is
    // dropped. An error thrown by apply ends in the catch below, like a failed request.
    if (requestId === state.value.requestId) state.value = apply(state.value, requestId, data)
  } catch (failure) {
    // The id goes along because, unlike the success path, this one does not compare it here.
    state.value = failLoad(state.value, requestId, failure, fallback)
  }
}

/** One staff member's communication and deal capability. */
export function useCapability(userId: () => string, fields: () => PeriodFields) {
  const communication = shallowRef(idleLoad<CapabilityProjection>())
  const deal = shallowRef(idleLoad<CapabilityCategory>())
  const category = ref<CapabilityCategoryType>('COMMUNICATION')
  const isDealOffered = ref(false)
  /** A clinic's source may send a category without scores beside the one that has them. */
  function categoryOf(type: string) {
    const categories = communication.value.data?.categories.filter(one => one.type === type)
    // Without a scorable entry the first one of the type is returned, so a category with no scores
    // can still be found.
    return categories?.find(one => one.items.some(isScorableItem)) ?? categories?.[0]
  }

  function offerDeal(isOffered: boolean) {
    isDealOffered.value = isOffered
    // Leaves the deal category when its offer is withdrawn, so that it does not stay selected.
    if (!isOffered) category.value = 'COMMUNICATION'
  }
  async function loadCommunication() {
    if (!userId()) return
    // runLoad does not return its id, so it is worked out beforehand. The check after the load
    // holds only if beginLoad raises the id by exactly one.
    const requestId = communication.value.requestId + 1
    await runLoad(
      communication,
      fields().period,
      () => getStaffCapability(userId(), fields()),
      applyCapabilityAnswer,
      '能力数据加载失败',
    )
    // Read after the wait, so a deal answer that arrived in the meantime counts.
    const isDisabled = deal.value.status === 'DISABLED'
    if (requestId === communication.value.requestId && categoryOf('DEAL') && !isDisabled) offerDeal(true)
  }
  async function loadDeal() {
    if (!userId()) return
    const requestId = deal.value.requestId + 1
    await runLoad(
      deal,
      fields().period,
      () => getStaffDealCapability(userId(), fields()),
      applyDealCapabilityAnswer,
      '成交能力加载失败',
    )
    // While no deal data is held, the offer stays as the communication load left it.
    if (requestId === deal.value.requestId && deal.value.data) offerDeal(deal.value.status !== 'DISABLED')
  }
  return { communication, deal, category, isDealOffered, categoryOf, offerDeal, loadCommunication, loadDeal }
}

export const categoryTabs = [
  { value: 'COMMUNICATION', label: '沟通能力' },
  { value: 'DEAL', label: '成交能力' },
]
