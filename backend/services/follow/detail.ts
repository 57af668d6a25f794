/*
 * Serves a follow-up's detail and the model analyses that can be started on it. Every call except
 * the permission one goes through requireFollow, which checks access and yields the recording, its
 * list row and its note. The speech items found in that recording are then turned into tags, needs
 * and execution rates, worked out anew on each request. Starting a model records just a time,
 * shared through `starts`, and a model's state is derived from the age of that time.
 */
import type { FollowDetail } from '../../../src/api/follow-detail-api'
import { followRecording } from '#backend/records/trackRecords'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { analysisModels, type Model } from '#backend/world/models'
import type { Recording } from '#backend/world/recordings'
import type { SpeechItem } from '#backend/world/speechItems'
import { summaries } from '#backend/world/summaries'
import { templates } from '#backend/world/templates'
import { requireCustomer } from '../customer/customers'
import { followRows } from '../workbench/search'

/**
 * Chosen once, when the module loads: the first available model of categories 1, 2 and 4. Each
 * category needs one, as the code below uses these models unchecked.
 */
const [talkModel, needsModel, labelModel] = [1, 2, 4].map(category =>
  analysisModels.available().find(({ modelCategory }) => modelCategory === category)!,
)
/**
 * These count as already run on every follow-up, and they are the ones that a reanalysis starts
 * again.
 */
const usualModels = [talkModel, needsModel, labelModel]

/** When each model was last started by hand, by follow-up id. */
const starts = keep('follow analyses', () => new Map<string, Record<string, number>>())

/** Desk staff have no access to follow-ups. */
const codesOf = ({ user, session }: Call) =>
  user.roles[session.estateId] === 'counselor' ? [] : ['app:fl:list', 'app:fl:info', 'app:fl:chat:info']

function requireFollow(call: Call, id: unknown) {
  const { world } = call
  // Comes first, so desk staff get 403 whether or not the follow-up exists. The code below relies
  // on refuse not returning.
  if (!codesOf(call).length) refuse('403', '暂无权限')
  // A customer's sample follow-ups are drawn on first use, and their ids hold the customer's.
  const owner = world.customers.find(`1${String(id).slice(1, 8)}`)
  // The owner's id is 1 followed by characters 1 to 7 of the follow-up's id, so an id starting
  // with 31102001 leads to customer 11102001. The call to ofCustomer is also what draws the
  // samples.
  const follow = owner && world.follows.ofCustomer(owner).find(one => one.id === String(id))
  const recording = follow ? followRecording(follow) : world.recordings.find(id)
  // Recordings of another kind share the lookup and are refused as if they did not exist.
  if (recording?.kind !== 'follow') return refuse('404', '跟进记录不存在')
  const customer = requireCustomer(call, recording.vorId)
  // The row is taken from the customer's follow-up rows and assumed to be there, as the assertion
  // shows.
  const row = followRows(call, customer, world.recordings.ofEstate(customer.estateId)).find(
    ({ lastFollowId }) => lastFollowId === recording.id,
  )!
  return { row, recording, note: follow?.note?.content }
}

/**
 * With messages, counts those that contain at least one of the item's words; a message with two of
 * them counts once. Without messages, the hits come from speechItems.
 */
const hitCount = ({ world }: Call, recording: Recording, item: SpeechItem) =>
  recording.messages
    ? recording.messages.filter(({ text }) => item.words.some(({ ruleValue }) => text.includes(ruleValue)))
        .length
    : world.speechItems.hits(recording, item).length

/**
 * Groups keep the order in which their first items appear, and none is empty.
 */
const groupsOf = (items: SpeechItem[]) =>
  [...new Set(items.map(item => item.group))].map(
    name => [name, items.filter(item => item.group === name)] as const,
  )

function bucketsOf(call: Call, recording: Recording, model: Model) {
  const items = call.world.speechItems.ofModel(model)
  // Counts items that were hit at all, not how often. With 3 of 12 items hit, the rate is 0.25. A
  // model without items gets 0, thanks to the fallback divisor of 1.
  const hit = (some: SpeechItem[]) => some.filter(item => hitCount(call, recording, item)).length
  return {
    executionRate: hit(items) / (items.length || 1),
    modelName: model.modelName,
    modelVersion: model.versionNoText,
    items: groupsOf(items).map(([name, group]) => ({
      key: group[0].id,
      name,
      hit: hit(group),
      executionRate: hit(group) / group.length,
    })),
  }
}

