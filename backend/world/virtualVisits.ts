import { type Customer, customers } from './customers'
import { type Recording, recordings } from './recordings'
import { type TalkName, talks } from './talks'
import { day, later, minute, minutesAgo, msOf, stamp, toMinute } from './time'
import { usualTalk, type Visit, type VisitSketch, visits } from './visits'

/** A reception with the badge. Every visit is one; until a visitor order matches it, `id` and `vorId` are empty. */
export type BadgeReception = Pick<
  Visit,
  | 'id'
  | 'vorId'
  | 'receptionId'
  | 'estateId'
  | 'userId'
  | 'startTime'
  | 'endTime'
  | 'state'
  | 'noAudioReason'
  | 'recordingIds'
  | 'isLive'
  | 'isManualEnd'
  | 'isIgnored'
>

const syncTakes = 2000
const transcriptionTakes = 2000
/** A registered visitor counts as just arrived for this long. */
const arrivalLasts = 30 * minute

const unmatched = new Map<string, BadgeReception>()
/** A matched reception lives on in its visit, which may have had an id of its own. */
const matchedTo = new Map<string, Visit>()
const analysisListeners = new Set<(customer: Customer) => void>()
let newest = 0

const find = (receptionId: unknown): BadgeReception | undefined =>
  unmatched.get(String(receptionId)) ?? matchedTo.get(String(receptionId)) ?? visits.byReception(receptionId)

/** Newest first. */
const ofEstate = (estateId: string): BadgeReception[] =>
  [...visits.ofEstate(estateId), ...[...unmatched.values()].filter(one => one.estateId === estateId)]
    .reverse()
    .sort((a, b) => b.startTime.localeCompare(a.startTime))
const ofUser = (userId: string, estateId: string) => ofEstate(estateId).filter(one => one.userId === userId)

function start(userId: string, estateId: string, startTime = stamp()): BadgeReception {
  const reception: BadgeReception = {
    id: '',
    vorId: '',
    receptionId: `89${String(++newest).padStart(8, '0')}`,
    estateId,
    userId,
    startTime,
    endTime: '',
    state: 'IN_SERVICE',
    noAudioReason: '',
    recordingIds: [],
    isLive: true,
  }
  unmatched.set(reception.receptionId, reception)
  return reception
}

/** The simulated badge hears nothing, so it delivers a sample talk. */
function deliver(reception: BadgeReception, status: 1 | 4, talk?: TalkName) {
  const { estateId, userId, vorId, id: visitId, startTime, endTime } = reception
  talk ??= usualTalk(estateId, visits.find(visitId)?.ordinal ?? 1)
  const recording = recordings.add({
    kind: 'visit',
    estateId,
    userId,
    vorId,
    visitId,
    startTime,
    endTime,
    talk,
    status,
  })
  if (!visitId) reception.recordingIds.push(recording.id)
  reception.state = 'DONE'
  return recording
}

function finishSync(receptionId: string) {
  const reception = find(receptionId)
  if (reception?.state !== 'IN_SYNC') return
  const recording = deliver(reception, 1)
  setTimeout(() => {
    recording.status = 4
    const customer = customers.find(recording.vorId)
    if (!customer) return
    customer.aiIntentLevel ||= talks.intentLevels[recording.talk!] ?? ''
    for (const listener of analysisListeners) listener(customer)
  }, transcriptionTakes)
}

function end(reception: BadgeReception, endTime = stamp()) {
  Object.assign(reception, { state: 'IN_SYNC', endTime })
  setTimeout(() => finishSync(reception.receptionId), syncTakes)
}

/** The visit takes over the reception's times, state and recordings. */
function match(reception: BadgeReception, visit: Visit) {
  unmatched.delete(reception.receptionId)
  matchedTo.set(reception.receptionId, visit)
  const { startTime, endTime, state, isLive, isManualEnd } = reception
  if (!visit.recordingIds.length) visits.reschedule(visit, { startTime, endTime })
  Object.assign(visit, { state, isLive, isManualEnd, noAudioReason: '' })
  for (const id of reception.recordingIds) recordings.bind(recordings.find(id)!, visit)
}

