/*
 * Lists, shows, publishes, restores and deletes templates. The entry in world.templates carries
 * what the list shows, while stateOf gives the versions behind it: original, published and, after
 * a check, a draft. Publishing and restoring both end in release, which drops the draft, replaces
 * the published version and copies its main fields to the list entry so that the two agree. The
 * lookup, creation and run naming here are also used by the checks and alerts services.
 */
import type { TemplateDetail, TemplateSavePayload } from '../../../src/api/template-records'
import { summariesOf } from '#backend/records/summaryRuns'
import { partFor } from '#backend/records/templates/results'
import { findScene, scenes } from '#backend/records/templates/scenes'
import { freeTemplateId, stateOf } from '#backend/records/templates/store'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { stopRun } from '#backend/server/streams'
import type { Template } from '#backend/world/templates'
import { stamp } from '#backend/world/time'

/**
 * Ids are compared as text, so a numeric id in a request body also matches.
 */
export const requireTemplate = ({ world }: Call, id: unknown) =>
  world.templates.find(template => template.id === String(id)) ?? refuse('404', '模板不存在或已删除')

/**
 * Custom templates are open to callers who aren't managers; general ones aren't.
 */
function requireEditable(call: Call, id: unknown) {
  const template = requireTemplate(call, id)
  const isManager = call.world.people.manages(call.user, call.session.estateId)
  return template.isCustom || isManager ? template : refuse('403', '仅管理者可修改通用模板')
}

/** The template that a check or a publication is for; one without an id is created. */
export function templateFor(
  call: Call,
  id: unknown,
  { templateName = '', content, sceneCode }: TemplateDetail,
) {
  // Scene and name are checked before the id is looked at, so an update must send both as well.
  const { level1Type, sceneCode: level2Type } = findScene(sceneCode) ?? refuse('400', '请选择场景')
  if (!templateName.trim()) refuse('400', '请输入模板名称')
  if (id) return requireEditable(call, id)
  const userName = call.user.name
  // A new template starts as custom and unpublished, and release clears the second flag. The id is
  // taken before the push, so reaching the limit leaves the list unchanged.
  const template: Template = {
    id: freeTemplateId() ?? refuse('400', '自定义模板数量已达上限'),
    templateName,
    content,
    level1Type,
    level2Type,
    part: 'reception',
    isCustom: 1,
    isUnpublished: true,
    userName,
    updaterName: userName,
    updateTime: stamp(Date.now()),
  }
  call.world.templates.push(template)
  return template
}

/**
 * Starting, joining and stopping a check must all build the name here, or they would miss each
 * other's run: run-7 becomes 'template check:run-7'.
 */
export const checkRunName = (runId: unknown) => `template check:${runId}`

/**
 * The run is stopped while the draft still holds its id; once the draft is cleared, the id is
 * gone.
 */
function dropDraft(template: Template) {
  const state = stateOf(template)
  stopRun(checkRunName(state.draft?.validationRunId))
  state.draft = undefined
}

/**
 * Needs the object held in the list itself. For a copy, indexOf gives -1, and splice would then
 * take out the last template.
 */
function remove({ world }: Call, template: Template) {
  dropDraft(template)
  world.templates.splice(world.templates.indexOf(template), 1)
}

/**
 * Scenes that aren't listed give undefined, and release assigns that too, which clears the source
 * of a template moved to another scene.
 */
const dataSources: Record<string, string> = { 'real-file-summary': 'logic', 'follow-summary': 'follow' }

/**
 * The detail must name a known scene, because the lookup result is used unchecked.
 */
function release(call: Call, template: Template, detail: TemplateDetail) {
  const state = stateOf(template)
  const { level1Type, sceneCode: level2Type } = findScene(detail.sceneCode)!
  // Has to run before the published version is replaced, since it compares the two prompts.
  // Publishing just a new name leaves the part as it was.
  if (detail.llm !== state.published.llm) template.part = partFor(detail.llm)
  dropDraft(template)
  // The version follows the spread, so it overrides one in the detail: a first publication gets 1,
  // the next 2.
  state.published = { ...detail, version: (state.published.version ?? 0) + 1 }
  Object.assign(template, {
    templateName: detail.templateName,
    content: detail.content ?? '',
    level1Type,
    level2Type,
    dataSource: dataSources[level2Type],
    isUnpublished: false,
    updaterName: call.user.name,
    lastPublishTime: stamp(Date.now()),
  })
}

function publish(call: Call<TemplateSavePayload>) {
  const { templateId, ...payload } = call.body
  if (!payload.llm?.trim()) refuse('400', '请输入提示词')
  // The payload names its scene level2Type, but templateFor and release read sceneCode.
  const sent = { ...payload, sceneCode: payload.level2Type }
  const template = templateFor(call, templateId, sent)
  // The edit goes onto a copy, so release can still compare the new prompt with the published one.
  release(call, template, applyEdit({ ...stateOf(template).published }, sent))
}

