import { devices } from './devices'
import { type TalkName, talks } from './talks'
import { later } from './time'
import { visits } from './visits'

export interface Recording {
  id: string
  /** Of a visit, a follow-up, a review, a note of the consultant, or a manager's sales review. */
  kind: 'visit' | 'follow' | 'panke' | 'note' | 'sales'
  estateId: string
  userId: string
  vorId: string
  visitId: string
  name: string
  startTime: string
  endTime: string
  /** Length of the sound in ms. */
  duration: number
  /** 0 waiting for transcription, 1 transcribing, 2 transcribed, 3 analysing, 4 analysed, 5 transcription failed, 6 analysis failed. */
  status: 0 | 1 | 2 | 3 | 4 | 5 | 6
  /** The stored file that plays it, and what is said in it; recordings of the user have no talk. */
  fileId: string
  talk?: TalkName
  deviceName: string
  sn: string
  /** The name that somebody gave it. */
  showName?: string
  /** The sales office's cameras ran too. */
  hasVideo?: boolean
  isRecycled?: boolean
  /** In the recording centre: general, meeting, interview, panke-sop, panke-sale. */
  businessScene?: string
  /** Cut off at its beginning, in ms of the talk. */
  cutFrom?: number
  /** A follow-up by messages has these in place of a talk. */
  messages?: Message[]
}

export interface Message {
  role: string
  roleKey: number
  text: string
  /** A moment, not a place in a sound. */
  beginTime: number
  endTime: number
  /** 1 words, 2 a picture, 3 spoken, 4 a file. */
  textType: 1 | 2 | 3 | 4
  fileId?: { name: string; url: string }
}

export type RecordingSketch = Partial<Recording> &
  Pick<Recording, 'kind' | 'estateId' | 'userId' | 'startTime'>

const all = new Map<string, Recording>()
/** Those that belong to no visit, by project. */
const free = new Map<string, Recording[]>()

function add(sketch: RecordingSketch): Recording {
  const talk = sketch.talk && talks.get(sketch.talk)
  const duration = sketch.duration ?? talk?.duration ?? 0
  const recording: Recording = {
    id: `79${String(all.size + 1).padStart(7, '0')}`,
    vorId: '',
    visitId: '',
    name: `录音_${sketch.startTime}`,
    endTime: later(sketch.startTime, duration),
    status: 4,
    fileId: talk?.fileId ?? '',
    deviceName: '智能工牌',
    sn: devices.ofUser(sketch.userId)?.sn ?? '',
    ...sketch,
    duration,
  }
  all.set(recording.id, recording)
  if (recording.visitId) visits.find(recording.visitId)?.recordingIds.push(recording.id)
  else free.set(recording.estateId, [...(free.get(recording.estateId) ?? []), recording])
  return recording
}

export const recordings = {
  add,
  find: (id: unknown) => {
    visits.find(id)
    return all.get(String(id))
  },
  ofVisit: (visitId: string) => (visits.find(visitId)?.recordingIds ?? []).map(id => all.get(id)!),
  ofEstate: (estateId: string) => [
    ...visits.ofEstate(estateId).flatMap(visit => visit.recordingIds.map(id => all.get(id)!)),
    ...(free.get(estateId) ?? []),
  ],
  /** What is said in it: nothing until it is transcribed. */
  lines({ talk, status, cutFrom = 0, duration }: Recording) {
    if (!talk || status < 2 || status === 5) return []
    const { lines, duration: whole } = talks.get(talk)
    if (duration === whole) return lines
    return lines
      .map(line => ({ ...line, beginTime: line.beginTime - cutFrom, endTime: line.endTime - cutFrom }))
      .filter(({ beginTime, endTime }) => beginTime >= 0 && endTime <= duration)
  },
}
