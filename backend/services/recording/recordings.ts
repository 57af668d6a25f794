/*
 * Decides who may hear a recording and serves its details, transcript and cards accordingly.
 * Colleagues pass as owner or manager, or through their rights to the customer; people outside
 * need a share, or a link to summaries, for the same project. When audioType is '3', the id in a
 * request is that of a share, so the share is looked up first and then leads to its recording and
 * passage. The routes also create shares, count their use and start a transcription, whose status
 * then moves on by timers.
 */
import { audioRecord, pankeCard, transcript, visitCard } from '#backend/records/recordingRecords'
import { authorityOf } from '#backend/records/customerRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import type { Recording } from '#backend/world/recordings'
import type { Share } from '#backend/world/shares'

const isShared = ({ query }: Call) => query.audioType === '3'
/**
 * A share can outlive its recording. Deleted recordings are only flagged, so the lookup still
 * finds them and the flag has to be tested here.
 */
function recordingOf({ world }: Call, share: Share): Recording {
  const recording = world.recordings.find(share.recordingId)!
  return recording.isDeleted ? refuse('404', '录音不存在或已删除') : recording
}
/** A share without an end is of the whole recording. */
const passageOf = (share: Share) => (share.endTime ? share : undefined)

/** A recording, if it is the person's to hear: managers all of the project, others their own. */
export function ownRecording({ user, world }: Call, id: unknown): Recording {
  // Recordings in the recycle bin are still returned, as restoring and deleting them depend on it.
  // Callers that must not touch them have to test isRecycled themselves.
  const recording = world.recordings.find(id)
  if (!recording || recording.isDeleted) return refuse('404', '录音不存在或已删除')
  // The recording's own project decides here, not the one of the session, so a manager can open an
  // id from any project that they manage.
  if (recording.userId !== user.id && !world.people.manages(user, recording.estateId))
    refuse('403', '暂无权限查看该录音')
  return recording
}

/** The project's recordings that the person may hear, newest first; or those in the recycle bin. */
export function recordingsSeen({ user, session, world }: Call, isRecycled = false) {
  const seesAll = world.people.manages(user, session.estateId)
  // Deleted recordings appear in neither list. One that was never recycled may lack the flag,
  // hence Boolean before comparing. Start times are sorted as text, which works as they all share
  // one format with the largest unit first.
  return world.recordings
    .ofEstate(session.estateId)
    .filter(
      one => (seesAll || one.userId === user.id) && !one.isDeleted && Boolean(one.isRecycled) === isRecycled,
    )
    .sort((a, b) => b.startTime.localeCompare(a.startTime))
}

/** Who may see the customer may also hear what was talked about. */
function requireHeard(call: Call, id: unknown): Recording {
  const recording = call.world.recordings.find(id)
  const customer = recording?.isDeleted ? undefined : call.world.customers.find(recording?.vorId)
  // Whatever the customer's rights do not open falls back to ownRecording. That lets owners and
  // managers in and gives the right refusal for a missing, deleted or forbidden recording.
  return recording && customer && authorityOf(call, customer) !== 'NONE' ? recording : ownRecording(call, id)
}
/**
 * The one way in for routes that take either a share's id or a recording's. A followupId goes
 * before the plain id.
 */
const heard = (call: Call) =>
  isShared(call)
    ? recordingOf(call, shareOf(call))
    : requireHeard(call, call.query.followupId ?? call.query.id)
const shareOf = ({ query, world }: Call) => world.shares.find(query.id) ?? refuse('404', '分享已被取消')

/** People without a login hear what was shared with them, and only under the project of the share. */
function heardOutside(call: Call) {
  const { query, world } = call
  const share = isShared(call) ? shareOf(call) : undefined
  const recording = share ? recordingOf(call, share) : world.recordings.find(query.id)
  // A share is an offer in itself. A plain recording id counts only if a link to its summaries was
  // made.
  const isOffered = share || world.shares.hasSummariesOf(query.id)
  // One answer for all cases, so an outsider does not learn whether the recording exists, was
  // never shared or belongs to another project.
  if (!recording || !isOffered || recording.estateId !== query.estateId) refuse('403', '链接已失效')
  return { recording, passage: share && passageOf(share) }
}

const shareCard = (share: Share, { world }: Call) => ({
  remark: share.remark,
  shareUserName: world.people.find(share.userId)?.name ?? '',
  browseNum: share.views,
  receiveNum: share.listens,
})

