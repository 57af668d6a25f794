/*
 * Puts the views of one review session on the page: an entry beside the tabs, a floating badge,
 * and popups for writing, voice, the level and exceptions. The session itself lives in
 * usePankeSession; this code only maps its phase and its popup flags to what is shown. The entry
 * and the badge exclude each other, since one needs own to be empty and the other needs it filled.
 * Both ways of working share one draft, which is changed through session.write.
 */
import { ref, shallowRef } from 'vue'
import { getIntentLevelItems } from '@/qvapp-customer/intent/api'
import { loadEarly, loadedEarly } from '@/composables/loadedEarly'
import { showToast } from '@/platform/dialogs'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import PankeEntry from '../components/PankeEntry.vue'
import { definePart } from '../context'
import type { PankeSessionDraft } from '../panke/review'
import { usePankeSession } from '../usePankeSession'

const PankeSessionBadge = loadedEarly(() => import('../components/PankeSessionBadge.vue'))
const PankeSessionPopup = loadedEarly(() => import('../components/PankeSessionPopup.vue'))
const PankeVoiceSessionPopup = loadedEarly(() => import('../components/PankeVoiceSessionPopup.vue'))
const QvActionSheet = loadedEarly(() => import('@/components/popup/QvActionSheet.vue'))
const QvTitlePopup = loadedEarly(() => import('@/components/popup/QvTitlePopup.vue'))
// The badge's animation.
loadEarly(() => import('lottie-web/build/player/lottie_light'))

/** The review session: in writing or by voice. */
export default definePart(detail => {
  const panke = usePankeSession()
  const { own, phase, popups, session } = panke
  // Covers both steps of handing the session in; the popups use it to block input meanwhile.
  const isSending = () => ['uploading', 'submitting'].includes(phase.value)

  const levels = shallowRef<{ value: string; label: string }[]>([])
  const isChoosingLevel = ref(false)
  async function openLevels() {
    const { error, data } = await getIntentLevelItems()
    // An item without a status stays, because Number(undefined) is NaN and not 0. A status of 0,
    // '0' or null takes the item out.
    const offered = listOf(data).filter(({ value, status }) => value && Number(status) !== 0)
    // An empty list is treated like a failed request: the toast appears, the sheet isn't opened,
    // and levels keeps what an earlier call loaded.
    if (error || !offered.length) return showToast(failureText(error, '意向级别加载失败，请稍后重试'))
    // The sheet works with strings: a value of 1 becomes value '1' with the label '1级'.
    levels.value = offered.map(({ value }) => ({ value: String(value), label: `${value}级` }))
    isChoosingLevel.value = true
  }

  detail.add('besideTabs', {
    id: 'panke-entry',
    view: PankeEntry,
    // Needs the loaded record and the right to edit, and gives way to the badge as soon as a
    // session exists.
    when: () => !own.value && detail.authority === 'EDIT' && Boolean(detail.vorData) && !detail.failure,
    props: () => ({ onNormal: panke.startNormal, onVoice: panke.openImmediateVoicePanke }),
  })
  detail.add('floats', {
    id: 'panke-badge',
    view: PankeSessionBadge,
    when: () => Boolean(own.value),
    props: () => ({ mode: phase.value === 'recording' ? 'voice' : 'normal', onTap: panke.openSession }),
  })
  detail.add('popups', {
    id: 'panke-normal',
    view: PankeSessionPopup,
    // Bound to the session and not to popups.normal, so closing the popup only hides it and the
    // badge can bring it back.
    when: () => Boolean(own.value),
    props: () => ({
      visible: popups.normal,
      // Each second draws the page anew: only while somebody sees it.
      durationText: popups.normal ? panke.durationText.value : undefined,
      value: own.value?.draft,
      busy: isSending(),
      'onUpdate:visible': (now: boolean) => (popups.normal = now),
      'onUpdate:value': session.write,
      onSave: panke.save,
      onIntent: openLevels,
      // The draft goes into the session before the popups change places, so that what was written
      // isn't left behind in the popup being closed.
      onUseVoice(draft: PankeSessionDraft) {
        session.write(draft)
        Object.assign(popups, { normal: false, voice: true })
      },
    }),
  })
  detail.add('popups', {
    id: 'panke-level',
    view: QvActionSheet,
    when: () => levels.value.length > 0,
    // The sheet stays hidden during sending even if isChoosingLevel is still true.
    props: () => ({
      visible: isChoosingLevel.value && !isSending(),
      description: '销经意向级别',
      actions: levels.value,
      'onUpdate:visible': (now: boolean) => (isChoosingLevel.value = now),
      // Hands over the level alone, under the name it has in the draft.
      onSelect: ({ value }: { value: string }) => session.write({ salesManagerIntentLevel: value }),
    }),
  })
  detail.add('popups', {
    id: 'panke-voice',
    view: PankeVoiceSessionPopup,
    // popups.voice alone is enough, since the popup can be open before there is a session. Once
    // there is one, the popup stays in place while hidden.
    when: () => popups.voice || Boolean(own.value),
    props: () => ({
      visible: popups.voice,
      isRecording: phase.value === 'recording',
      isInterrupted: phase.value === 'waiting',
      isProcessing: phase.value === 'starting' || isSending(),
      isFinishing: isSending(),
      'onUpdate:visible': (now: boolean) => (popups.voice = now),
      onStart: panke.startVoice,
      onFinish: panke.finishVoice,
      onBack: panke.backFromVoice,
    }),
  })
  detail.add('popups', {
    id: 'panke-exception',
    view: QvTitlePopup,
    props: panke.exceptionProps,
  })

  return panke.commands
})
