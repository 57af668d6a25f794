/*
 * Hands the customer to another salesperson and keeps the page's canRedistribute up to date. The
 * flag is renewed when the page opens or is returned to, whereas confirming asks the server once
 * more for itself. After the handover the review is ended, lists are told to refresh, and the page
 * is left if the review could be finished.
 */
import { reactive, toRef } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { pageDone, useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { hasPermissionCode } from '@/utils/cardPermission'
import { customerEvents } from '@/utils/customerEvents'
import { getRedistributePermission, redistributeCustomer, type Receiver } from './api'
import { useDetail } from './context'

const permissionCode = 'app:customer:op:share'

/** Gives the customer to another salesperson. */
export function useRedistribute() {
  const detail = useDetail()
  const { commands } = detail
  const latest = useLatest()
  const popup = reactive({ visible: false, isWanted: false })

  async function mayRedistribute(): Promise<boolean> {
    const { vorId, permissionCodes } = detail
    // Users without the permission code are turned down here, which saves the request.
    if (!vorId || !hasPermissionCode(permissionCodes, permissionCode)) return false
    const { error, data } = await getRedistributePermission(vorId)
    if (error) reportError('right to reassign', error)
    // Anything but an explicit true counts as no, including a failed request.
    return !error && data?.canRedistribute === true
  }
  async function refreshRedistributePermission() {
    const isLatest = latest.begin()
    const { vorId } = detail
    // The offer is withdrawn while the check runs, so an outdated right cannot be used meanwhile.
    detail.canRedistribute = false
    const may = await mayRedistribute()
    // A late answer is dropped if a newer check has begun or the page has moved on to another
    // customer.
    if (isLatest() && detail.vorId === vorId) detail.canRedistribute = may
  }

  /** The customer belongs to somebody else then, so what is still open about them has to end. */
  async function finishReview(): Promise<boolean> {
    try {
      return await commands.finishRunningPankeSessionForRedistribute()
    } catch (error) {
      reportError('ending the review', error)
      return false
    }
  }

  const { save: confirmRedistributeCustomer, busy: redistributeSubmitting } = useSave(
    async (receiver: Receiver) => {
      if (!receiver.id) return
      const { vorId } = detail
      // Asked directly rather than through the refresh: returning to the app starts a newer
      // refresh, which would make this answer look outdated.
      if (!(await mayRedistribute())) {
        popup.visible = detail.canRedistribute = false
        return showToast('当前无权重分配该客户')
      }
      await redistributeCustomer({ vorId, userId: receiver.id })
      showToast({ title: '分配成功', icon: 'success' })
      const isFinished = await finishReview()
      // Sent even if the review was not finished, because the customer has changed hands either
      // way.
      events.emit(customerEvents.UpdateCustomerList, { action: 'refresh', id: vorId })
      if (!isFinished) {
        showToast('客户已分配，盘客未提交，请重试提交')
        // Counts as done, so the popup closes, but the page stays open for submitting the review
        // again.
        return true
      }
      return pageDone(() => commands.navigateBackFromCustomerDetail())
    },
    { visible: toRef(popup, 'visible'), pause: 500 },
  )

  detail.opened.on(() => void refreshRedistributePermission())
  detail.shown.on(isBack => isBack && void refreshRedistributePermission())

  // Closing the popup leaves isWanted set, so it tells that the popup was opened at some time.
  const open = () => void (popup.visible = popup.isWanted = true)
  return { popup, open, confirmRedistributeCustomer, redistributeSubmitting }
}
