import { onScopeDispose, ref } from 'vue'
import { bindVisitAudios } from '@/api/visitor-order'
import { useDelayedBack } from '@/composables/useDelayedBack'
import { goBackOrHome } from '@/composables/useLeaveQuestion'
import { showLoading, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { pageUrl, replacePage } from '@/platform/pages'
import { appGlobalData } from '@/qv-base/utils/globalData'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { textOf } from '@/utils/looseFields'
import { AV_AICARDLISTREFRESH } from '../aiCard/util'
import { createVisitorOrder } from './api'
import type { OrderForm } from './useOrderForm'

/** Creates the order, binds a waiting recording to it, and leaves by the return mode. */
export function useOrderCreation(order: OrderForm, returnMode: () => string) {
  /** Stays set after a success, so that no second order fits in before the page is left. */
  const submitLing = ref(false)
  const isCreated = ref(false)
  const goBackSoon = useDelayedBack(300)
  let hasLeft = false

  // The waiting recording belongs to this opening only; a later order would be a stranger's.
  const { audioId, rebind } = appGlobalData.bindCallBack ?? {}
  const forgetRecording = () => void (appGlobalData.bindCallBack = {})
  onScopeDispose(() => {
    hasLeft = true
    forgetRecording()
  })

  async function bindRecording(audioId: string, visitId: string) {
    try {
      await bindVisitAudios({ audioId, rebind, visitIds: [visitId] })
      events.emit('bindResult', { success: true, audioId })
      showToast('绑定成功')
    } catch (error) {
      reportError('bind recording', error)
      showToast('自动绑定失败，请手动绑定')
    }
    forgetRecording()
    if (!hasLeft) goBackSoon()
  }

  function nextPage(visitId: string) {
    if (returnMode() === '-1') return ''
    if (returnMode() === '1') return '/qvapp-aicard/control/index'
    if (returnMode() === '2') return pageUrl('/qvapp-aicard/visitorOrder/wating', { visitId })
    const isOwn = order.form.userId === String(getUserInfoSync().id)
    return isOwn ? pageUrl('/qvapp-aicard/visitorDetail/customer', { id: visitId }) : ''
  }

  async function submitCreate() {
    const problem = order.form.userId ? order.communication.problem : '主销不能为空'
    if (problem) return showToast(problem)
    if (submitLing.value || hasLeft) return
    submitLing.value = true
    const hide = showLoading({ title: '提交中...', mask: true })
    const { error, data } = await createVisitorOrder(order.createBody())
    hide()
    if (error) return void (submitLing.value = false)
    isCreated.value = true
    appGlobalData[AV_AICARDLISTREFRESH] = true
    const visitId = textOf(data)
    if (audioId) return bindRecording(audioId, visitId)
    if (hasLeft) return
    const url = nextPage(visitId)
    if (!url || !(await replacePage(url)).ok) await goBackOrHome()
  }

  return { submitCreate, submitLing, isCreated }
}
