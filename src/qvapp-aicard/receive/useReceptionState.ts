import { reactive } from 'vue'
import {
  checkStartReception,
  getSysConfig,
  getVirtualVisitStatus,
  type SysConfig,
  type VirtualVisitStatusType,
} from '@/api/virtualVisit'
import type { VisitWithCustomer } from '@/api/visitor-order'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText, isUnanswered } from '@/qv-base/http/failure'
import { isCurrentReception, type VirtualVisit } from '@/utils/virtualVisit'
import { getArrivedCustomer, getRunningReception, quiet } from './api'
import { autoOpening, type Opening } from './prompts'

/** The badge's state and the running reception. `open` hears what a refresh wants to open. */
export function useReceptionState(open: (opening: Opening | 'arrival') => void) {
  const state = reactive({
    /** The customer for whom the console was opened. */
    cusId: '',
    isLoadingCurrentReceive: true,
    deviceStatus: undefined as VirtualVisitStatusType | undefined,
    /** The last refresh did not get through; what is shown may be out of date. */
    isStale: false,
    current: undefined as (VirtualVisit & { id: string }) | undefined,
    systemConfig: {} as SysConfig,
    isAutoMsgConfirm: true,
    rangeInfo: undefined as VisitWithCustomer | undefined,
  })
  const { begin, invalidate } = useLatest()
  let hasConfig = false
  let rangeOfStatus = false

  async function loadConfig() {
    if (hasConfig) return
    try {
      state.systemConfig = (await getSysConfig({}, quiet)).data ?? {}
      hasConfig = true
    } catch (error) {
      reportError('reception settings', error)
    }
  }

  function showArrival(arrival?: VisitWithCustomer | null) {
    state.rangeInfo = arrival ?? undefined
    state.isAutoMsgConfirm = false
    open('arrival')
  }

  async function getVirtuallyVisitDetailRangeOf() {
    if (rangeOfStatus || !state.isAutoMsgConfirm || state.cusId) return
    try {
      const { data } = await getArrivedCustomer()
      rangeOfStatus = true
      if (data && state.isAutoMsgConfirm) showArrival(data)
    } catch (error) {
      reportError('arrival check', error)
    }
  }

  /** Returns nothing when the server refuses: that concerns this customer only, not what runs. */
  async function checkCustomer() {
    try {
      return (await checkStartReception({ customerId: state.cusId }, quiet)).data ?? {}
    } catch (error) {
      if (isUnanswered(error)) throw error
      if (state.isLoadingCurrentReceive) showToast(failureText(error))
      return undefined
    }
  }

  async function getRunningReceive(isLatest: () => boolean) {
    const arrival = getVirtuallyVisitDetailRangeOf()
    const { cusId } = state
    const customerCheck = cusId ? await checkCustomer() : undefined
    const { data } = await getRunningReception({
      customerId: !customerCheck || customerCheck.hasReceptionOther ? '' : cusId,
    })
    await arrival
    if (!isLatest()) return
    state.current = isCurrentReception(data) ? data : undefined
    if (cusId && !customerCheck) return
    const opening = autoOpening({
      isAutoMsgConfirm: state.isAutoMsgConfirm,
      config: state.systemConfig,
      current: state.current,
      hasArrival: Boolean(state.rangeInfo),
      customerCheck,
    })
    if (!opening) return
    state.isAutoMsgConfirm = false
    open(opening)
  }

  /** Never rejects. A failure keeps the last state, so that a lost request does not hide a running reception. */
  async function refresh() {
    const isLatest = begin()
    try {
      const [{ data }] = await Promise.all([getVirtualVisitStatus(quiet), loadConfig()])
      if (!isLatest()) return
      if (data?.type === 'open_audio') await getRunningReceive(isLatest)
      else state.current = undefined
      if (!isLatest()) return
      state.deviceStatus = data?.type
      state.isStale = false
    } catch (error) {
      if (!isLatest()) return
      reportError('badge state', error)
      if (state.isLoadingCurrentReceive) state.deviceStatus = 'no_support'
      state.isStale = true
    }
    state.isLoadingCurrentReceive = false
  }
  useReread(async () => {
    if (state.isLoadingCurrentReceive) return
    await refresh()
    return !state.isStale
  })

  /** A response that is still on its way must not bring the reception back. */
  function dropCurrent() {
    invalidate()
    state.current = undefined
  }

  return { state, refresh, dropCurrent, showArrival }
}
