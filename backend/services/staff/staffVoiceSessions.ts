import type { StaffVoiceRecording, StaffVoiceSessionRecord } from '../../../src/api/staff-voice-session-api'
import { type Call, defineService, refuse } from '#backend/server/service'
import { talks } from '#backend/world/talks'
import { type VoiceSession, voiceSessions } from '#backend/world/voiceSessions'

const path = '/staff/app/sales-center/staff/:userId/detail/voice-sessions/:sessionId'
const talk = talks.get('sales-session')

/** It goes on once somebody looks. */
const followed = new Set<string>()
function follow(session: VoiceSession) {
  if (session.state !== 'transcribing' || followed.has(session.id)) return
  followed.add(session.id)
  setTimeout(() => (session.state = 'processing'), 6000)
  setTimeout(() => (session.state = 'success'), 12_000)
}

function sessionOf({ params, user, session, world }: Call): VoiceSession {
  const found = voiceSessions.find(params.sessionId)
  if (!found || found.userId !== params.userId) refuse('404', '盘销记录不存在')
  if (found.userId !== user.id && !world.people.manages(user, session.estateId))
    refuse('403', '暂无权限查看该盘销记录')
  follow(found)
  return found
}

const isHeard = ({ state }: VoiceSession) => state !== 'transcribing'
const analysisStates = {
  transcribing: undefined,
  processing: 'PROCESSING',
  success: 'SUCCESS',
  failed: 'FAILED',
}

function record(session: VoiceSession): StaffVoiceSessionRecord {
  const { id, userId, startTime, endTime, state } = session
  const isDone = state === 'success'
  return {
    sessionId: id,
    targetStaffUserId: userId,
    sessionType: 'VOICE',
    sessionStatus: isDone ? 'COMPLETED' : state === 'failed' ? 'FAILED' : 'PROCESSING',
    recordStartTime: startTime,
    recordEndTime: endTime,
    asrStatus: isHeard(session) ? 'SUCCESS' : 'PROCESSING',
    failStage: state === 'failed' ? 'AI_ANALYSIS' : null,
    analysis: {
      analysisStatus: analysisStates[state],
      analysisVersion: 1,
      summary: isDone ? talk.summary : '',
      improvementSuggestion: isDone ? talk.next.map((step, index) => `${index + 1}. ${step}`).join('\n') : '',
    },
  }
}

export default defineService({
  [`GET ${path}` as const]: (call: Call) => record(sessionOf(call)),
  [`GET ${path}/recording` as const]: (call: Call): StaffVoiceRecording => {
    const session = sessionOf(call)
    const person = call.world.people.find(session.userId)
    return {
      ...record(session),
      audioDurationMs: talk.duration,
      transcripts: isHeard(session)
        ? talk.lines.map(({ role, text, beginTime, endTime }) => ({
            speakerId: role === 'sale' ? 'speaker-1' : 'speaker-2',
            text,
            beginTime,
            endTime,
          }))
        : [],
      fileId: { id: talk.fileId, url: `/file/storage/${talk.fileId}` },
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
