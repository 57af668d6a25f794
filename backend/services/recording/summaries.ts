/*
 * Lists the written summaries of recordings and customers, runs them and takes votes, pins, edits
 * and deletions. Each request first passes one of two rights: reading is open to all to whom a
 * part was shared, while changing needs the recording or its customer. A bizId can be the id of
 * either, so the checks try both. A run takes the one summary that belongs to the record and
 * template, creating it if needed, and its text can then be streamed or fetched again by id.
 */
import { summaryPage, htmlResponse } from '#backend/assets/webPages'
import type { SummaryTab } from '@/api/summaryApi'
import { authorityOf } from '#backend/records/customerRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import { findSummary, startRun, streamOf, summariesOf } from '#backend/records/summaryRuns'
import type { Summary } from '#backend/world/summaries'

const idOf = (value: unknown) => String(value ?? '')

/** The recording's owner, managers, those who may see the customer, and all to whom a part of it was shown. */
function mayRead({ world, user }: Call, bizId: string) {
  // Reading includes everything that changing allows, so a right added to mayChange also opens the
  // list.
  return mayChange({ world, user }, bizId) || world.shares.ofRecording(bizId).length > 0
}

/** To be shown a part of a recording gives no right to run its summaries again or to delete them. */
function mayChange({ world, user }: Pick<Call, 'world' | 'user'>, bizId: string) {
  const recording = world.recordings.find(bizId)
  // Leads from a recording to its customer; if there is none, the bizId itself is tried as a
  // customer's id.
  const customer = world.customers.find(recording?.vorId ?? bizId)
  if (!recording && !customer) return true
  const isOwn = recording && (recording.userId === user.id || world.people.manages(user, recording.estateId))
  return isOwn || Boolean(customer && authorityOf({ user }, customer) !== 'NONE')
}

function asTab(summary: Summary, { user }: Call) {
  // Votes hold other users' ids, so they leave only as counts and the caller's own choice. With
  // two votes of 1 and one of -1, likeCount is 2 and noLikeCount is 1.
  const { votes, pinnedAt, breaks: _, ...shown } = summary
  const count = (vote: number) => [...votes.values()].filter(one => one === vote).length
  return {
    ...shown,
    highlightingContent: '',
    pinned: pinnedAt > 0,
    like: votes.get(user.id) === 1 ? 1 : 0,
    noLike: votes.get(user.id) === -1 ? 1 : 0,
    likeCount: count(1),
    noLikeCount: count(-1),
  } satisfies SummaryTab
}

function listOf(call: Call, bizId: string) {
  if (!mayRead(call, bizId)) refuse('403', '暂无权限查看该录音的总结')
  return summariesOf(bizId).map(summary => asTab(summary, call))
}

/**
 * Enough for reading, voting and pinning. Routes that run, edit or delete must go through
 * changeable instead.
 */
function known(call: Call, id: unknown): Summary {
  const summary = findSummary(id) ?? refuse('404', '总结不存在或已删除')
  if (!mayRead(call, summary.bizId)) refuse('403', '暂无权限操作该总结')
  return summary
}
function changeable(call: Call, id: unknown): Summary {
  const summary = known(call, id)
  return mayChange(call, summary.bizId) ? summary : refuse('403', '暂无权限操作该总结')
}

/** The summary that a template writes of a record: there is one of each. */
function summaryBy(call: Call, bizId: string, templateId: string): Summary {
  const { world, user } = call
  const template = world.templates.find(({ id }) => id === templateId) ?? refuse('404', '模板不存在或已删除')
  if (!mayChange(call, bizId)) refuse('403', '暂无权限分析该录音')
  // An existing summary is used again whoever asks, so a second run adds no second entry, and the
  // name of the first asker stays.
  return (
    summariesOf(bizId).find(one => one.templateId === templateId) ??
    world.summaries.add(bizId, template, { questionUserId: user.id, questionUserName: user.name })
  )
}

/** The web editor brings the user's token in its address. */
function edited(call: Call): Summary {
  const session = call.sessions.find(call.query.token) ?? refuse('401', '登录已失效，请重新登录')
  // The call is copied with the token's owner as its user, so that the rights are checked for that
  // person.
  return changeable({ ...call, user: call.world.people.find(session.userId) ?? call.user }, call.query.id)
}

export default defineService({
  'GET /web/summary': call => htmlResponse(summaryPage(edited(call))),
  'POST /web/summary': call => {
    edited(call).reply = String(call.body.content ?? '')
  },

  'GET /template-center/app/aide/v2/page': call => ({ content: listOf(call, idOf(call.query.bizId)) }),
  'GET /template-center/app/v2/out/page': call => {
    const { bizId, estateId } = call.query
    const { recordings, shares } = call.world
    const recording = recordings.find(bizId)
    // A link to summaries and a shared passage both open this page, but only the first also brings
    // the summaries of the customer.
    const hasSummaries = shares.hasSummariesOf(bizId)
    const isOffered = hasSummaries || shares.ofRecording(bizId).length > 0
    if (!isOffered || recording?.estateId !== estateId) refuse('403', '链接已失效')
    // Summaries of the whole customer are shared by the link of their newest recording.
    const owners = hasSummaries && recording?.vorId ? [bizId, recording.vorId] : [bizId]
    return { content: owners.flatMap(summariesOf).map(summary => asTab(summary, call)) }
  },
  'GET /template-center/api/template/customer-overview/history': call => listOf(call, idOf(call.query.vorId)),
  'GET /template-center/api/template/track/history': call => listOf(call, idOf(call.query.id)),

  'POST /template-center/app/aide/v2/get-answer': call =>
    [call.body.ids ?? []]
      .flat()
      .map(findSummary)
      .filter(summary => summary !== undefined)
      .map(({ id, status, reply }) => ({ id, status, reply })),

  'POST /template-center/api/template/run/create': call =>
    startRun(summaryBy(call, idOf(call.body.bizId), idOf(call.body.ownerId))),
  'POST /template-center/api/template/run/rerun': call => startRun(changeable(call, call.body.historyId)),
  'POST /template-center/api/template/run/stream': ({ body, request }) =>
    streamOf(body.runId, request) ?? refuse('404', '分析任务不存在', { status: 404 }),
  'POST /template-center/app/aide/v2/re-template': call => {
    const { id, templateIds = [] } = call.body
    // The id may be that of a share, which leads to its recording; otherwise it is taken as the
    // record's own.
    const bizId = call.world.shares.find(id)?.recordingId ?? idOf(id)
    for (const templateId of [templateIds].flat()) startRun(summaryBy(call, bizId, idOf(templateId)))
  },

  'GET /template-center/app/aide/v2/history/like': call => {
    const { votes } = known(call, call.query.id)
    const vote = Number(call.query.number) === 1 ? 1 : -1
    // The same vote again takes it back, and the opposite one replaces it, so a user has at most
    // one vote per summary.
    if (votes.get(call.user.id) === vote) votes.delete(call.user.id)
    else votes.set(call.user.id, vote)
  },
  'GET /template-center/app/aide/v2/history/pin': call => {
    // The time of pinning doubles as the flag: 0 means not pinned. It belongs to the summary, so
    // one reader's pin shows for all.
    known(call, call.query.id).pinnedAt = call.query.pinned === 'true' ? Date.now() : 0
  },
  'DELETE /template-center/app/aide/v2/del-aide-history': call =>
    call.world.summaries.remove(changeable(call, call.body.id)),
})
