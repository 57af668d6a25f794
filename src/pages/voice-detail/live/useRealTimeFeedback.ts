import { reactive, toRefs } from 'vue'
import { saveRealTimeFeedback, type RealTimeFeedback, type RealTimeRecordStep } from '@/api/realTimeApi'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { withReread } from '@/composables/useReread'
import { stay, useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { openPage, pageUrl, usePage } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { getEstateInfoSync, getUserInfoSync } from '@/qv-base/utils/store'
import type { FeedbackMode } from '../components/RealTimeFeedbackPopup.vue'
import { fetchRealFileSummaryTemplate, realFileSummary } from './realFileTemplate'

type Verdict = RealTimeFeedback['accuracy']
/** Whose reception the judged step belongs to. */
export type FeedbackSubject = Omit<
  RealTimeFeedback,
  | 'accuracy'
  | 'errorReason'
  | 'logicFragmentId'
  | 'summary'
  | 'estateId'
  | 'estateName'
  | 'userId'
  | 'userName'
>

/** Likes and dislikes of reminders, and the popup that asks for more. */
export function useRealTimeFeedback({
  subject,
  reload,
  showsToast = false,
}: {
  subject: () => FeedbackSubject
  /** The steps carry what was said of them. */
  reload: () => unknown
  showsToast?: boolean
}) {
  const { shown } = usePage()
  const state = reactive({
    feedbackPopupVisible: false,
    feedbackPopupMode: 'accuracy' as FeedbackMode,
    /** File id of the step whose feedback is on its way. */
    feedbackSubmittingId: '',
    /** This reception has been judged, or the question was put aside. */
    hasShownFeedbackPopup: false,
  })
  let activeFeedbackRecord: RealTimeRecordStep | undefined
  /** The popup was opened on the way out. */
  let pendingBackAfterFeedback = false
  /** The dislike behind a closed reason did not arrive. */
  let hasCloseFailed = false

  async function submitRealTimeFeedback(accuracy: Verdict, errorReason = ''): Promise<boolean> {
    const step = activeFeedbackRecord
    if (!step?.fileId || state.feedbackSubmittingId) return false
    const { id: estateId, name: estateName } = getEstateInfoSync()
    const { id: userId, name: userName } = getUserInfoSync()
    state.feedbackSubmittingId = step.fileId
    try {
      const { code } = await withReread(() =>
        saveRealTimeFeedback({
          ...subject(),
          estateId,
          estateName,
          userId,
          userName,
          accuracy,
          errorReason,
          logicFragmentId: step.fragmentId,
          summary: step.summary,
        }),
      )
      return isOk(code)
    } catch (error) {
      reportError('real-time feedback', error)
      return false
    } finally {
      state.feedbackSubmittingId = ''
    }
  }

  function open(mode: FeedbackMode) {
    hasCloseFailed = false
    state.feedbackPopupMode = mode
    state.feedbackPopupVisible = true
    state.hasShownFeedbackPopup = true
  }
  function closeFeedbackPopup() {
    state.feedbackPopupVisible = false
    const leaves = pendingBackAfterFeedback && shown.value
    pendingBackAfterFeedback = false
    if (leaves) void goBackOrHome()
  }
  async function handleFeedbackAccurate() {
    if (!(await submitRealTimeFeedback(1))) return
    void reload()
    // The user may have changed their mind meanwhile, and be writing the reason.
    if (state.feedbackPopupMode === 'accuracy') closeFeedbackPopup()
  }

  async function handleRecordFeedback({ record, accuracy }: { record: RealTimeRecordStep; accuracy: 0 | 1 }) {
    if (state.feedbackSubmittingId || !record.fileId) return
    activeFeedbackRecord = record
    pendingBackAfterFeedback = false
    state.hasShownFeedbackPopup = true
    if (accuracy !== 1) open('reason')
    else if (await submitRealTimeFeedback(1)) void reload()
  }
  /**
   * Closed without a word, a reason counts as a dislike, and the question as no answer. A dislike that did not arrive
   * can be tried again, but nobody is held up: not on the way out, nor at the second close.
   */
  async function handleFeedbackClose() {
    const { feedbackPopupMode: mode } = state
    if (mode === 'accuracy') void submitRealTimeFeedback(-1)
    if (mode === 'reason') {
      const saving = submitRealTimeFeedback(0)
      void saving.then(isSaved => isSaved && reload())
      if (!pendingBackAfterFeedback && !hasCloseFailed && !(await saving)) {
        hasCloseFailed = true
        return
      }
    }
    closeFeedbackPopup()
  }
  const { save: handleSubmitReason } = useSave(async (reason: string) => {
    if (!(await submitRealTimeFeedback(0, reason))) return
    if (showsToast) showToast('反馈成功')
    void reload()
    open('thanks')
    return stay
  })
  async function handleOptimizeTemplate() {
    pendingBackAfterFeedback = false
    closeFeedbackPopup()
    const template = await fetchRealFileSummaryTemplate(subject().virtuallyVisitId ?? '')
    if (template && shown.value)
      await openPage(
        pageUrl('/pages/template/urge-reminder', { id: template.id, level2Type: realFileSummary }),
      )
  }

  return {
    ...toRefs(state),
    handleRecordFeedback,
    /** Before the page is left: was this reminder right? */
    askOnLeaving(record: RealTimeRecordStep) {
      activeFeedbackRecord = record
      pendingBackAfterFeedback = true
      open('accuracy')
    },
    /** What the popup raises. */
    popup: {
      'onUpdate:visible': (visible: boolean) => visible || handleFeedbackClose(),
      onClose: handleFeedbackClose,
      onTimeout: handleFeedbackClose,
      onAccurate: handleFeedbackAccurate,
      onInaccurate: () => open('reason'),
      onSubmitReason: handleSubmitReason,
      onOptimizeTemplate: handleOptimizeTemplate,
    },
  }
}
