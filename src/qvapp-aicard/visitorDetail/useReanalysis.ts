/*
 * Sends one visit to be analysed again with models that the user chooses. handleSubTitle loads the
 * visit's models and opens the choice; bindAnalysis checks that the chosen models still exist,
 * sends the request and closes up. A failure at either request is told by a toast and leaves the
 * choice open to be sent again.
 */
import { toRef, type Ref } from 'vue'
import { analyzeVisits, checkAvailableModelIds } from '@/api/visitor-order'
import { ifStillOpen, useSave } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { resolveAnalyzeSubmitError } from './rules'
import { useModelChoice } from './useModelChoice'

/** The choice of models opens over the visit's own models; both close once the request is accepted. */
export function useReanalysis(visitId: () => string, showsModels: Ref<boolean>, onAccepted: () => unknown) {
  const choice = useModelChoice()
  const { submit: handleSubTitle } = useSubmit(async () => {
    // Without a visit from the server the choice does not open.
    choice.visible = await choice.prefill(visitId())
  })

  const { save: bindAnalysis, busy: isBindAnalysisSubmitting } = useSave(
    async () => {
      // Held to notice a choice made during the check: setPreviewVisitAnalysisVal puts in a new
      // array, which the shorter list must not overwrite.
      const { values } = choice
      const { status, availableIds } = await checkAvailableModelIds(values)
      if (status === 'error') return showToast('模型可用性校验失败，请检查网络后重试')
      // With three models chosen and two still available, the request goes on with those two; with
      // none left it ends here.
      if (availableIds.length < values.length) {
        showToast('所选模型已失效，请重新选择')
        if (choice.values === values) choice.values = availableIds
        if (!availableIds.length) return
      }
      try {
        const params = { ids: [visitId()], modelIds: availableIds, analyzeType: 1, clearCategoryResult: true }
        await analyzeVisits(params, { isShowToast: 'none' })
      } catch (failure) {
        reportError('re-analysis', failure)
        const text = resolveAnalyzeSubmitError(failure)
        if (text) showToast(text)
        return
      }
      showToast({ title: '提交成功', icon: 'success' })
      onAccepted()
      return ifStillOpen(() => (showsModels.value = false))
    },
    { visible: toRef(choice, 'visible') },
  )
  return { choice, handleSubTitle, bindAnalysis, isBindAnalysisSubmitting }
}
