import { defineAsyncComponent } from 'vue'
import { definePart } from '../detailParts'
import { useVisitActions } from '../useVisitActions'

const RecordingDrag = defineAsyncComponent(() => import('@/qvapp-aicard/components/RecordingDrag.vue'))
const VisitNotices = defineAsyncComponent(() => import('../components/VisitNotices.vue'))

/** The running reception, and the questions about visits. */
export default definePart(detail => {
  const visits = useVisitActions()

  detail.add('floats', {
    id: 'reception',
    view: RecordingDrag,
    when: () => visits.isLive.value,
    props: () => ({
      text: '接待中',
      time: visits.currentLiveTime.value,
      onTapClick: () => visits.handleRecordingDragTap('control'),
    }),
  })
  detail.add('popups', {
    id: 'visit-notices',
    view: VisitNotices,
    when: () => visits.isAsking.value,
    props: () => ({ visits }),
  })
  detail.add('actions', { id: 'visitorOrder', run: detail.commands.goVoiceControl })
})
