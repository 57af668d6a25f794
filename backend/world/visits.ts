import { type Customer, customers, servedBy } from './customers'
import type { Recording } from './recordings'
import { recordingsById, storeRecording } from './recordingStore'
import { chance } from './random'
import { type TalkName, talks } from './talks'
import { later, minute, msOf, stamp } from './time'
import type { Review } from './reviews'
import { answerSketches, visitSketches } from './visitSketches'

/** A reception at the sales office: the visit order, and the badge's reception that belongs to it. */
export interface Visit {
  id: string
  /** The badge's reception (`virtuallyVisitId`). */
  receptionId: string
  vorId: string
  estateId: string
  /** The consultant, and who helped. */
  userId: string
  helperIds: string[]
  /** 1 for the first visit of the customer. */
  ordinal: number
  startTime: string
  /** Empty while the reception runs. */
  endTime: string
  state: 'IN_SERVICE' | 'IN_SYNC' | 'NO_AUDIO' | 'DONE'
  /** Why the recording is missing or incomplete. */
  noAudioReason: '' | 'VISIT_NO_IN_TIME' | 'RECEPTION_CONFLICT' | 'NO_ELECTRICITY' | 'NO_OPEN' | 'CHARGING'
  /** A special visit needs no recording. */
  special: 0 | 1
  specialReason: string
  /** "0": the visitor was no customer. */
  visitType?: string
  /** Why the consultant disagrees with the AI's intent level. */
  intentFeedback?: string
  recordingIds: string[]
  /** Started from the app; the sample receptions begin anew when their talk is over, this one does not. */
  isLive?: boolean
  isManualEnd?: boolean
  /** The consultant does not want it matched to a visit. */
  isIgnored?: boolean
}

export interface VisitSketch extends Partial<Omit<Visit, 'startTime'>> {
  startTime: string
  minutes?: number
  talk?: TalkName
  recording?: Partial<Recording>
  /** Chance for what is left open here. */
  seed?: number
  /** What its review holds already. */
  answers?: Review['fields']
}

const all = new Map<string, Visit>()
const byReception = new Map<string, Visit>()
const byCustomer = new Map<string, Visit[]>()

export function usualTalk(estateId: string, ordinal: number, seed = 1): TalkName {
  if (estateId.startsWith('12')) return 'consultation'
  if (seed % 23 === 0) return 'quiet'
  if (seed % 17 === 0) return 'short'
  return ordinal === 1 ? 'first-visit' : ordinal === 2 ? 'second-visit' : 'price-talk'
}

/** Some badges are switched on late, and some visitors leave early: the recording then lacks a part of the talk. */
function recordedPart(name: TalkName, seed: number): Partial<Recording> {
  const { lines, duration: whole } = talks.get(name)
  const luck = chance(seed + 31)
  const secondAt = (percent: number) => Math.round((whole * percent) / 100_000) * 1000
  const [cutFrom, end] = luck.pick([
    [0, whole],
    [secondAt(3 * luck.between(1, 15)), whole],
    [0, secondAt(3 * luck.between(10, 32))],
  ])
  if (lines.length < 20 || end - cutFrom === whole) return {}
  return { cutFrom, duration: end - cutFrom, fileId: talks.partFile(name, cutFrom, end) }
}

/** Reason and `visitType` of the unrecorded visits that were marked as special. */
const specialVisits = [
  ['老客户', '1'],
  ['拿资料', '1'],
  ['竞品踩盘', '0'],
  ['老客户', '1'],
  ['参加活动', '1'],
  ['不听讲解', '0'],
  ['来访量大来不及接', '1'],
]
function usualSpecial(seed: number): Partial<Visit> {
  if (seed % 26) return {}
  const [specialReason, visitType] = specialVisits[seed % specialVisits.length]
  return { special: 1, specialReason, visitType }
}

function draw(customer: Customer) {
  const sketches = visitSketches.get(customer.vorId)
  if (!sketches) return
  visitSketches.delete(customer.vorId)
  for (const sketch of sketches) add(customer, sketch)
}

