import { addPopup } from '@/components/page/addPopup'
import { definePart } from '../places'

/** The visit that a recording belongs to: its customer, its order, and whether it is a special one. */
export default definePart(detail => {
  const sheets = addPopup<{ openVisitMenu(): void }>(detail, {
    id: 'visit',
    load: () => import('../components/VisitSheets.vue'),
  })
  detail.offer({
    openVisitMenu() {
      if (detail.commands.checkOutsideToast()) return
      if (detail.visitCard.visitId) sheets.use(view => view.openVisitMenu())
      else detail.commands.handleAction?.('bind')
    },
  })
})
