/*
 * Holds the chosen model ids and the models shown for them. A visit's detail fills both first, a
 * user's choice replaces them, and `analyzeAgain` sends the ids after checking which can still be
 * used. Requests overlap, so each one remembers the array it started with and writes its result
 * only while that array is still the current one.
 */
import { shallowRef } from 'vue'
import {
  analyzeVisits,
  checkAvailableModelIds,
  fetchAvailableAnalysisModels,
  getVisitDetail,
} from '@/api/visitor-order'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { isOk } from '@/qv-base/http/http'
import { normalizeVisitModelsToSelection, type AnalysisModelSelection } from './analysisModels'

/** The models that are to judge a visit's recordings again: first those that did so before. */
export function useAnalysisModels() {
  // Must stay shallow: a deep `ref` would return a proxy, and the identity checks below would then
  // never match.
  const analysisModelIds = shallowRef<string[]>([])
  const analysisModelTagModels = shallowRef<AnalysisModelSelection[]>([])
  let analysisModelPrefilledVisitId = ''

  async function prefillAnalysisModelFromVisitDetail(visitId = '') {
    if (!visitId || visitId === analysisModelPrefilledVisitId) return
    // Set before the request, so that a second call for the same visit does nothing while the
    // first is under way.
    analysisModelPrefilledVisitId = visitId
    const before: string[] = []
    analysisModelIds.value = before
    analysisModelTagModels.value = []
    const { error, data } = await getVisitDetail(visitId)
    // The user, or another visit, may have replaced the selection meanwhile.
    if (analysisModelIds.value !== before) return
    if (error) {
      reportError('models of the visit', error)
      // Forgotten again, so that the next call for this visit tries once more.
      analysisModelPrefilledVisitId = ''
      return
    }
    const { ids, models } = normalizeVisitModelsToSelection(data?.models)
    analysisModelIds.value = ids
    analysisModelTagModels.value = models
  }

  async function updateAnalysisModelSelection(ids: readonly unknown[]) {
    const chosen = ids.map(String)
    // The ids count at once; the models with their names follow when the list arrives.
    analysisModelIds.value = chosen
    try {
      const { data } = await fetchAvailableAnalysisModels()
      const { models } = normalizeVisitModelsToSelection(
        data?.filter(({ id }) => chosen.includes(String(id))),
      )
      if (analysisModelIds.value === chosen) analysisModelTagModels.value = models
    } catch (error) {
      reportError('chosen models', error)
      // The ids stay chosen even if their names can't be shown.
      if (analysisModelIds.value === chosen) analysisModelTagModels.value = []
    }
  }

  /** Returns whether the summaries may be written next. */
  async function analyzeAgain(visitId: string | undefined): Promise<boolean> {
    const chosen = analysisModelIds.value
    if (!chosen.length) return true
    if (!visitId) {
      showToast('未获取到来访单ID')
      return false
    }
    const { status, availableIds } = await checkAvailableModelIds(chosen)
    // Nobody knows: the server will judge.
    const modelIds = status === 'ok' ? availableIds : chosen
    // With two chosen and one left, the user is told and the analysis goes on with that one. With
    // none left it stops here.
    if (modelIds.length < chosen.length) {
      showToast('所选模型已失效，请重新选择')
      await updateAnalysisModelSelection(modelIds)
      if (!modelIds.length) return false
    }
    const { code } = await analyzeVisits({
      ids: [visitId],
      modelIds,
      analyzeType: 1,
      clearCategoryResult: true,
    })
    return isOk(code)
  }

  return {
    analysisModelIds,
    analysisModelTagModels,
    prefillAnalysisModelFromVisitDetail,
    updateAnalysisModelSelection,
    analyzeAgain,
  }
}
