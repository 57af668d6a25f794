import { dayAt, later, minutesAgo } from './time'
import { talks } from './talks'

/** A manager talks a staff member's customers through; the talk is transcribed, then analysed. */
export interface VoiceSession {
  id: string
  /** Whom it is about. */
  userId: string
  managerId: string
  startTime: string
  endTime: string
  state: 'preparing' | 'recording' | 'cancelled' | 'transcribing' | 'processing' | 'success' | 'failed'
  isManual?: boolean
  clientSessionId?: string
  finishRequestId?: string
  /** The uploaded audio; the sample sessions play the sample talk. */
  fileId?: string
  /** Written or edited by a manager. */
  analysis?: { analysisVersion: number; summary: string; improvementSuggestion: string }
}

const { duration } = talks.get('sales-session')
const session = (id: string, startTime: string, state: VoiceSession['state']): VoiceSession => ({
  id,
  userId: '9001',
  managerId: '9002',
  startTime,
  endTime: later(startTime, duration),
  state,
})

export const voiceSessions = {
  all: [
    session('490001', dayAt(-1, '17:30'), 'success'),
    session('490002', minutesAgo(3), 'transcribing'),
    session('490003', dayAt(-5, '18:05'), 'failed'),
  ],
  find(id: unknown) {
    return this.all.find(one => one.id === String(id))
  },
}
