/*
 * Fits a staff voice session into the recording page. One `useStaffVoice` instance serves all
 * three entries: the kind's `load` fetches the session, the tab draws what that instance then
 * holds, and the button calls its handler.
 */
import { defineAsyncComponent, h } from 'vue'
import FloatButton from '../components/FloatButton.vue'
import { definePart } from '../context'
import { useStaffVoice } from '../useStaffVoice'

const StaffVoiceSummary = defineAsyncComponent(() => import('../components/StaffVoiceSummary.vue'))

/** A manager's voice session on a staff member, and the way to the recording assistant. */
export default definePart(detail => {
  const staff = useStaffVoice()
  detail.add('kinds', { id: 'staffVoice', when: () => detail.isStaffVoiceType, load: staff.load })
  detail.add('tabs', {
    id: 'staffVoice',
    tab: 1,
    when: () => detail.isStaffVoiceType,
    view: () => {
      // Until there is an analysis both fields are undefined, and the summary is drawn from the
      // display state alone.
      const { summary, improvementSuggestion } = staff.staffVoiceDetail.value?.analysis ?? {}
      return h(StaffVoiceSummary, { state: staff.displayState.value, summary, improvementSuggestion })
    },
  })
  detail.add('floats', {
    id: 'assistant',
    when: () => !detail.isOutside && (detail.isAudioAi || detail.isStaffVoiceType),
    view: () =>
      h(FloatButton, {
        icon: 'sparkles-fill',
        label: '录音小助理',
        strong: true,
        onClick: () => void staff.handleMessageClick(),
      }),
  })
  return {}
})