/**
 * A recording without messages gets a summary text from the follow template. With messages, the
 * lines of role 0 are listed, and the note stands in when that role said nothing.
 */
function summaryOf({ id, messages }: Recording, note = '') {
  if (!messages) return summaries.textFor(id, templates.find(({ part }) => part === 'follow')?.id ?? '')
  const said = messages.filter(({ roleKey }) => roleKey === 0).map(({ text }) => `- ${text}`)
  return said.length ? ['## 客户反馈', ...said].join('\n') : note
}

function detailOf(call: Call): FollowDetail {
  const { row, recording, note } = requireFollow(call, call.body.lastFollowId)
  // Takes the three metrics out of the row, so that they appear in their own section and not in
  // base as well.
  const { followFrequency, duration, messagesNumber, ...base } = row
  const found = (model: Model) =>
    call.world.speechItems.ofModel(model).filter(item => hitCount(call, recording, item))
  const [labels, needs] = [found(labelModel), found(needsModel)]
  // The buckets are null when the follow-up has neither duration nor messages, as there is nothing
  // to rate.
  return {
    sections: {
      base,
      metrics: { followFrequency, duration, messagesNumber },
      analysis_summary: { text: summaryOf(recording, note) },
      tags: {
        total: labels.length,
        items: groupsOf(labels).map(([name, group]) => ({ name, values: group.map(item => item.name) })),
      },
      analysis_buckets: duration || messagesNumber ? bucketsOf(call, recording, talkModel) : null,
      needs: { total: needs.length, items: needs.map(({ id, name }) => ({ key: id, speechName: name })) },
    },
    meta: row.followMethod === 0 ? { source: 'work' } : null,
  }
}

/** A started model waits for 2 s, runs for 4 s and then ends; it fails when nothing was said. */
function statusOf({ row, recording }: ReturnType<typeof requireFollow>, model: Model) {
  const started = starts.get(recording.id)?.[model.id]
  // The end state is 3 when there was a call or messages, otherwise 4.
  const outcome = row.duration || row.messagesNumber ? 3 : 4
  // Without a manual start, the usual models show their end state at once and the others 0.
  if (!started) return usualModels.includes(model) ? outcome : 0
  // Derived from the clock on each request, with no timer: 3 s after the start gives 2, and 7 s
  // gives the end state.
  const age = Date.now() - started
  return age < 2000 ? 1 : age < 6000 ? 2 : outcome
}
const requireModel = (id: unknown) =>
  analysisModels.available().find(model => model.id === id) ?? refuse('400', '模型不存在或已停用')

function start(call: Call, models: Model[]) {
  const { id } = requireFollow(call, call.body.followId).recording
  // Starting a model again resets its time, while the times of other models stay.
  starts.set(id, { ...starts.get(id), ...Object.fromEntries(models.map(model => [model.id, Date.now()])) })
}

export default defineService({
  'GET /follow/app/follow/permission': codesOf,
  'POST /follow/app/follow/detail': detailOf,
  'POST /follow/app/follow/detail/section': call => {
    const { recording } = requireFollow(call, call.body.lastFollowId)
    return { sections: { analysis_buckets: bucketsOf(call, recording, requireModel(call.body.modelKey)) } }
  },
  'POST /follow/app/follow/analysis/models': call => {
    const follow = requireFollow(call, call.body.followId)
    const allModes = analysisModels.available().map(model => ({
      modelKey: model.id,
      modelName: model.modelName,
      modelVersion: model.versionNoText,
      status: statusOf(follow, model),
    }))
    // Keeps the models with any state but 0, so those started by hand join the usual ones.
    return { allModes, lastAnalysisModels: allModes.filter(({ status }) => status) }
  },
  'POST /follow/app/follow/analysis/reanalyse': call => start(call, usualModels),
  'POST /follow/app/follow/analysis/models/analyse': call =>
    start(call, (call.body.modelIds ?? []).map(requireModel)),
  'POST /follow/app/follow/analysis/model-execution': call => {
    const { speechItems } = call.world
    const { recording } = requireFollow(call, call.body.followId)
    // dimensionId is the key of a bucket, which is the id of the first item in its group. The item
    // found here leads back to the group's name, and from there to all items that share it.
    const { group } = speechItems.find(call.body.dimensionId) ?? refuse('404', '分析维度不存在')
    return speechItems.all
      .filter(item => item.group === group)
      .map(item => ({
        speedId: item.id,
        speedName: item.name,
        status: hitCount(call, recording, item) ? 3 : 0,
      }))
  },
})
