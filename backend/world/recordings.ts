import { recordingsById, storeRecording } from './recordingStore'
import { type TalkLine, type TalkName, talks } from './talks'
import { msOf } from './time'
import { type Visit, visits } from './visits'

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
  /** Some sentences begin before the one above has ended, and end before it. */
  hasCrosstalk?: boolean
  /** The sales office's cameras ran too. */
  hasVideo?: boolean
  isRecycled?: boolean
  /** Removed from the recycle bin for good. */
  isDeleted?: boolean
  isInvalid?: boolean
  invalidReason?: string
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

/** The lines of recordings that hold only a part of their talk. */
const parts = new Map<string, TalkLine[]>()

/** Recordings that belong to no visit, by project. */
const free = new Map<string, Recording[]>()

function add(sketch: RecordingSketch): Recording {
  const recording = storeRecording(sketch)
  if (recording.visitId) visits.find(recording.visitId)?.recordingIds.push(recording.id)
  else free.set(recording.estateId, [...(free.get(recording.estateId) ?? []), recording])
  return recording
}

/** A recording may serve several visits; it carries the first of them. */
function bind(recording: Recording, visit: Visit) {
  if (!visit.recordingIds.includes(recording.id)) visit.recordingIds.push(recording.id)
  if (recording.visitId) return
  Object.assign(recording, { visitId: visit.id, vorId: visit.vorId })
  const others = (free.get(recording.estateId) ?? []).filter(one => one !== recording)
  free.set(recording.estateId, others)
}

function unbind(recording: Recording, visit: Visit) {
  if (!visit.recordingIds.includes(recording.id)) return
  visit.recordingIds = visit.recordingIds.filter(id => id !== recording.id)
  if (!visit.recordingIds.length) Object.assign(visit, { state: 'NO_AUDIO', noAudioReason: 'NO_OPEN' })
  if (recording.visitId !== visit.id) return
  Object.assign(recording, { visitId: '', vorId: '' })
  free.set(recording.estateId, [...(free.get(recording.estateId) ?? []), recording])
}

/** Every fourth sentence goes on while the next one is said. */
const interrupted = (lines: TalkLine[]) =>
  lines.map((line, at) =>
    at % 4 === 1 && lines[at + 1] ? { ...line, endTime: lines[at + 1].endTime + 400 } : line,
  )

export const recordings = {
  add,
  bind,
  unbind,
  find: (id: unknown) => {
    visits.find(id)
    return recordingsById.get(String(id))
  },
  ofVisit: (visitId: string) => (visits.find(visitId)?.recordingIds ?? []).map(id => recordingsById.get(id)!),
  ofEstate: (estateId: string) => [
    ...new Set(
      visits.ofEstate(estateId).flatMap(visit => visit.recordingIds.map(id => recordingsById.get(id)!)),
    ),
    ...(free.get(estateId) ?? []),
  ],
  /** Calls and chats. */
  followUps: (estateId: string) =>
    (free.get(estateId) ?? []).filter(({ kind, isRecycled }) => kind === 'follow' && !isRecycled),
  /** Where in the sound, in ms, a time of day lies. A sample talk is shorter than its reception and fills it evenly. */
  placeOf({ startTime, endTime, duration }: Recording, time: string) {
    const share = (msOf(time) - msOf(startTime)) / (msOf(endTime) - msOf(startTime))
    return Math.round(Math.min(1, Math.max(0, share)) * duration)
  },
  /** What is said in it: nothing until it is transcribed. */
  lines({ talk, status, cutFrom = 0, duration, hasCrosstalk }: Recording) {
    if (!talk || status < 2 || status === 5) return []
    const { lines, duration: whole } = talks.get(talk)
    if (hasCrosstalk) return interrupted(lines)
    if (duration === whole || !duration) return lines
    const key = `${talk} ${cutFrom} ${duration}`
    if (!parts.has(key))
      parts.set(
        key,
        lines
          .map(line => ({ ...line, beginTime: line.beginTime - cutFrom, endTime: line.endTime - cutFrom }))
          .filter(({ beginTime, endTime }) => beginTime >= 0 && endTime <= duration),
      )
    return parts.get(key)!
  },
}
