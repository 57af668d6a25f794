import { defineAsyncComponent, watch } from 'vue'
import { lateView } from '../lateView'
import { definePart } from '../places'

/** What the models found: the panel opens by `showAudioCheck`, a marked sentence by `onFlag`. */
export default definePart(detail => {
  const sheets = lateView(() => import('../components/CheckSheets.vue'))
  detail.add('popups', { id: 'checks', view: sheets.view, when: sheets.isWanted })
  detail.add('tools', {
    id: 'actions',
    view: defineAsyncComponent(() => import('../components/TranscriptTools.vue')),
    when: () =>
      detail.transcriptInfo.texts.length > 0 &&
      !detail.isOutside &&
      !detail.isStaffVoiceType &&
      !detail.isRecordingCenterType &&
      !detail.isChatType,
  })
  watch(() => detail.showAudioCheck || detail.showFragmentPopup, sheets.want)
})
