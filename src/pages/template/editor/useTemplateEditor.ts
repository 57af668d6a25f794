/*
 * Holds the form of the template editor and hands it to the effect check. `initPageMode` has to
 * run first: it reads the query, empties the shared list of data sources and starts loading.
 * Loading or choosing a scene then fills the form and the list, which belong together and are
 * compared as one text to detect unsaved changes. `handleNextStepRequest` checks the form, stores
 * it as a draft and opens the check page, which reports back through events.
 */
import { computed, reactive, ref } from 'vue'
import {
  fetchIndustrySceneListApi,
  fetchSceneDataSources,
  fetchTemplateDetail,
  resolveTemplateDetailData,
} from '@/api/template-api'
import type { SceneOption } from '@/api/template-records'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { ask, showToast } from '@/platform/dialogs'
import { openPage, pageUrl, queryText, type Query } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import { getIndustryIdentifier } from '@/qv-base/utils/industry'
import { getEditorDataSources, resetEditorDataSources, setEditorDataSources } from '../editorDataSources'
import { selectionSignature } from '../utils/deletedSources'
import { saveEffectCheckDraft } from '../utils/effectCheckDraft'
import { presetDataSourcesFromCatalogue } from '../utils/promptSources'
import { readStoredPrompt } from '../utils/promptTags'
import { buildSavePayload, editorId, formOf, level1TypeOf, newTemplateName } from './templateForm'

