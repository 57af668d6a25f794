/*
 * Plays the server side of sales sessions in memory. A session goes from PREPARING to RECORDING
 * and ends as PROCESSING or CANCELLED; it stays in the list, which the methods share. Answers pass
 * through `request`, which decides when the work runs, and a finished session hands its file to
 * `receive` under the name that `salesPlace` builds.
 */
import type { StaffVoiceSessionRecord, VoiceSessionFinishRequest } from '@/api/staff-voice-session-api'

type Session = StaffVoiceSessionRecord & { user: string }

export const salesPlace = (user: string, sessionId: unknown) => `sales ${user} ${sessionId}`

/** The server's sales sessions: each user has at most one that is under way. */
export function createSalesServer(
  request: <T>(work: () => T) => Promise<T>,
  currentUser: () => string,
  receive: (place: string, fileId: string) => void,
) {
  const sessions: Session[] = []
  // An unknown id gives undefined, on which starting, finishing or cancelling throws.
  const find = (id: unknown) => sessions.find(({ sessionId }) => sessionId === id)!
  const isUnderWay = ({ sessionStatus }: Session) => /PREPARING|RECORDING/.test(sessionStatus!)
  const answer = <T>(work: () => T) => request(() => ({ code: '0', msg: '', data: work() }))
  return {
    getActiveVoiceSession() {
      const user = currentUser()
      return answer(() => {
        const session = sessions.find(one => one.user === user && isUnderWay(one))
        return { hasActiveSession: !!session, session }
      })
    },
    prepareVoiceSession(targetStaffUserId: string, { clientSessionId }: { clientSessionId: string }) {
      // Read at the call, so a change of user before the work runs does not move the session to
      // somebody else.
      const user = currentUser()
      return answer(() => {
        // A repeated request with the same client id gets the existing session, whatever its
        // status.
        const known = sessions.find(one => one.clientSessionId === clientSessionId)
        if (known) return known
        // Sessions are not removed, so the ids 1, 2, 3 stay unique.
        const sessionId = String(sessions.length + 1)
        sessions.push({ sessionId, user, targetStaffUserId, clientSessionId, sessionStatus: 'PREPARING' })
        return find(sessionId)
      })
    },
    startVoiceSession: (_: string, id: string, { recordStartTime }: { recordStartTime: string }) =>
      answer(() => Object.assign(find(id), { sessionStatus: 'RECORDING', recordStartTime })),
    finishVoiceSession: (_: string, id: string, { fileId }: VoiceSessionFinishRequest) =>
      answer(() => {
        // Checked before the status changes: a second finish, or one after a cancellation,
        // delivers no file.
        if (isUnderWay(find(id))) receive(salesPlace(find(id).user, id), fileId)
        return Object.assign(find(id), { sessionStatus: 'PROCESSING' })
      }),
    cancelVoiceSession: (_: string, id: string) =>
      answer(() => void Object.assign(find(id), { sessionStatus: 'CANCELLED' })),
    // A copy, so later status changes do not alter it.
    getVoiceSession: (_: string, id: string) => answer(() => ({ ...find(id) })),
  }
}
