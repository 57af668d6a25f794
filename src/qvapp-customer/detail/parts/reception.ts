/*
 * Shows the running reception as a floating control and places the popups that visits call for.
 * The two composables keep separate state, and their commands leave this part as one set.
 */
import { defineAsyncComponent } from 'vue'
import { definePart } from '../context'
import { useRunningReception } from '../useRunningReception'
import { useVisitActions } from '../useVisitActions'

const RecordingDrag = defineAsyncComponent(() => import('@/qvapp-aicard/components/RecordingDrag.vue'))
const RiskPop = defineAsyncComponent(() => import('@/qvapp-customer/components/RiskPop.vue'))
const VisitNotices = defineAsyncComponent(() => import('../components/VisitNotices.vue'))

/** The running reception, and the questions about visits. */
export default definePart(detail => {
  const reception = useRunningReception()
  const visits = useVisitActions()

  detail.add('floats', {
    id: 'reception',
    view: RecordingDrag,
    when: () => reception.isLive.value,
    // The title falls back to a fixed text when it is missing or empty.
    props: () => ({
      text: reception.startReceive.value?.title || '接待中',
      time: reception.currentLiveTime.value,
      onTapClick: () => reception.handleRecordingDragTap('control'),
    }),
  })
  detail.add('popups', {
    id: 'risks',
    view: RiskPop,
    // isWanted decides whether the popup is placed and visible whether it is open, so closing it
    // doesn't remove it.
    when: () => visits.risks.isWanted,
    props: () => ({
      visible: visits.risks.visible,
      list: visits.risks.list,
      'onUpdate:visible': (now: boolean) => (visits.risks.visible = now),
      onOpenFkPop: detail.commands.openFkPop,
    }),
  })
  detail.add('popups', {
    id: 'visit-notices',
    view: VisitNotices,
    when: () => visits.isAsking.value,
    // The notices get the whole visits object and not single values, so they can read its state
    // and answer through it.
    props: () => ({ visits }),
  })

  // If both sets had a command of the same name, the one from visits would win.
  return { ...reception.commands, ...visits.commands }
})