/** The editor's form. It never saves: the effect check stores and publishes what it is handed. */
export function useTemplateEditor(applyPrompt: (text: string) => void) {
  const pageParams = reactive({ id: '', isCustom: true, canEdit: true, level1Type: '', pageMode: 'custom' })
  const templateForm = reactive(formOf({}))
  const currentDraftStatus = ref(0)
  const isLoadingPresets = ref(false)

  // Puts the form and the chosen sources into one string, so a change in either makes it differ
  // from `savedText`.
  const formText = () => JSON.stringify([templateForm, selectionSignature(getEditorDataSources(editorId))])
  let savedText = ''
  // Kept apart from the form, because applying a scene overwrites the form's value, possibly with
  // an empty one.
  let loadedLevel1Type = ''
  function syncSourceData() {
    savedText = formText()
    loadedLevel1Type = templateForm.level1Type
  }

  const scenes = useLoad(() => fetchIndustrySceneListApi(getIndustryIdentifier() ?? 1), {
    fallbackError: '获取场景失败',
  })
  // Undefined while the scenes are loading and when the list lacks the form's scene.
  const currentSceneOption = computed(() =>
    scenes.data?.find(({ sceneCode }) => sceneCode === templateForm.sceneCode),
  )
  const sceneName = computed(() => templateForm.sceneName || currentSceneOption.value?.sceneName || '')

  const template = useLoad(
    async () => {
      const detail = await fetchTemplateDetail(pageParams.id, pageParams.isCustom)
      return { status: Number(detail.draftStatus) || 0, effective: await resolveTemplateDetailData(detail) }
    },
    {
      fallbackError: '加载模板数据失败',
      onLoaded({ status, effective }) {
        const { text, sources } = readStoredPrompt(effective.llm, effective.dataSourceList)
        currentDraftStatus.value = status
        setEditorDataSources(editorId, sources)
        Object.assign(templateForm, formOf(effective))
        applyPrompt(text)
        // Has to come last: everything set above then counts as saved, and a freshly loaded
        // template is not dirty.
        syncSourceData()
      },
    },
  )

  function initPageMode(query: Query) {
    const id = queryText(query, 'id')
    // Missing parameters lean towards a custom template that can be edited.
    // '/edit?id=1&type=general&isCanSupport=true' gives `isCustom` false, `canEdit` true and mode
    // 'edit', as an id outweighs the source.
    Object.assign(pageParams, {
      id,
      isCustom: queryText(query, 'type') !== 'general',
      canEdit: queryText(query, 'isCanSupport') !== 'false',
      level1Type: queryText(query, 'level1Type'),
      pageMode: id ? 'edit' : queryText(query, 'source') === 'photo' ? 'photo' : 'custom',
    })
    // The list is shared under `editorId`, so sources from an earlier editor would otherwise show
    // up here.
    resetEditorDataSources(editorId)
    // Not awaited, so the snapshot below is that of the blank form. `onLoaded` takes a new one
    // once the template is there.
    if (id) void template.load()
    else templateForm.templateName = newTemplateName
    syncSourceData()
    void scenes.load().then(() => scenes.error && showToast({ title: scenes.error, unlessOnPage: true }))
  }

  /** The id that a check gave this new template. Without it the next check would create another one. */
  let createdId = ''

  const presets = useLatest()
  async function syncPresetDataSourceByScene(sceneCode: string) {
    // Comes before the check for an empty scene, so clearing the scene also makes pending answers
    // stale.
    const isLatest = presets.begin()
    resetEditorDataSources(editorId)
    // Blocks `canSave` until the presets are in, as a template could otherwise be checked without
    // them.
    isLoadingPresets.value = !!sceneCode
    if (!sceneCode) return
    try {
      const { data } = await fetchSceneDataSources(sceneCode)
      // What was chosen, loaded or restored meanwhile stays.
      if (isLatest() && !getEditorDataSources(editorId).length)
        setEditorDataSources(editorId, presetDataSourcesFromCatalogue(data))
    } catch (thrown) {
      if (isLatest()) showToast(failureText(thrown, '获取默认数据源失败'))
    } finally {
      // After a quick change of scene the first request ends while the second is still running. It
      // must not lift the block for the second.
      if (isLatest()) isLoadingPresets.value = false
    }
  }

  async function handleApplyScene(scene: SceneOption) {
    if (!pageParams.canEdit) return
    if (scene.disabled) return showToast('该场景暂不支持')
    if (scene.sceneCode === templateForm.sceneCode) return
    // Asks only if there is something to lose. The first scene of an empty form is applied at
    // once.
    const hasSceneChanged = templateForm.sceneCode || getEditorDataSources(editorId).length
    const question = {
      title: '切换场景',
      content: '已选的数据源将替换为新场景的默认数据源。',
      confirmText: '切换',
    }
    if (hasSceneChanged && !(await ask(question))) return
    const { sceneCode, sceneName } = scene
    // The form changes before the presets arrive, so choosing the same scene again in the meantime
    // does nothing.
    Object.assign(templateForm, { sceneCode, sceneName, level1Type: level1TypeOf(scene) })
    await syncPresetDataSourceByScene(sceneCode)
  }

  async function handleNextStepRequest(checkEnded: () => void) {
    const { id, isCustom, pageMode } = pageParams
    if (!templateForm.llm.trim()) return showToast('请输入提示词')
    if (!templateForm.templateName.trim()) return showToast('请输入模板名称')
    if (!templateForm.sceneCode) return showToast('请先选择场景')
    // The first value that is not empty wins: the form, the scene in the list, the template as
    // loaded, then the page's query.
    const level1Type =
      templateForm.level1Type ||
      level1TypeOf(currentSceneOption.value) ||
      loadedLevel1Type ||
      pageParams.level1Type.trim()
    // A copy, so that the values filled in here reach the check without making the form itself
    // look changed.
    const form = { ...templateForm, level1Type, sceneName: sceneName.value }
    // Taken at the handover. Edits made between then and the report from the check still count as
    // unsaved.
    const handedText = formText()
    /** The check has stored the form on the server, as a draft or published. */
    function draftStored(templateId: string) {
      createdId = templateId
      savedText = handedText
    }
    try {
      // Has to be stored before the page opens, because the check page reads its draft from there
      // when it gets no id.
      saveEffectCheckDraft({
        savePayload: buildSavePayload(id || createdId, form, getEditorDataSources(editorId)),
        publishMeta: { isEdit: Boolean(id), isCustom },
      })
      await openPage(
        pageUrl('/pages/template/effect-check', { isCustom: isCustom || '', mode: id ? null : pageMode }),
        { on: { draftStored, checkEnded } },
      )
    } catch (thrown) {
      showToast(failureText(thrown, '进入效果验证失败'))
    }
  }

  return {
    pageParams,
    templateForm,
    currentDraftStatus,
    scenes,
    sceneName,
    template,
    canSave: computed(() => pageParams.canEdit && !isLoadingPresets.value),
    // A function and not a computed, because `savedText` is no ref and a computed would miss its
    // changes. Without the right to edit, nothing counts as unsaved.
    isDirty: () => pageParams.canEdit && formText() !== savedText,
    initPageMode,
    handleApplyScene,
    handleNextStepRequest,
  }
}
export type TemplateEditor = ReturnType<typeof useTemplateEditor>
