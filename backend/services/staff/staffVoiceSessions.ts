/*
 * Carries a sales voice session from preparation through recording to a finished analysis, and
 * serves the lists, edits and playback around it. Sessions are changed in place in the shared
 * voiceSessions store, so a state set by one route or by a timer is what the next call sees.
 * Routes that name a session go through sessionOf, which checks access and may start the analysis
 * timers, and record turns the stored session into the API shape. A session has to be started
 * before it can be finished, and finishing it makes it eligible for those timers.
 */
import type { StaffVoiceRecording, StaffVoiceSessionRecord } from '../../../src/api/staff-voice-session-api'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { addComment } from '#backend/records/staff/comments'
import { cursorPage, requireStaff } from '#backend/records/staff/access'
import { people } from '#backend/world/people'
import { msOf, stamp } from '#backend/world/time'
import { talks } from '#backend/world/talks'
import { type VoiceSession, voiceSessions } from '#backend/world/voiceSessions'

const base = '/staff/app/sales-center/staff/:userId/detail/voice-sessions'
const path = `${base}/:sessionId`
const talk = talks.get('sales-session')

/** Sessions that are being processed, which begins when somebody opens them. */
const followed = new Set<string>()
/**
 * Timers run from the first time a transcribing session is read, not from the finish call:
 * processing comes after 6 seconds and success after 12. The finish route doesn't start them,
 * because its own sessionOf call runs while the state is still 'recording'. Without the followed
 * set, each poll in the first 6 seconds would queue another pair of timers.
 */
function follow(session: VoiceSession) {
  if (session.state !== 'transcribing' || followed.has(session.id)) return
  followed.add(session.id)
  setTimeout(() => (session.state = 'processing'), 6000)
  setTimeout(() => (session.state = 'success'), 12_000)
}

/**
 * A session that belongs to another staff member than the one in the path gets the same 404 as an
 * unknown id. After that, the staff member concerned and managers of the estate may pass.
 */
function sessionOf({ params, user, session, world }: Call): VoiceSession {
  const found = voiceSessions.find(params.sessionId)
  if (!found || found.userId !== params.userId) refuse('404', '盘销记录不存在')
  if (found.userId !== user.id && !world.people.manages(user, session.estateId))
    refuse('403', '暂无权限查看该盘销记录')
  follow(found)
  return found
}

const isHeard = ({ state }: VoiceSession) => state !== 'transcribing'
/**
 * Transcribing and processing have no entry, so record falls back to 'PROCESSING' for both.
 */
const sessionStatuses: Record<string, string> = {
  preparing: 'PREPARING',
  recording: 'RECORDING',
  cancelled: 'CANCELLED',
  success: 'COMPLETED',
  failed: 'FAILED',
}
/**
 * States without an entry, such as recording, give undefined just as transcribing does: there is
 * no analysis status before processing begins.
 */
const analysisStates: Record<string, string | undefined> = {
  transcribing: undefined,
  processing: 'PROCESSING',
  success: 'SUCCESS',
  failed: 'FAILED',
}

/**
 * The sample summary and suggestions appear once the state is success. The stored analysis is
 * spread last, so edited or manually entered text and its version number replace the sample text
 * and version 1.
 */
function record(session: VoiceSession): StaffVoiceSessionRecord {
  const { id, userId, startTime, endTime, state } = session
  const isDone = state === 'success'
  return {
    sessionId: id,
    targetStaffUserId: userId,
    sessionType: session.isManual ? 'MANUAL' : 'VOICE',
    creatorName: people.find(session.managerId)?.name,
    sessionStatus: sessionStatuses[state] ?? 'PROCESSING',
    recordStartTime: startTime,
    recordEndTime: endTime,
    clientSessionId: session.clientSessionId,
    asrStatus: isHeard(session) ? 'SUCCESS' : 'PROCESSING',
    failStage: state === 'failed' ? 'AI_ANALYSIS' : null,
    analysis: {
      analysisStatus: analysisStates[state],
      analysisVersion: 1,
      summary: isDone ? talk.summary : '',
      improvementSuggestion: isDone ? talk.next.map((step, index) => `${index + 1}. ${step}`).join('\n') : '',
      ...session.analysis,
    },
  }
}

const isOpen = ({ state }: VoiceSession) => state === 'preparing' || state === 'recording'
const durationOf = (session: VoiceSession) => msOf(session.endTime) - msOf(session.startTime)
/**
 * Matches on who started the session, not on whom it is about, so a manager has one open voice
 * session at a time across all staff.
 */
const activeOf = ({ user }: Call) => voiceSessions.all.find(one => one.managerId === user.id && isOpen(one))

/**
 * Listing counts as opening: each submitted session is passed to follow, which ignores those that
 * aren't transcribing. The filter has made a new array, so sorting it leaves the store's order
 * alone. Start times are compared as text, which is right as long as they share one format.
 */
function submittedOf(call: Call) {
  const { id } = requireStaff(call)
  const submitted = voiceSessions.all.filter(
    one => one.userId === id && !isOpen(one) && one.state !== 'cancelled',
  )
  submitted.forEach(follow)
  return submitted.sort((a, b) => b.startTime.localeCompare(a.startTime))
}

