/*
 * Ties the check sheets to two flags of `detail` and adds the transcript tools.
 */
import { defineAsyncComponent, watch } from 'vue'
import { addPopup } from '@/components/page/addPopup'
import { definePart } from '../context'

/** What the models found: the panel opens by `showAudioCheck`, a marked sentence by `onFlag`. */
export default definePart(detail => {
  const sheets = addPopup(detail, { id: 'checks', load: () => import('../components/CheckSheets.vue') })
  detail.add('tools', {
    id: 'actions',
    view: defineAsyncComponent(() => import('../components/TranscriptTools.vue')),
    // An empty transcript gets no tools, nor does a page of one of the four kinds named here.
    when: () =>
      detail.transcriptInfo.texts.length > 0 &&
      !detail.isOutside &&
      !detail.isStaffVoiceType &&
      !detail.isRecordingCenterType &&
      !detail.isChatType,
  })
  // Either flag is enough to want the sheets.
  watch(() => detail.showAudioCheck || detail.showFragmentPopup, sheets.want)
  return {}
})
