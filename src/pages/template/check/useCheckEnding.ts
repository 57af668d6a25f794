/*
 * Ends an effect check and keeps the other pages informed. A publication stores the draft,
 * announces the change, stops any check and then goes back; discarding deletes the stored draft,
 * if the page has an id, before it goes back. Whatever way the page closes, the unload hook runs,
 * and one flag decides whether it still has to stop the task and notify the opener.
 */
import {
  deleteTemplateDraft,
  ownerTypeOf,
  publishCustomTemplate,
  publishGeneralTemplate,
} from '@/api/template-api'
import { TemplateDraftStatus } from '@/api/template-records'
import { goBackOrHome, useIsOnTop } from '@/composables/goBackOrHome'
import { pageDone, useSave } from '@/composables/useSave'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { onPageUnload, pageStack, usePage } from '@/platform/pages'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { analyticsEvents } from '@/utils/qt-analytics'
import { removeEffectCheckDraft } from '../utils/effectCheckDraft'
import { withOverlay } from '../utils/withOverlay'
import type { EffectCheck } from './useEffectCheck'
import type { ValidateRun } from './useValidateRun'

const creationEvents: Record<string, string | undefined> = {
  custom: 'customInputTemplateCreateTemplate',
  photo: 'photoGenerateTemplatePageCreateTemplate',
}

/** The three ways out of the effect check: publishing, discarding the draft, and leaving. */
export function useCheckEnding(check: EffectCheck, run: ValidateRun) {
  const { pageParams } = check
  const isOnTop = useIsOnTop()
  const { opener } = usePage()
  // While this is true, unloading stops the task first and then emits `checkEnded`, so the opener
  // hears of it after the interruption.
  let shouldInterruptOnUnload = true
  onPageUnload(async () => {
    if (!shouldInterruptOnUnload) return
    await run.interruptCurrentTask({ silent: true })
    opener?.emit('checkEnded')
  })

  // After a publication the editor below is closed too.
  const pagesBack = () => (pageParams.id ? 1 : Math.min(2, Math.max(pageStack().length - 1, 1)))

  // Used only for a draft without a template id, where sending again after a lost answer could
  // create a second template. If the first attempt turns out to be stored, `update` publishes
  // under the id found.
  const createCustom = createdOnce({
    send: publishCustomTemplate,
    list: () => check.templates,
    isOwn: ({ templateName }, sent) => templateName === sent.templateName,
    update: ({ id }, payload) => publishCustomTemplate({ ...payload, templateId: String(id) }),
  })

  async function publish() {
    if (!check.cachedDraft) throw new Error('缺少发布数据')
    const { savePayload, publishMeta } = check.cachedDraft
    // A running check is stopped before the draft is published, and the local status is reset to
    // match.
    if (run.isRunning) {
      await run.interruptCurrentTask({ silent: true })
      run.currentDraftStatus = TemplateDraftStatus.none
    }
    // A new template is published as custom whatever `isCustom` says, as only an edited one can be
    // general.
    const isGeneral = publishMeta.isEdit && !publishMeta.isCustom
    const publishCustom = savePayload.templateId ? publishCustomTemplate : createCustom
    await (isGeneral ? publishGeneralTemplate : publishCustom)(savePayload)
    // These events follow directly on the publication, before the steps that concern only this
    // page. They also go out if the page was left during the request.
    events.emit('templatesChanged')
    opener?.emit('draftStored', savePayload.templateId)
    // The editor stays if the user has gone back to it meanwhile, or if it is the first page.
    if (!isOnTop() || pagesBack() < 2) opener?.emit('checkEnded')

    const usage = analyticsEvents.TemplateCenter
    usage[isGeneral ? 'templatePageGeneralTemplateEditSave' : 'templatePageCustomTemplateSave'](
      check.sceneCode,
    )
    await run.interruptCurrentTask({ silent: true })
    // The task has been dealt with, so the unload that follows must neither interrupt again nor
    // emit `checkEnded`.
    shouldInterruptOnUnload = false
    removeEffectCheckDraft()
    // Modes without an entry record no creation.
    const created = creationEvents[pageParams.mode]
    if (created) usage[created](savePayload.sceneName)
    showToast({ title: '发布成功', icon: 'success', duration: 3000 })
  }
  // A failed publication leaves the page open. After a success, a page without an id goes back two
  // pages from a stack of three or more, and one from a stack of two.
  const { save: publishTemplate, busy: publishing } = useSave(
    async () =>
      (await withOverlay('发布中', '发布失败', publish)) && pageDone(() => goBackOrHome(pagesBack())),
    { pause: 1200 },
  )

  async function handleConfirmDraftDelete() {
    const { id, isCustom } = pageParams
    const content = id
      ? '草稿和验证结果将被清除，已发布的模板不受影响。'
      : '将返回编辑页，已填写的内容会保留。'
    if (!(await ask({ title: '放弃本次验证', content, confirmText: '放弃', danger: true }))) return
    // Deleting the draft ends its check. The editor's draft stays, and a running check would block the next one.
    if (id && check.hasCreatedValidateTask) shouldInterruptOnUnload = false
    // The event is sent only after the deletion has succeeded, so listeners don't reload a list
    // that still has the draft.
    const discard = async () => {
      await deleteTemplateDraft({ ownerType: ownerTypeOf(isCustom), templateId: id })
      events.emit('templatesChanged')
    }
    // Without an id there is nothing to delete, so only the way back remains. A failed deletion
    // keeps the user here.
    if (id && !(await withOverlay('清除中', '清除验证失败', discard))) return
    // If another page has come to the top meanwhile, going back would close that one.
    if (isOnTop()) await goBackOrHome()
  }

  return { publishTemplate, publishing, handleConfirmDraftDelete }
}