/** A repeated client id returns the session that it created. */
function create(call: Call, fields: Partial<VoiceSession>): VoiceSession {
  const { user, body, session } = call
  if (!people.manages(user, session.estateId)) refuse('403', '暂无发起语音盘销权限')
  // This lookup has to come before the check for an active session. Otherwise a repeated prepare
  // call would be refused because of the very session it created. Cancelled sessions are skipped,
  // so their client id can be used again.
  const known = voiceSessions.all.find(
    one => one.clientSessionId === body.clientSessionId && one.state !== 'cancelled',
  )
  if (known) return known
  // Manual entries are exempt, since they are stored as already finished and never occupy the
  // manager's open slot.
  if (!fields.isManual && activeOf(call)) refuse('409', '已有进行中的语音盘销')
  // Ids follow the length of the list: with 3 sessions stored, the next is 490004. That stays
  // unique because sessions are cancelled by state here and not removed, so the list doesn't
  // shrink.
  const id = String(490001 + voiceSessions.all.length)
  voiceSessions.all.push({
    id,
    userId: requireStaff(call).id,
    managerId: user.id,
    startTime: stamp(),
    endTime: stamp(),
    state: 'preparing',
    clientSessionId: body.clientSessionId,
    ...fields,
  })
  return voiceSessions.find(id)!
}

export default defineService({
  'GET /staff/app/sales-center/voice-sessions/active': call => {
    const session = activeOf(call)
    return { hasActiveSession: !!session, session: session && record(session) }
  },
  [`GET ${base}/overview` as const]: (call: Call) => {
    const all = submittedOf(call)
    return {
      totalCount: all.length,
      voiceCount: all.filter(one => !one.isManual).length,
      totalDurationMs: all.reduce((sum, one) => sum + durationOf(one), 0),
    }
  },
  [`POST ${base}/page` as const]: (call: Call) => {
    // The cursor uses the start time, the field submittedOf sorts by; change both together.
    const page = cursorPage(submittedOf(call), call.body, one => one.startTime)
    return { ...page, items: page.items.map(record) }
  },
  [`POST ${base}/prepare` as const]: (call: Call) => record(create(call, {})),
  [`POST ${base}/manual` as const]: (call: Call) => {
    const { summary, improvementSuggestion } = call.body
    return {
      sessionId: create(call, {
        isManual: true,
        state: 'success',
        analysis: { analysisVersion: 1, summary, improvementSuggestion },
      }).id,
    }
  },
  [`POST ${path}/start` as const]: (call: Call) => {
    const session = sessionOf(call)
    // A session that is already recording passes too, and a second start replaces its start time.
    if (!isOpen(session)) refuse('409', '盘销已结束')
    return record(
      Object.assign(session, { state: 'recording', startTime: call.body.recordStartTime.replace('T', ' ') }),
    )
  },
  [`POST ${path}/finish` as const]: (call: Call) => {
    const session = sessionOf(call)
    const { requestId, fileId, recordEndTime } = call.body
    // This must precede the state check. The first finish moves the session to transcribing, so a
    // retry with the same request id would otherwise get a 409 instead of the session.
    if (session.finishRequestId === requestId) return record(session)
    if (session.state !== 'recording') refuse('409', '盘销已结束')
    if (!call.files.find(fileId)) refuse('400', '整场盘销录音文件与当前会话不匹配')
    return record(
      Object.assign(session, {
        state: 'transcribing',
        finishRequestId: requestId,
        fileId,
        endTime: recordEndTime.replace('T', ' '),
      }),
    )
  },
  [`POST ${path}/cancel` as const]: (call: Call) => {
    const session = sessionOf(call)
    // Cancelling a session that has already finished changes nothing and isn't refused.
    if (isOpen(session)) session.state = 'cancelled'
  },
  [`POST ${path}/sync-comment` as const]: (call: Call) => {
    const session = sessionOf(call)
    const { id, userId } = session
    // The text is read through record because session.analysis stays unset until somebody edits it
    // or enters it by hand.
    const { analysis } = record(session)
    addComment(
      call,
      userId,
      {
        content: `盘销总结：${analysis?.summary}\n提升建议：${analysis?.improvementSuggestion}`,
      },
      `session-${id}`,
    )
  },
  [`PUT ${path}/analysis` as const]: (call: Call) => {
    const session = sessionOf(call)
    const { baseAnalysisVersion, summary, improvementSuggestion } = call.body
    // An analysis that nobody has edited counts as version 1, as in record. If two people both
    // load version 1, the first save makes it 2 and the second, still sending 1, is refused.
    if (baseAnalysisVersion !== (session.analysis?.analysisVersion ?? 1))
      refuse('409', '盘销分析已被他人修改，请刷新后重试')
    // The first edit has no stored analysis to start from, so the one the caller was shown serves
    // as the base.
    const before = record(session).analysis as NonNullable<VoiceSession['analysis']>
    session.analysis = applyEdit(before, { summary, improvementSuggestion })
    session.analysis.analysisVersion = baseAnalysisVersion + 1
  },
  [`GET ${path}` as const]: (call: Call) => record(sessionOf(call)),
  [`GET ${path}/recording` as const]: (call: Call): StaffVoiceRecording => {
    const session = sessionOf(call)
    // Sessions without an uploaded file play the sample recording; the transcript lines come from
    // the sample in either case.
    const fileId = session.fileId ?? talk.fileId
    const person = call.world.people.find(session.userId)
    return {
      ...record(session),
      audioDurationMs: durationOf(session),
      transcripts: isHeard(session)
        ? talk.lines.map(({ role, text, beginTime, endTime }) => ({
            speakerId: role === 'sale' ? 'speaker-1' : 'speaker-2',
            text,
            beginTime,
            endTime,
          }))
        : [],
      fileId: { id: fileId, url: `/file/storage/${fileId}` },
      targetStaffName: person?.name,
      targetStaffAvatar: person?.avatar,
      language: '普通话',
    }
  },
  [`POST ${path}/assistant-context` as const]: (call: Call) => {
    const session = sessionOf(call)
    if (session.state !== 'success') refuse('400', '录音分析未完成，暂不能提问')
    return { contextId: `ctx-${session.id}`, defaultQuestion: '这位客户下一步怎么跟进？' }
  },
})
