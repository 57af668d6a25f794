/*
 * Carries out the editor's actions that talk to the server or the device, on the state of the
 * `editor` passed in. They mostly follow one path: ask the user, run the request under an overlay,
 * and go on when it succeeded. The photo action instead fills the form, the data sources and the
 * prompt. `syncDraftStatus` keeps the detail it fetches in `latest`, where discarding a draft
 * looks for the ids of a running check.
 */
import {
  deleteTemplate,
  deleteTemplateDraft,
  describePhoto,
  fetchTemplateDetail,
  ownerTypeOf,
  resolveTemplateDetailData,
  restoreGeneralTemplate,
  terminateValidateTask,
} from '@/api/template-api'
import { TemplateDraftStatus, type TemplateDetail } from '@/api/template-records'
import { goBackOrHome, useIsOnTop } from '@/composables/goBackOrHome'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { choosePictures } from '@/platform/media'
import { failureText } from '@/qv-base/http/failure'
import { uploadFiled } from '@/qv-base/http/interfaces/saas'
import { getEditorDataSources, setEditorDataSources } from '../editorDataSources'
import { parsePromptTags } from '../utils/promptTags'
import { withOverlay } from '../utils/withOverlay'
import { editorId, newTemplateName } from './templateForm'
import type { TemplateEditor } from './useTemplateEditor'

/**
 * Gives each request of the photo upload its own fallback text. The reason is rethrown as an
 * object with `msg`, so the overlay's general message does not hide which step failed.
 */
const failWith = (fallback: string) => (thrown: unknown) => {
  throw { msg: failureText(thrown, fallback) }
}

/** What the editor does besides editing: start from a photo, restore, delete, discard the draft. */
export function useTemplateActions(editor: TemplateEditor, applyPrompt: (text: string) => void) {
  const { pageParams, templateForm, template, currentDraftStatus } = editor
  const isOnTop = useIsOnTop()
  // Other pages are told in any case, but going back happens only while this page is on top.
  // Otherwise a page opened meanwhile would be closed instead.
  function leave() {
    events.emit('templatesChanged')
    return isOnTop() && goBackOrHome()
  }

  /** A photo's title replaces this name, but none that was typed. */
  let replaceableName = newTemplateName
  const photos = useLatest()
  const { submit: handleUploadPhoto, busy: photoUploading } = useSubmit(async () => {
    const isOpen = photos.begin()
    // A failed choice becomes an empty list, so it ends in the same message as choosing nothing.
    const [photo] = await choosePictures({ count: 1, size: 'compressed' }).catch(() => [])
    if (!photo) return showToast('选择图片失败')
    await withOverlay('处理中', '选择图片失败', async () => {
      const upload = { filePath: photo.path, formData: { isPrivate: false } }
      const url = (await uploadFiled(upload).catch(failWith('图片上传失败'))).data?.url
      if (!url) throw new Error('获取图片地址失败')
      const { data } = await describePhoto(url).catch(failWith('图片解析失败'))
      // The next editor shares the list of data sources.
      if (!isOpen()) return
      if (!data?.title && !data?.context) throw new Error('图片解析失败')
      // With the default name or the last photo's title in the field, the new title replaces it
      // and becomes replaceable in turn. After '合同摘要' from one photo, '报价摘要' from the next takes
      // its place, but a typed '我的摘要' stays.
      if (data.title && ['', replaceableName].includes(templateForm.templateName.trim()))
        templateForm.templateName = replaceableName = data.title.trim()
      // A title alone is a valid answer. Prompt and data sources are then left as they are.
      if (!data.context) return
      const { cleanLlm, dataSourceList } = parsePromptTags(data.context)
      // Sources with a token came with the former prompt. Those of the scene and of the user stay.
      const others = getEditorDataSources(editorId).filter(({ token }) => !token)
      setEditorDataSources(editorId, [...others, ...dataSourceList])
      applyPrompt(cleanLlm)
    })
  })

  async function handleConfirmReset() {
    const content = '模板的名称、提示词和数据源将恢复为系统默认。'
    if (!(await ask({ title: '恢复默认', content, confirmText: '恢复' }))) return
    // A falsy result means that the request failed, and the editor keeps its present text.
    if (!(await withOverlay('重置中', '重置失败', () => restoreGeneralTemplate(pageParams.id)))) return
    showToast('重置成功')
    // The old text must not be edited or published, not even when the restored one fails to load.
    await template.load()
  }

  async function confirmDeleteTemplate() {
    const question = { title: '删除模板', content: '删除后无法恢复。', confirmText: '删除', danger: true }
    if (!(await ask(question))) return
    if (!(await withOverlay('删除中', '删除失败', () => deleteTemplate(pageParams.id)))) return
    showToast('删除成功')
    await leave()
  }

  const refreshes = useLatest()
  /** Returns the effective detail; undefined when the request failed. */
  async function refreshCurrentDraftStatus() {
    const isLatest = refreshes.begin()
    try {
      const detail = await fetchTemplateDetail(pageParams.id, pageParams.isCustom)
      // An older answer must not overwrite the status from a newer request. Its detail is still
      // returned to whoever asked for it. A missing status becomes 0.
      if (isLatest()) currentDraftStatus.value = Number(detail.draftStatus) || 0
      return await resolveTemplateDetailData(detail)
    } catch (error) {
      reportError('refreshing the draft status', error)
    }
  }

  // The detail fetched after the last effect check. It is preferred to the loaded template, which
  // may be older than that check.
  let latest: TemplateDetail | undefined
  async function terminateCurrentValidateTaskForDelete() {
    const idsOf = (detail?: TemplateDetail) =>
      detail?.validationTaskId && detail.validationRunId
        ? { taskId: detail.validationTaskId, runId: detail.validationRunId }
        : undefined
    // The server is asked only when the detail at hand lacks one of the two ids. If it knows none
    // either, there is nothing to terminate.
    const ids = idsOf(latest ?? template.data?.effective) ?? idsOf(await refreshCurrentDraftStatus())
    if (ids) await terminateValidateTask(ids)
  }

  async function handleConfirmDraftDelete() {
    // Read once, before the question, so that what is done matches what the user was told even if
    // the status changes while the dialog is open.
    const isValidating = currentDraftStatus.value === TemplateDraftStatus.validating
    const outcome = isValidating ? '正在进行的验证将被终止' : '未发布的草稿和验证结果将被清除'
    const content = `${outcome}，已发布的模板不受影响。`
    if (!(await ask({ title: '放弃草稿', content, confirmText: '放弃', danger: true }))) return
    // A running check is terminated and the draft itself is not deleted here. The request to
    // delete is for drafts without a running check.
    if (isValidating) {
      await withOverlay('清除中', '终止验证失败', terminateCurrentValidateTaskForDelete)
      return leave()
    }
    const draft = { ownerType: ownerTypeOf(pageParams.isCustom), templateId: pageParams.id }
    if (await withOverlay('清除中', '清除验证失败', () => deleteTemplateDraft(draft))) await leave()
  }

  return {
    photoUploading,
    handleUploadPhoto,
    handleConfirmReset,
    confirmDeleteTemplate,
    handleConfirmDraftDelete,
    /** For the end of an effect check, which may have made, changed or published a draft. */
    async syncDraftStatus() {
      // A new template has no id and so nothing to fetch.
      if (pageParams.id) latest = await refreshCurrentDraftStatus()
    },
  }
}
