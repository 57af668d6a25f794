/*
 * Tries a template's prompt on one record before it is published. Creating a task stores the
 * prompt as the template's draft and starts a named run; the stream route joins that run by name
 * and terminate stops it. The draft's draftStatus carries the progress: 2 while running, 3 with a
 * result, 4 without one, and 1 after a stop. The remaining routes supply sample records, polish a
 * prompt as a stream and describe a photo.
 */
import type { EffectValidatePayload, ValidateTask } from '../../../src/api/template-records'
import { customerRow } from '#backend/records/customerRecords'
import { recordingFileRow } from '#backend/records/recordingFiles'
import { polished, resultOf } from '#backend/records/templates/results'
import { findScene } from '#backend/records/templates/scenes'
import { type Draft, newHistoryId, stateOf } from '#backend/records/templates/store'
import { type Call, defineService, refuse } from '#backend/server/service'
import { eventStream, joinRun, stopRun } from '#backend/server/streams'
import { recordingsSeen } from '../recording/recordings'
import { followRows } from '../workbench/search'
import { checkRunName, templateFor } from './templates'

function createTask(call: Call<EffectValidatePayload>): ValidateTask {
  const { sceneCode, templateConfig, dataSourceList = [], bizId, vorId = '', bizDataSnapshot } = call.body
  const { templateName, content, llm = '', systemLlm } = templateConfig ?? {}
  const known = call.world.templates.find(({ id }) => id === call.body.templateId)
  // The draft is preferred to the published version, so fields left out of the request continue
  // from the latest attempt.
  const before = known && (stateOf(known).draft ?? stateOf(known).published)
  // One check at a time per template. A template that doesn't exist yet has no earlier state and
  // passes.
  if (before?.draftStatus === 2) refuse('400', '当前模板正在验证中，请稍后重试')

  const historyId = newHistoryId()
  // Each source token becomes a line of its own below the prompt: prompt 'A' with tokens x and y
  // is stored as A, [[x]] and [[y]] on three lines. Sources without a token are skipped.
  const tags = dataSourceList.flatMap(({ token }) => (token ? `[[${token}]]` : []))
  // An empty prompt falls back to the earlier one, without the tags, whereas an empty content
  // string is kept because ?? replaces just null and undefined.
  const draft: Draft = {
    ...findScene(sceneCode),
    templateName: templateName ?? before?.templateName,
    content: content ?? before?.content,
    llm: llm ? [llm, ...tags].join('\n') : before?.llm,
    systemLlm,
    level2Type: sceneCode,
    templateConfig,
    dataSourceList,
    bizDataSnapshot,
    historyId,
    draftStatus: 2,
    validationTaskId: `task-${historyId}`,
    validationRunId: `run-${historyId}`,
  }
  // Creates the template if no id was sent, and refuses a missing scene or a blank name. It runs
  // before the draft is stored, so a refused request leaves the earlier draft in place.
  const template = templateFor(call, call.body.templateId, draft)
  stateOf(template).draft = draft

  const text = resultOf(draft, { bizId, vorId, estateId: call.session.estateId })
  // This stream is created for its run, not for its response: the client gets the run id and joins
  // through the stream route, so the body made here is cancelled at once.
  const listener = eventStream(
    async ({ send, type, wait }) => {
      await wait(800)
      await type(text, content => send({ data: { event: 'NODE_MESSAGE', content } }))
      // Written to the same object that was stored as the template's draft, which is how the
      // detail route learns the outcome. Empty text counts as a failed check.
      draft.draftStatus = text ? 3 : 4
      draft.validationResult = { rawResult: text, displayText: text }
      if (text) send({ data: { event: 'COMPLETE' } })
      else send({ event: 'error', data: { message: '这条数据没有可分析的内容，请更换后再试' } })
    },
    { run: checkRunName(draft.validationRunId) },
  )
  // Nobody listens yet.
  void listener.body?.cancel()
  const { validationTaskId: taskId, validationRunId: runId } = draft
  return { taskId, runId, templateId: template.id, draftFromHistoryId: historyId }
}

/** The newest long interview that has a transcript. */
const sampleRecording = (call: Call) =>
  recordingsSeen(call).find(
    one =>
      one.kind === 'visit' && [2, 4].includes(one.status) && one.vorId && /visit|price/.test(one.talk ?? ''),
  )

function sampleNote(call: Call) {
  const recording = sampleRecording(call)
  return recording && recordingFileRow(recording, call.user)
}

export default defineService({
  'POST /template-center/api/template/effect/validate/task/create': createTask,
  'POST /template-center/api/template/effect/validate/task/create-with-draft': createTask,
  'POST /template-center/api/template/effect/validate/task/stream': ({ body, request }) =>
    joinRun(checkRunName(body.runId), request) ?? refuse('404', '验证任务不存在', { status: 404 }),
  'POST /template-center/api/template/effect/validate/task/terminate': ({ body, world }) => {
    // The request carries just a run id, so the drafts of all templates are searched for it.
    const draft = world.templates
      .map(one => stateOf(one).draft)
      .find(one => one?.validationRunId === body.runId)
    // The status returns to 1 if stopRun gives a truthy result and a draft has this run id.
    // stopRun is called first, even when no draft matches.
    if (stopRun(checkRunName(body.runId)) && draft) draft.draftStatus = 1
  },

  'POST /customer/customer/template-validate-one': call => {
    const customer = call.world.customers.find(sampleRecording(call)?.vorId ?? '')
    return customer && customerRow(customer, call.user)
  },
  'POST /follow/bff/followups/customer:list/template-validate-one': call => {
    // Only follow recordings with a talk qualify. The row returned is the one for the first of
    // them, not merely any row of that customer.
    const recordings = recordingsSeen(call).filter(({ kind, talk }) => kind === 'follow' && talk)
    const customer = call.world.customers.find(recordings[0]?.vorId ?? '')
    return (
      customer && followRows(call, customer, recordings).find(row => row.lastFollowId === recordings[0].id)
    )
  },
  'POST /vorane-audio/app/note/template-validate-one': sampleNote,
  'POST /lunex-audio/app/note/template-validate-one': sampleNote,

  'POST /template-center/api/template/prompt/polish/stream': ({ body }) =>
    eventStream(async ({ send, type, wait }) => {
      await wait(600)
      await type(polished(String(body.promptContent ?? '')), content =>
        send({ event: 'chunk', data: { content } }),
      )
      send({ event: 'complete', data: {} })
    }),
  'GET /template-center/photo/describe': ({ query }) =>
    query.url
      ? {
          title: '来访客户登记表',
          context:
            '请按登记表的栏目整理本次接待：\n1. 客户需求：户型、面积、预算\n2. 主要顾虑\n3. 约定的事项\n[[tq:3:5111|林语湖景组团户型手册.pdf]]',
        }
      : refuse('400', '缺少图片地址'),
})