function detailOf(call: Call): TemplateDetail {
  const { published, draft } = stateOf(requireTemplate(call, call.query.templateId))
  if (!draft) return { ...published, draftStatus: 0 }
  const { historyId, draftStatus, validationTaskId, validationRunId } = draft
  // A draft that waits to be published is the detail; a checked one has a detail of its own.
  const { templateName, content, llm, templateConfig, dataSourceList, sceneCode, sceneName, level1Type } =
    draft
  const waiting = {
    templateName,
    content,
    llm,
    templateConfig,
    dataSourceList,
    sceneCode,
    sceneName,
    level1Type,
  }
  // Status 1 lays the draft's fields over the published ones. With 2, 3 or 4 the spread of false
  // adds nothing, and the caller gets the published text plus the history id for fetching the
  // draft.
  return {
    ...published,
    ...(draftStatus === 1 && waiting),
    draftStatus,
    latestDraftDetail: { historyId },
    validationTaskId,
    validationRunId,
  }
}

/** The scene of the record that templates are wanted for; undefined in the centre. */
function wantedScene({ query, world }: Call) {
  // The first match wins, so order matters. 'logic' works without a record id, while the other
  // sources need one. The id may belong to a recording or a customer: with no source given, a
  // follow recording leads to 'follow-summary', a customer to 'customer-overview' and anything
  // else to 'note-summary'.
  if (query.dataSource === 'logic') return 'real-file-summary'
  if (!query.bizId) return undefined
  const recording = world.recordings.find(query.bizId)
  if (query.dataSource === 'staff' || recording?.kind === 'sales') return 'staff-voice-summary'
  if (query.dataSource === 'meeting' || recording?.businessScene === 'meeting') return 'meeting-summary'
  if (query.dataSource === 'follow' || recording?.kind === 'follow') return 'follow-summary'
  return world.customers.find(query.bizId) ? 'customer-overview' : 'note-summary'
}

export default defineService({
  'GET /template-center/api/template/list': call => {
    const { bizId, level1Type } = call.query
    const scene = wantedScene(call)
    const used = new Set(bizId ? summariesOf(bizId).map(({ templateId }) => templateId) : [])
    // Without a scene all templates fit, unpublished ones included. For a record, just the
    // published templates of its scene do.
    const fitting = call.world.templates.filter(
      one => !scene || (one.level2Type === scene && !one.isUnpublished),
    )
    const list = fitting
      .filter(template => !level1Type || template.level1Type === level1Type)
      .map(template => {
        // These three fields are taken out so that they don't reach the client.
        const { part: _, isDefault: __, isUnpublished: ___, ...shown } = template
        return { ...shown, isUse: used.has(shown.id), draftStatus: stateOf(template).draft?.draftStatus ?? 0 }
      })
    // The kinds are derived from the templates before the level1Type filter, so choosing one kind
    // doesn't make the others disappear from the choice.
    return {
      customTemplateList: list.filter(({ isCustom }) => isCustom),
      generalTemplateList: list.filter(({ isCustom }) => !isCustom),
      level1List: call.world.templateKinds.filter(({ value }) =>
        fitting.some(one => one.level1Type === value),
      ),
    }
  },
  'POST /template-center/api/template/industry/scene/list': () => scenes,
  'GET /template-center/api/template/customer-intent/level/count/limit': () => ({ minCount: 2, maxCount: 7 }),

  'GET /template-center/api/template/custom/detail': detailOf,
  'GET /template-center/api/template/general/detail': detailOf,
  'GET /template-center/api/template/draft/detail': ({ query, world }) =>
    world.templates.map(one => stateOf(one).draft).find(draft => draft?.historyId === query.historyId) ??
    refuse('404', '草稿不存在或已清除'),

  'POST /template-center/api/template/custom/publish': publish,
  'POST /template-center/api/template/general/publish': publish,
  'POST /template-center/api/template/general/restore-default': call => {
    const template = requireEditable(call, call.body.templateId)
    if (template.isCustom) refuse('400', '自定义模板没有默认配置')
    release(call, template, stateOf(template).original)
    // Must follow release, which may have worked out a new part from the restored prompt.
    template.part = stateOf(template).originalPart
  },
  'POST /template-center/api/template/custom/delete': call => {
    const template = requireTemplate(call, call.body.id)
    if (!template.isCustom || template.isPreset) refuse('400', '预置模板不可删除')
    remove(call, template)
  },
  'POST /template-center/api/template/draft/delete': call => {
    const template = requireEditable(call, call.body.templateId)
    // A template that was never published has nothing but its draft, so it goes as a whole; a
    // published one loses just the draft.
    if (template.isUnpublished) remove(call, template)
    else dropDraft(template)
  },
})
