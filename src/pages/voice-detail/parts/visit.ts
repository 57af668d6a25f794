/*
 * Offers the commands that open the visit menu and merge uploaded recordings. Both do nothing when
 * `checkOutsideToast` returns true, and both reach the other parts through `detail.commands`.
 */
import { rematchVirtualVisit } from '@/api/virtualVisit'
import { addPopup } from '@/components/page/addPopup'
import { ask, showToast } from '@/platform/dialogs'
import { definePart } from '../context'

/** The visit that a recording belongs to: its customer, its order, and whether it is a special one. */
export default definePart(detail => {
  const sheets = addPopup<{ openVisitMenu(): void }>(detail, {
    id: 'visit',
    load: () => import('../components/VisitSheets.vue'),
  })
  return {
    async openVisitMenu() {
      if (detail.commands.checkOutsideToast()) return
      if (!detail.isCardKnown) await detail.commands.getCard()
      // The flag is read again because `getCard` can return without the card being known. Going on
      // would offer to bind a recording that may already have a visit.
      if (!detail.isCardKnown) return
      if (detail.visitCard.visitId) sheets.use(view => view.openVisitMenu())
      else detail.commands.handleAction('bind')
    },
    async fragmentMerge() {
      const { virtualId: id } = detail.options
      if (!id || detail.commands.checkOutsideToast()) return
      const isMerged = await ask({
        title: '合并录音',
        content: '接待录音正在上传中，是否立即合并录音？',
        confirmText: '立即合并',
        onConfirm: () => rematchVirtualVisit({ id }),
      })
      if (!isMerged) return
      showToast('操作成功')
      await detail.commands.reload()
    },
  }
})
