import { lateView } from '../lateView'
import { definePart } from '../places'

/** The visit that a recording belongs to: its customer, its order, and whether it is a special one. */
export default definePart(detail => {
  const sheets = lateView<{ openVisitMenu(): void }>(() => import('../components/VisitSheets.vue'))
  detail.add('popups', { id: 'visit', view: sheets.view, when: sheets.isWanted })
  detail.offer({
    openVisitMenu() {
      if (detail.commands.checkOutsideToast()) return
      if (detail.visitCard.visitId) sheets.use(view => view.openVisitMenu())
      else detail.commands.handleAction?.('bind')
    },
  })
})