function add(
  customer: Customer,
  { minutes = 40, talk, recording, seed = 1, answers, ...sketch }: VisitSketch,
): Visit {
  const ordinal = (byCustomer.get(customer.vorId)?.length ?? 0) + 1
  const number = customer.vorId.slice(1) + ordinal
  const silent = seed % 13 === 0
  const visit: Visit = {
    id: `6${number}`,
    receptionId: `8${number}`,
    vorId: customer.vorId,
    estateId: customer.estateId,
    userId: servedBy(customer),
    helperIds: [],
    ordinal,
    endTime: sketch.state === 'IN_SERVICE' ? '' : later(sketch.startTime, minutes * minute),
    state: silent ? 'NO_AUDIO' : 'DONE',
    noAudioReason: silent ? 'NO_OPEN' : '',
    special: 0,
    specialReason: '',
    recordingIds: [],
    ...usualSpecial(seed),
    ...sketch,
  }
  if (visit.endTime > stamp()) visit.endTime = stamp()
  if (answers) answerSketches.set(visit.id, answers)
  all.set(visit.id, visit)
  byReception.set(visit.receptionId, visit)
  const list = byCustomer.get(visit.vorId)
  if (list) list.push(visit)
  else byCustomer.set(visit.vorId, [visit])
  if (visit.state === 'DONE' && !visit.special) {
    const name = talk ?? usualTalk(customer.estateId, ordinal, seed)
    const stored = storeRecording({
      id: `7${number}`,
      kind: 'visit',
      estateId: visit.estateId,
      userId: visit.userId,
      vorId: visit.vorId,
      visitId: visit.id,
      startTime: visit.startTime,
      talk: name,
      ...(seed > 1 && recordedPart(name, seed)),
      ...recording,
    })
    visit.recordingIds.push(stored.id)
    // The badge records from the welcome to the farewell.
    visit.endTime = stored.endTime
  }
  return visit
}

/** The customer's number stands in the ids of its visits. */
const drawFor = (id: unknown) => {
  const customer = customers.find(`1${String(id).slice(1, 8)}`)
  if (customer) draw(customer)
}

const ofCustomer = (vorId: string) => {
  drawFor(vorId)
  return byCustomer.get(vorId) ?? []
}

const duration = (visit: Visit) => msOf(visit.endTime || stamp()) - msOf(visit.startTime)

/** Numbers a customer's visits by their times: an order may be written days after the visit. */
function arrange(customer: Customer) {
  const list = ofCustomer(customer.vorId).sort((a, b) => a.startTime.localeCompare(b.startTime))
  list.forEach((visit, index) => (visit.ordinal = index + 1))
  customer.visitCount = list.length
  customer.lastVisitTime = list.at(-1)!.startTime
  if (customer.lastEventTime < customer.lastVisitTime) customer.lastEventTime = customer.lastVisitTime
}

export const visits = {
  find: (id: unknown) => {
    drawFor(id)
    return all.get(String(id))
  },
  byReception: (receptionId: unknown) => {
    drawFor(receptionId)
    return byReception.get(String(receptionId))
  },
  ofCustomer,
  ofEstate: (estateId: string) =>
    customers.ofEstate(estateId).flatMap(customer => ofCustomer(customer.vorId)),
  add: (customer: Customer, sketch: VisitSketch) => {
    draw(customer)
    const visit = add(customer, sketch)
    arrange(customer)
    return visit
  },
  reschedule(visit: Visit, times: Pick<Visit, 'startTime' | 'endTime'>) {
    Object.assign(visit, times)
    const customer = customers.find(visit.vorId)
    if (customer) arrange(customer)
  },
  /** In ms. */
  duration,
  /** The length as the customers' cards word it. */
  durationText(visit: Visit) {
    const seconds = Math.floor(duration(visit) / 1000)
    return seconds < 60 ? `${seconds}秒` : `${Math.floor(seconds / 60)}分钟`
  },
}

customers.onMerge((from, into) => {
  const list = [...ofCustomer(into.vorId), ...ofCustomer(from.vorId)]
  for (const visit of list) visit.vorId = into.vorId
  for (const recording of recordingsById.values())
    if (recording.vorId === from.vorId) recording.vorId = into.vorId
  byCustomer.delete(from.vorId)
  byCustomer.set(into.vorId, list)
  if (list.length) arrange(into)
})
