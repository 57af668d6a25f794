/*
 * Holds the state and handlers behind the actions on a whole recording, on top of the shared
 * detail context. `handleAction` opens the regenerate popup directly or stores the asked action
 * and shows a question; `onDeletePopupChange` then acts on what was stored. Effects on other parts
 * of the page go through `detail.commands`. The prefill, the regeneration and the rename compare
 * the recording's id before and after waiting, so that a late answer does not change what is shown
 * for another recording.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { changeShowName, moveAudiosToRecycle } from '@/api/noteApi'
import { getSummaryPage, regenerateSummaries } from '@/api/summaryApi'
import type { SummaryTemplate } from '@/api/template-api'
import { pageDone, useSave } from '@/composables/useSave'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { analyticsEvents } from '@/utils/qt-analytics'
import { deletePopupConfigs, type AskedAction, type DeletePopupConfig } from './actions/confirmations'
import { useAnalysisModels } from './actions/useAnalysisModels'
import { useVoiceDetail } from './context'

/** What a person does with the recording as a whole: analyse it again, throw it away, bind and rename it. */
export function usePageActions(closeMore: () => void) {
  const detail = useVoiceDetail()
  const models = useAnalysisModels()

  // analysing again

  const regenerate = reactive({ visible: false, templateData: [] as SummaryTemplate[] })
  // An ambiguous visit counts as none, which also hides the analysis model and skips
  // `analyzeAgain`.
  const visitId = () => (detail.visitCard.isAmbiguous ? undefined : detail.visitCard.visitId)
  const showAnalysisModel = computed(() => detail.isVisitType && Boolean(visitId()))
  // Templates left from one recording would otherwise be sent for the next, and would keep its
  // prefill from running.
  detail.onSwitch(() => Object.assign(regenerate, { visible: false, templateData: [] }))

  /** Chooses the template of the current summary, or of the first one when the summary tab has not been opened. */
  async function prefillTemplates() {
    regenerate.templateData = detail.commands.shownSummaries()?.getCurrentTabData() ?? []
    if (regenerate.templateData.length) return
    const id = detail.currentId
    const { data } = await getSummaryPage(
      { bizId: detail.audioInfo.audioId ?? '', bizType: detail.options.sourceType },
      { isReject: false, isShowToast: 'none' },
    )
    const first = data?.content?.find(({ templateId }) => templateId)
    // While the request ran, the person may have gone to another recording or picked templates; in
    // both cases the answer is dropped.
    if (first && id === detail.currentId && !regenerate.templateData.length)
      regenerate.templateData = [{ id: String(first.templateId), templateName: first.question }]
  }

  const openRegenerate = () => (regenerate.visible = true)
  // The visit may become known only while the popup is open.
  watch(
    () => regenerate.visible && showAnalysisModel.value && visitId(),
    id => id && models.prefillAnalysisModelFromVisitDetail(id),
  )
  // Chosen ids travel as one string, 12 and 15 as '12,15'; with none chosen the parameter is
  // undefined.
  const handleSelectTemplate = () =>
    openPage(
      pageUrl('/pages/template/index', {
        bizId: detail.audioInfo.audioId,
        bizType: detail.options.sourceType,
        type: 1,
        source: 'voice',
        selectedIds: regenerate.templateData.map(({ id }) => id).join(',') || undefined,
      }),
    )

  const { save: doSummaryTabRegenerateConfirm, busy: isRegenerating } = useSave(async () => {
    // List and id are taken before the first wait: a switch of recording replaces the list and
    // changes `currentId`, while this run must finish with what was confirmed.
    const templates = regenerate.templateData
    const id = detail.currentId
    if (!templates.length) return showToast('请选择模板')
    // The model analysis comes first; if it does not succeed, no summaries are requested.
    if (showAnalysisModel.value && !(await models.analyzeAgain(visitId()))) return
    try {
      const templateIds = templates.map(template => String(template.id))
      await regenerateSummaries({ id, templateIds, type: detail.options.sourceType })
    } catch (thrown) {
      reportError('regenerate', thrown)
      return showToast(failureText(thrown, '重新生成失败'))
    }
    // The server needs a moment to take the summaries up again.
    await new Promise(done => setTimeout(done, 1000))
    // After a switch the summary tab belongs to another recording, so it is not reloaded, though
    // the save still counts as done.
    if (id === detail.currentId) detail.commands.inSummaries(view => void view.loadTabsData(templates[0]))
    return true
  })

  // questions before an action

  const question = shallowRef<DeletePopupConfig>()
  const showDeletePopup = ref(false)
  // The popup reports only which side was pressed, so the action it was opened for is remembered
  // here.
  let asked: AskedAction | undefined

  function handleAction(type: AskedAction | 'reanalyze') {
    if (type === 'reanalyze') {
      closeMore()
      if (detail.shortAudio) return showToast('录音过短，暂不支持分析')
      // Not awaited: the popup opens at once and the template appears when the answer comes. A
      // list that is already filled is kept.
      if (!regenerate.templateData.length) void prefillTemplates()
      return openRegenerate()
    }
    if (type === 'bind' && detail.options.hasCustomer) return
    asked = type
    question.value = deletePopupConfigs[type]
    showDeletePopup.value = true
  }
  const { save: moveToRecycle } = useSave(
    async () => {
      const { code } = await moveAudiosToRecycle([detail.currentId])
      if (!isOk(code)) return
      analyticsEvents.SalesNote.moveTrash()
      detail.commands.pause()
      showToast({ title: '删除成功', icon: 'success' })
      return pageDone()
    },
    { pause: 1000 },
  )
  function onDeletePopupChange({ buttonType }: { buttonType: 'left' | 'right' }) {
    // Left declines. For 'bind' that goes on to the regenerate popup, without a prefill; for the
    // other actions nothing follows.
    if (buttonType === 'left') return asked === 'bind' ? openRegenerate() : undefined
    if (asked === 'moveToRecycle') return void moveToRecycle()
    closeMore()
    if (asked === 'summary') detail.commands.inSummaries(view => void view.deleteCurrentTab())
    if (asked === 'bind') detail.commands.bindVisit()
  }

  // its name

  const renamePopup = reactive({ visible: false, newName: '' })
  const { save: handleRenameConfirm, busy: isRenaming } = useSave(async (typed: string) => {
    const { audioId = '' } = detail.audioInfo
    const showName = typed.trim()
    if (!showName) return showToast('请输入新名称')
    // An error and a code that is not ok both leave this false, so the one toast below covers
    // every outcome of the request.
    let isDone = false
    let problem = '修改失败'
    try {
      isDone = isOk((await masked('修改中...', () => changeShowName({ id: audioId, showName }))).code)
    } catch (error) {
      reportError('name of the note', error)
      // Only this source shows text drawn from the error; the others keep the general message.
      if (detail.options.sourceType === 'recording-center') problem = failureText(error, problem)
    }
    showToast(isDone ? '修改成功' : problem)
    if (!isDone) return
    // The poll may have renewed the record meanwhile.
    if (audioId === detail.audioInfo.audioId) detail.audioInfo.audioShowName = showName
    return true
  })

  return {
    ...models,
    regenerate,
    showAnalysisModel,
    isRegenerating,
    handleSelectTemplate,
    doSummaryTabRegenerateConfirm,
    // Replaces the whole list. A list filled here also stops a prefill still under way from
    // overwriting it.
    setTemplates: (templates: SummaryTemplate[]) => (regenerate.templateData = templates),
    question,
    showDeletePopup,
    handleAction,
    onDeletePopupChange,
    renamePopup,
    isRenaming,
    handleRenameConfirm,
  }
}
