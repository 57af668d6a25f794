/*
 * Loads the draft to be checked, finds a record to try it on and starts validate tasks whose
 * result the given `run` streams. Loading takes the draft from the template id in `pageParams`, or
 * from storage when there is none, so `pageParams` must be filled before `page` loads. The loaded
 * draft goes into `cachedDraft`, and the status and details found with it decide whether an
 * earlier check is resumed. `startValidate` works on that draft, asks the server for its status
 * again, sends the request and passes the new ids to `run`. Loading and starting share
 * `draftFromHistoryId`, which helps to choose the request.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import {
  createValidateTask,
  createValidateTaskWithDraft,
  fetchTemplateDetail,
  fetchTemplateList,
  latestHistoryId,
  resolveTemplateDetailData,
  terminateValidateTask,
  validateTemplateOne,
} from '@/api/template-api'
import {
  classifyValidationScene,
  TemplateDraftStatus,
  type TemplateDetail,
  type TemplateSavePayload,
} from '@/api/template-records'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { usePage } from '@/platform/pages'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { firstText, parseJsonObject } from '@/utils/looseFields'
import { analyticsEvents } from '@/utils/qt-analytics'
import { readEffectCheckDraft, saveEffectCheckDraft, type EffectCheckDraft } from '../utils/effectCheckDraft'
import { recordScenes } from '../utils/effectCheckResult'
import type { ValidationSourceOption } from '../utils/validationOptions'
import { fetchValidationSourcePage, sampleOption } from '../utils/validationSources'
import { buildValidatePayload, prepareStaffVerifySource, rebuildPayload } from './checkPayloads'
import type { ValidateRun } from './useValidateRun'

const { unpublished, validating, validated, failed } = TemplateDraftStatus

/** The draft under check, the record it is tried on, and starting a check. */
export function useEffectCheck(run: ValidateRun) {
  /** `id` is set on direct entry from the template centre. */
  const pageParams = reactive({ id: '', isCustom: false, mode: '' })
  // Shallow, so a change inside the draft triggers nothing. The draft has to be replaced as a
  // whole, as `keepDraft` does.
  const cachedDraft = shallowRef<EffectCheckDraft>()
  const sceneCode = computed(() => cachedDraft.value?.savePayload.level2Type ?? '')
  const selectedVerifyUser = shallowRef<ValidationSourceOption>()
  const defaultVerifyUserLoading = ref(false)
  const hasCreatedValidateTask = ref(false)
  // Refreshed by loading, by the status request before a check and by the answer to a new task. It
  // is a plain variable because nothing on the page depends on it.
  let draftFromHistoryId = ''
  const { opener } = usePage()
  const { begin } = useLatest()

  function keepDraft(draft: EffectCheckDraft) {
    cachedDraft.value = draft
    saveEffectCheckDraft(draft)
  }

  // Copies the draft and its payload instead of writing into them, so that assigning the result to
  // `cachedDraft` is seen as a change.
  const withId = (draft: EffectCheckDraft, templateId: string): EffectCheckDraft => ({
    ...draft,
    savePayload: { ...draft.savePayload, templateId },
  })

  /** The user's templates before this one is checked or published for the first time. */
  const templates = useLoad(async () =>
    listOf((await fetchTemplateList({}, { isShowToast: 'none' })).data?.customTemplateList),
  )
  /** The first check creates a new template. */
  const createTask = createdOnce({
    send: createValidateTask,
    list: () => templates,
    // Goes by the name, because the draft has no template id yet when a template is being created.
    isOwn: ({ templateName }) => templateName === cachedDraft.value?.savePayload.templateName,
    // Runs the check on the template that was found, under its id, instead of creating another
    // one.
    update: ({ id }, payload) => createValidateTask({ ...payload, templateId: String(id) }),
  })

  /** Picks up the template's last check: reconnects to a running one, shows a finished one. */
  function resumeCheck(status: number, detail: TemplateDetail) {
    // Reconnecting needs both ids. A running check that lacks one of them reaches the last `else`,
    // and `hasCreatedValidateTask` stays false.
    const [taskId, runId] = [firstText(detail, 'validationTaskId'), firstText(detail, 'validationRunId')]
    run.currentDraftStatus = status
    // After a reload the user's choice is there before the template has loaded.
    if (status > unpublished)
      selectedVerifyUser.value ??= sampleOption(sceneCode.value, parseJsonObject(detail.bizDataSnapshot))
    if (status === validating && taskId && runId) run.startAnalyzeStream({ taskId, runId })
    else if (status === validated) {
      const field = recordScenes.includes(sceneCode.value) ? 'rawResult' : 'displayText'
      run.analysisText = detail.validationResult?.[field] || '效果验证为空'
      run.end()
    } else if (status === failed) run.end('上次验证失败，可重新验证')
    else return
    hasCreatedValidateTask.value = true
  }

  async function fetchDefaultVerifyUser() {
    const scene = sceneCode.value
    const kind = classifyValidationScene(scene)
    // A scene of kind staff gets its source later, from `prepareStaffVerifySource` or from the
    // user. A record that is already there, such as the one restored by `resumeCheck`, makes the
    // request needless.
    if (!scene || scene === 'customer-intent' || kind === 'staff' || selectedVerifyUser.value) return
    defaultVerifyUserLoading.value = true
    try {
      // For meetings the first entry of the first page is taken, which is undefined when the page
      // is empty. Other scenes ask the server for one sample.
      const option =
        kind === 'meeting'
          ? (await fetchValidationSourcePage(scene, '', 1)).options.at(0)
          : sampleOption(scene, (await validateTemplateOne({ sceneCode: scene })).data)
      // The user may have picked a record meanwhile.
      selectedVerifyUser.value ??= option
    } catch (error) {
      // Logged without a message to the user, who can still pick a record by hand.
      reportError('default check data', error)
    } finally {
      defaultVerifyUserLoading.value = false
    }
  }

  /** Empty when the editor's draft is missing. */
  const page = useLoad(
    async () => {
      // With an id the payload starts as a stub that holds nothing else, and `rebuildPayload` gets
      // the rest from the fetched detail. Without one the editor's stored draft is the base.
      const { id, isCustom } = pageParams
      const stored = id
        ? { savePayload: { templateId: id } as Partial<TemplateSavePayload> }
        : readEffectCheckDraft()
      if (!stored?.savePayload) return undefined
      // The editor's draft may carry an id too. Then the detail is fetched and `isEdit` is true,
      // but the status below stays 0, so `resumeCheck` shows no old result.
      const templateId = firstText(stored.savePayload, 'templateId')
      // Not awaited, as the page can show without the list. It has to be requested before the
      // first check, because `createTask` needs to know what existed by then.
      if (!templateId) void templates.load()
      const detail = templateId ? await fetchTemplateDetail(templateId, isCustom) : {}
      draftFromHistoryId = latestHistoryId(detail)
      // The editor's draft is newer than any check that the server knows.
      const status = id ? Number(detail.draftStatus) || 0 : 0
      const effective = id ? await resolveTemplateDetailData(detail) : detail
      const savePayload = rebuildPayload(stored.savePayload, effective)
      return {
        status,
        effective,
        draft: { savePayload, publishMeta: { isEdit: Boolean(templateId), isCustom } },
      }
    },
    {
      fallbackError: '获取模板详情失败',
      onLoaded({ status, effective, draft }) {
        // The draft comes first because `sceneCode` is computed from it and both calls below read
        // that. `resumeCheck` precedes the default record, which is skipped if a record was
        // restored.
        keepDraft(draft)
        resumeCheck(status, effective)
        void fetchDefaultVerifyUser()
      },
    },
  )

  /** Returns the server's status. */
  async function refreshDraftStatusBeforeValidate({ savePayload, publishMeta }: EffectCheckDraft) {
    // A template that was not stored yet has no status to ask for.
    if (!savePayload.templateId) return TemplateDraftStatus.none
    const detail = await fetchTemplateDetail(savePayload.templateId, publishMeta.isCustom)
    draftFromHistoryId = latestHistoryId(detail)
    return Number(detail.draftStatus) || 0
  }

  const { submit: startValidate, busy: verifying } = useSubmit(async () => {
    // `isOpen` turns false when the page is left, so it is asked again after the requests.
    const isOpen = begin()
    try {
      const draft = cachedDraft.value!
      const status = await refreshDraftStatusBeforeValidate(draft)
      if (!isOpen()) return
      if (status === validating) return showToast('当前模板正在验证中，请稍后重试')
      run.currentDraftStatus = status
      if (sceneCode.value === 'staff-comprehensive-summary')
        selectedVerifyUser.value = prepareStaffVerifySource(selectedVerifyUser.value)
      const payload = buildValidatePayload(draft, selectedVerifyUser.value)
      // This refusal and the one for a running check come before `run.reset()`, so the former
      // result stays on show.
      if (!payload.bizId) return showToast('请先选择验证数据')

      run.reset()
      // A template past `unpublished` with a known history id is checked as a draft based on that
      // history. Otherwise one with an id gets a plain task, and one without an id goes through
      // `createTask`, which creates it.
      const { data } = await (status > unpublished && draftFromHistoryId
        ? createValidateTaskWithDraft({ ...payload, draftFromHistoryId })
        : (payload.templateId ? createValidateTask : createTask)(payload))
      draftFromHistoryId = firstText(data, 'draftFromHistoryId')
      const [taskId, runId, templateId] = ['taskId', 'runId', 'templateId'].map(field =>
        firstText(data, field),
      )
      // Comes before the checks on the ids and on the page, since the request has been accepted by
      // now. The editor has to learn the template id even if the check itself goes no further.
      opener?.emit('draftStored', templateId || payload.templateId)
      if (!taskId || !runId) throw new Error('效果验证任务缺少任务标识')
      // The page was left meanwhile; a check left running would block the next one.
      if (!isOpen()) {
        await terminateValidateTask({ taskId, runId }, { isShowToast: 'none' })
        return opener?.emit('checkEnded')
      }
      analyticsEvents.TemplateCenter.templatePageEffectPreview(draft.savePayload.templateName.trim())
      hasCreatedValidateTask.value = true
      // From here on the draft has an id, so the next check updates this template instead of
      // creating another.
      if (templateId) keepDraft(withId(draft, templateId))
      run.startAnalyzeStream({ taskId, runId })
    } catch (thrown) {
      if (!isOpen()) return
      // The text is set after the run was reset and before it ends. `end` leaves it alone, so the
      // page and the toast show the same words.
      run.analysisText = failureText(thrown, '发起效果验证失败，稍后请重新验证')
      run.end('验证未能开始')
      showToast(run.analysisText)
    }
  })

  // `reactive` unwraps the refs, so users of this object read and write them without `.value`.
  return reactive({
    pageParams,
    page,
    cachedDraft,
    sceneCode,
    selectedVerifyUser,
    defaultVerifyUserLoading,
    hasCreatedValidateTask,
    verifying,
    startValidate,
    templates,
  })
}
export type EffectCheck = ReturnType<typeof useEffectCheck>