/** Binds a recording by hand; the unmatched reception that made it is matched with it. */
function bindRecording(recording: Recording, visit: Visit) {
  const source = [...unmatched.values()].find(({ recordingIds }) => recordingIds.includes(recording.id))
  if (source) {
    unmatched.delete(source.receptionId)
    matchedTo.set(source.receptionId, visit)
  }
  recordings.bind(recording, visit)
  if (visit.state === 'NO_AUDIO')
    Object.assign(visit, { state: 'DONE', noAudioReason: '', endTime: visit.endTime || stamp() })
}

const covers = ({ startTime, endTime }: BadgeReception, time: string) =>
  startTime <= time && time <= (endTime || stamp())

/** Visitors of the last day who were registered during this reception and have no recording yet. */
const visitorsDuring = (reception: BadgeReception) =>
  visits
    .ofEstate(reception.estateId)
    .filter(
      visit =>
        visit.userId === reception.userId &&
        visit.state === 'NO_AUDIO' &&
        visit.noAudioReason === 'RECEPTION_CONFLICT' &&
        covers(reception, visit.startTime) &&
        Date.now() - msOf(visit.startTime) < day,
    )
    .sort((a, b) => a.startTime.localeCompare(b.startTime))

const isWaiting = ({ state, endTime }: BadgeReception) => state === 'NO_AUDIO' && !endTime

// The consultant's day: a party of three, two visitors in one recording, an arrival, and a forgotten end.
const newcomers = customers
  .usual('1101')
  .filter(one => one.consultantId === '9001' && one.valid && !one.visitCount && !one.dealStatus)
function receive(minutes: number, length: number, sketch: Partial<VisitSketch> = {}) {
  const startTime = minutesAgo(minutes)
  const endTime = length ? later(startTime, length * minute) : ''
  visits.add(newcomers.pop()!, { startTime, endTime, recording: { endTime }, ...sketch })
}
const unrecorded = { state: 'NO_AUDIO', noAudioReason: 'RECEPTION_CONFLICT' } as const
receive(27 * 60, 215)
receive(215, 42)
for (const minutes of [214, 212]) receive(minutes, 40, unrecorded)
receive(160, 70)
receive(125, 35, unrecorded)
receive(3, 0, unrecorded)
for (const [minutes, talk] of [
  [85, 'first-visit'],
  [29 * 60, 'short'],
] as const) {
  const reception = start('9001', '1101', minutesAgo(minutes))
  reception.endTime = later(reception.startTime, 11 * minute)
  deliver(reception, 4, talk)
}

export const virtualVisits = {
  find,
  ofEstate,
  ofUser,
  running: (userId: string, estateId: string) =>
    ofUser(userId, estateId).find(({ state }) => state === 'IN_SERVICE'),
  start,
  end,
  finishSync,
  /** Calls the listener when a customer's newest recording has been analysed. */
  onAnalysed: (listener: (customer: Customer) => void) => void analysisListeners.add(listener),
  match,
  bindRecording,
  visitorsDuring,
  /** Registered, and nobody has started a reception for the visitor. */
  isWaiting,
  arrival: (userId: string, estateId: string) =>
    ofUser(userId, estateId).find(one => isWaiting(one) && Date.now() - msOf(one.startTime) < arrivalLasts),
  /** The unmatched reception that a visitor order belongs to. Orders carry their time to the minute. */
  unmatchedAt(userId: string, estateId: string, time: string) {
    const open = ofUser(userId, estateId).filter(one => !one.id)
    return open.find(one => toMinute(one.startTime) === toMinute(time)) ?? open.find(one => covers(one, time))
  },
}
