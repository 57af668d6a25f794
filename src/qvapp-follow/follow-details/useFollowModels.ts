/*
 * Loads the analysis models of a follow-up when a popup is about to show them, and starts a new
 * analysis with a chosen model. `showModels` waits for `loadModels` and opens the popup only if
 * that load succeeds; `analyseWith` sends the chosen key and tells the user once the request has
 * gone through. The follow-up id is read at the time of each request, so a changed id takes effect
 * without a new setup.
 */
import { reactive, ref, type Ref } from 'vue'
import { analyseFollowWithModels, getFollowAnalysisModels } from '@/api/follow-detail-api'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { toAnalysisModels, type FollowAnalysisModel } from '../utils/followAnalysis'

/** The analysis models of a follow-up and the popups that show them. */
export function useFollowModels(followId: Ref<string>) {
  const allModels = ref<FollowAnalysisModel[]>([])
  const lastModels = ref<FollowAnalysisModel[]>([])
  const popups = reactive({ list: false, switch: false, analyse: false })
  // A plain variable, as it only steers `showModels` and is not handed to the page.
  let isLoading = false

  async function loadModels() {
    isLoading = true
    try {
      const { data } = await masked('', () => getFollowAnalysisModels({ followId: followId.value }))
      allModels.value = toAnalysisModels(data?.allModes)
      lastModels.value = toAnalysisModels(data?.lastAnalysisModels)
      // This true is the sign of success; the catch branch returns nothing, which `showModels`
      // takes as failure.
      return true
    } catch (thrown) {
      reportError('models', thrown)
      allModels.value = []
    } finally {
      // Must be reset after a failure too, or the next `showModels` would skip loading and open
      // the popup at once.
      isLoading = false
    }
  }
  async function showModels(popup: 'list' | 'switch') {
    // An empty list would say that no model was used.
    if (!isLoading && followId.value && !(await loadModels())) return
    // Also reached without a load of its own, when one is already running or there is no id yet;
    // the popup then shows the models held so far.
    popups[popup] = true
  }

  const { submit: analyseWith } = useSubmit(async (modelKey?: string) => {
    // Ends before the request, so no analysis starts without a model.
    if (!modelKey) return showToast('请选择模型')
    try {
      await analyseFollowWithModels({ followId: followId.value, modelIds: [modelKey] })
      showToast('已发起分析')
    } catch (thrown) {
      reportError('new analysis', thrown)
    }
  })

  return { allModels, lastModels, popups, showModels, analyseWith }
}