/** Transcription, then analysis: each takes some seconds, as the page can follow them. */
export function transcribe(recording: Recording) {
  // Set at once, so that a second request finds the status no longer 0 and starts no other timers.
  recording.status = 1
  setTimeout(() => (recording.status = recording.talk ? 3 : 5), 6000)
  // Both timers count from now: the transcript is there after 6 seconds and the analysis after 10,
  // so 4 seconds later. Without a talk the status ends at 5.
  if (recording.talk) setTimeout(() => (recording.status = 4), 10_000)
}

export default defineService({
  'GET /ai-voice/app/audio/info': call => ({
    ...audioRecord(heard(call)),
    ...(isShared(call) && { id: call.query.id }),
  }),
  'GET /ai-voice/app/audio/text': call =>
    transcript(heard(call), isShared(call) ? passageOf(shareOf(call)) : undefined),
  'GET /ai-voice/app/audio/card': call => {
    const { query, user, world } = call
    // Whoever comes by a share gets only the share's card, without the customer's visit.
    if (isShared(call)) return { share: shareCard(shareOf(call), call), visit: null, panke: null }
    const recording = requireHeard(call, query.id)
    const visit = world.visits.find(recording.visitId)
    return {
      share: null,
      visit: visit ? visitCard(visit, user) : null,
      panke: query.audioType === '2' ? pankeCard(recording, user) : null,
    }
  },
  'POST /ai-voice/app/audio/asr': ({ body, world }) => {
    const recording = world.recordings.find(body.id)
    // Only an untouched recording is started; for one that is running or finished the request does
    // nothing.
    if (recording?.status === 0) transcribe(recording)
  },
  'GET /ai-voice/audio/record': () => undefined,
  'GET /follow/app/follow/audio/info': call => audioRecord(heard(call)),
  'GET /follow/app/follow/audio/text': call => transcript(heard(call)),

  // shared passages and summaries
  'POST /ai-voice/app/share/case/create': call => {
    const { body, user, world } = call
    const recording = requireHeard(call, body.audioId)
    // A missing or unreadable time becomes 0. For the end this means no passage, so passageOf then
    // shares the whole recording.
    return world.shares.add({
      recordingId: recording.id,
      userId: user.id,
      remark: String(body.remark ?? ''),
      beginTime: Number(body.beginTime) || 0,
      endTime: Number(body.endTime) || 0,
      shareConfig: String(body.shareConfig ?? ''),
    }).id
  },
  'GET /ai-voice/out/share/case/token': ({ query, world }) =>
    world.shares.find(query.caseShareRecordId)?.token ?? refuse('404', '分享已被取消'),
  'GET /ai-voice/out/share/case/find/token': call => {
    const share = call.world.shares.byToken(call.query.token) ?? refuse('404', '链接已失效')
    const { estateId } = recordingOf(call, share)
    // The tenant is the first two characters of the project: '1101' belongs to '11'.
    return { id: share.id, tenantId: estateId.slice(0, 2), estateId, audioId: share.recordingId }
  },
  'GET /ai-voice/out/share/case/record': ({ query, world, user }) => {
    const share = world.shares.find(query.caseShareRecordId)
    // Counting is a side matter, so a share that is gone is passed over without an error.
    if (!share) return
    share[query.type === '2' ? 'listens' : 'views']++
    // Guests add to the number but leave no name, so the counts can be higher than the lists are
    // long.
    if (user !== world.people.guest) share[query.type === '2' ? 'listenedBy' : 'viewedBy'].push(user.id)
  },
  'GET /ai-voice/share/case/record': ({ query, world, user }) => {
    const share = world.shares.find(query.caseShareRecordId)
    if (!share) return
    share.views++
    share.viewedBy.push(user.id)
  },
  'GET /ai-voice/out/share/case/cut': () => ({}),
  'POST /ai-voice/token/share/base/case/token': call => {
    const { body, world } = call
    const recording = requireHeard(call, body.bizId)
    // The project is the recording's own, since heardOutside later compares the link's project
    // with it.
    const { estateId } = recording
    return world.shares.addSummaries({
      bizId: recording.id,
      tenantId: estateId.slice(0, 2),
      estateId,
      userId: String(body.userId ?? ''),
    }).token
  },
  'GET /ai-voice/out/share/base/case/find/token': ({ query, world }) =>
    world.shares.summariesByToken(query.token) ?? refuse('404', '链接已失效'),
  'GET /ai-voice/out/audio/info': call => audioRecord(heardOutside(call).recording),
  'GET /ai-voice/out/audio/text': call => {
    // An undefined passage gives the whole transcript.
    const { recording, passage } = heardOutside(call)
    return transcript(recording, passage)
  },
  'GET /ai-voice/out/audio/card': call =>
    isShared(call) ? { share: shareCard(shareOf(call), call) } : { share: null },
})
