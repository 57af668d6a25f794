/*
 * Submits the visitor order and decides where the user goes next. Validation comes first, then
 * creation, and only a created order yields the visit id that binding and navigation need. With a
 * recording waiting, the order is bound to it and the return mode is not consulted.
 */
import { promiseTimeout } from '@vueuse/core'
import { onScopeDispose } from 'vue'
import { bindVisitAudios } from '@/api/visitor-order'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { pageDone, type Outcome } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { pageUrl, replacePage } from '@/platform/pages'
import { appGlobalData } from '@/qv-base/utils/globalData'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { textOf } from '@/utils/looseFields'
import { AV_AICARDLISTREFRESH } from '../aiCard/util'
import { createVisitorOrder } from './api'
import type { OrderForm } from './useOrderForm'

/** Creates the order, binds a waiting recording to it, and leaves by the return mode. */
export function useOrderCreation(order: OrderForm, returnMode: () => string) {
  // The waiting recording belongs to this opening only; a later order would be a stranger's.
  const { audioId, rebind } = appGlobalData.bindCallBack ?? {}
  // Clearing the global leaves audioId intact, as it was copied at setup.
  const forgetRecording = () => void (appGlobalData.bindCallBack = {})
  onScopeDispose(forgetRecording)

  // Does not throw when binding fails: the order exists by then, so the caller finishes either
  // way.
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
    await promiseTimeout(300)
  }

  // An empty string means there is no page to open, and the caller goes back instead. Modes other
  // than the three listed depend on whether the order belongs to the current user.
  function nextPage(visitId: string) {
    if (returnMode() === '-1') return ''
    if (returnMode() === '1') return '/qvapp-aicard/control/index'
    if (returnMode() === '2') return pageUrl('/qvapp-aicard/visitorOrder/wating', { visitId })
    const isOwn = order.form.userId === String(getUserInfoSync().id)
    return isOwn ? pageUrl('/qvapp-aicard/visitorDetail/customer', { id: visitId }) : ''
  }

  async function submitCreate(): Promise<Outcome> {
    // The missing salesperson is reported ahead of any communication problem; an empty problem
    // lets the order through.
    const problem = order.form.userId ? order.communication.problem : '主销不能为空'
    if (problem) return showToast(problem)
    const { error, data } = await masked('提交中...', () => createVisitorOrder(order.createBody()))
    // The recording is not forgotten here, so a repeated submit can still bind it.
    if (error) return
    appGlobalData[AV_AICARDLISTREFRESH] = true
    const visitId = textOf(data)
    if (audioId) {
      await bindRecording(audioId, visitId)
      return pageDone()
    }
    const url = nextPage(visitId)
    return pageDone(async () => {
      // Going back also covers a page replacement that did not succeed.
      if (!url || !(await replacePage(url)).ok) await goBackOrHome()
    })
  }

  return { submitCreate }
}
