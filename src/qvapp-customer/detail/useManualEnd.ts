import { computed, reactive, ref } from 'vue'
import { checkStartReception, manualEndVirtualVisit, type StartReception } from '@/api/virtualVisit'
import { useSecondClock } from '@/composables/useSecondClock'
import { useSubmit } from '@/composables/useSubmit'
import { isLunexEdition } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { customerEvents } from '@/utils/customerEvents'
import { formatElapsed } from '@/utils/duration'
import { sameId } from '@/utils/ids'
import { useDetail } from './context'

const stale = '当前接待状态已变化，请重新操作'

/** Ends the reception that runs with this customer by hand. */
export function useManualEnd() {
  const detail = useDetail()
  const popup = reactive({ visible: false, isWanted: false })
  const reception = ref<StartReception>({})
  const now = useSecondClock()
  const duration = computed(
    () => formatElapsed(reception.value.startVisitTime, { now: now.value, forceHours: true }).text,
  )

  const showManualEndEntry = computed(() => {
    const { vorData, userInfo } = detail
    if (vorData?.aiVoiceStatus !== 'IN_SERVICE' || isLunexEdition()) return false
    const running = detail.commands.getRunningReception()
    if (running) return Boolean(running.hasMyself)
    // An entry that came later would push the page down. The record has only the consultant's name.
    return Boolean(userInfo.name) && vorData.consultantName === userInfo.name
  })

  /** Nothing when none runs in which the user takes part. */
  async function runningReception() {
    const { data } = await checkStartReception({ customerId: detail.aiVoiceId })
    return data?.hasReception && data.hasMyself ? data : undefined
  }

  const { submit: openManualEnd } = useSubmit(async () => {
    const running = await runningReception()
    if (!running) return showToast(stale)
    reception.value = running
    popup.visible = popup.isWanted = true
  })

  const { submit: confirmManualEndReceive, busy: manualEndSubmitting } = useSubmit(async () => {
    const { virtuallyVisitId: id } = reception.value
    if (!id) return
    try {
      if (!sameId((await runningReception())?.virtuallyVisitId, id)) {
        popup.visible = false
        return showToast(stale)
      }
      await manualEndVirtualVisit({ id })
    } catch (answer) {
      return showToast(failureText(answer, '结束接待失败'))
    }
    popup.visible = false
    events.emit(customerEvents.UpdateCustomerList, { action: 'refresh', id: detail.vorId })
    try {
      await detail.commands.refreshCustomerDetail()
    } catch (error) {
      reportError('customer after the reception', error)
      showToast('接待已结束，详情刷新失败，请稍后重试')
    }
  })

  return { popup, duration, showManualEndEntry, openManualEnd, confirmManualEndReceive, manualEndSubmitting }
}
