import { type Customer, customers } from './customers'
import { recordings } from './recordings'
import { type Scene, scenes } from './scenes'
import { later, minute, minutesAgo, msOf } from './time'
import { type Visit, visits } from './visits'

/** A reception as the badge sends it while it runs: a piece a minute, each analysed some seconds later. */
export interface Reception {
  visit: Visit
  scenes: Scene[]
  /** Minutes for which it had run when the world began. */
  age: number
  /** Somebody has started the analysis by hand. */
  isStarted: boolean
  templateId: string
  feedback: { userId: string; fragmentId: string; accuracy: number; errorReason: string }[]
  /** When something was analysed once more (ms), by what it was. */
  redone: Map<string, number>
  lastAsked: number
}

export interface Piece {
  /** Begins with 43, then the visit's number and the place. */
  id: string
  scene: Scene
  startTime: string
  endTime: string
  /** When it arrived (ms). */
  arrived: number
  /** As in the app: 1 being analysed, 2 done, -1 failed, 3 nothing was said. */
  status: 1 | 2 | -1 | 3
}

const second = 1000
const analysisTakes = 12 * second
/** The badge is switched on a little after the welcome. */
const lead = 2 * minute
const mostPieces = 40
/** This piece of a running reception fails until somebody tries it again. */
const failing = 5

const all = new Map<string, Reception>()

const isRunning = ({ visit }: Reception) => visit.state === 'IN_SERVICE'

/** Of an earlier visit there is the whole recording; of one that runs or has just ended only what the badge sent. */
function scenesOf(visit: Visit): Scene[] {
  const talk = recordings.ofVisit(visit.id)[0]?.talk
  if (talk) return scenes.ofTalk(talk)
  if (visit.noAudioReason || visit.special) return []
  return visit.estateId.startsWith('12') ? scenes.ofTalk('consultation') : scenes.pushed
}

const make = (visit: Visit): Reception => ({
  visit,
  scenes: scenesOf(visit),
  age: Math.min(14, Math.round((Date.now() - msOf(visit.startTime)) / minute)),
  isStarted: false,
  templateId: '410011',
  feedback: [],
  redone: new Map(),
  lastAsked: 0,
})

/** A talk that has ended starts again for the next visitor of the page, so that there is always one to follow. */
function renew(reception: Reception) {
  const now = Date.now()
  const isOver = now - msOf(reception.visit.startTime) > lead + (reception.scenes.length + 3) * minute
  if (isRunning(reception) && !reception.visit.isLive && isOver && now - reception.lastAsked > 3 * minute) {
    const startTime = minutesAgo(reception.age)
    const customer = customers.find(reception.visit.vorId)!
    reception.visit.startTime = customer.lastVisitTime = startTime
    if (customer.lastEventTime < startTime) customer.lastEventTime = startTime
    reception.feedback = []
    reception.redone.clear()
  }
}

function of(visit: Visit): Reception {
  const known = all.get(visit.id) ?? make(visit)
  all.set(visit.id, known)
  renew(known)
  return known
}

function statusOf(reception: Reception, scene: Scene, index: number, arrived: number): Piece['status'] {
  const since = Math.max(arrived, reception.redone.get(`piece${index}`) ?? 0)
  if (isRunning(reception) && Date.now() - since < analysisTakes) return 1
  if (!scene.summary) return 3
  return isRunning(reception) && index === failing && since === arrived ? -1 : 2
}

/** What has arrived so far, oldest first. After the talk the customer looks around alone. */
function pieces(reception: Reception): Piece[] {
  const { visit, scenes: told } = reception
  const isWhole = visit.recordingIds.length > 0
  const end = isWhole ? Infinity : visit.endTime ? msOf(visit.endTime) : Date.now()
  const arrived: Piece[] = []
  for (let index = 0; index < (isRunning(reception) ? mostPieces : told.length); index++) {
    const scene = told[index] ?? scenes.quiet((index % 2) * 40_000)
    const startTime = later(visit.startTime, (isWhole ? 0 : lead) + index * minute)
    const endTime = later(startTime, scene.to - scene.from)
    const at = msOf(endTime) + 3 * second
    if (at > end) break
    arrived.push({
      id: `43${visit.id.slice(1)}${String(index).padStart(2, '0')}`,
      scene,
      startTime,
      endTime,
      arrived: at,
      status: statusOf(reception, scene, index, at),
    })
  }
  return arrived
}

const visitOfPiece = (id: unknown) => visits.find(`6${String(id).slice(2, -2)}`)

// More receptions that run at the same time, each with another consultant.
const busy: [consultantId: string, minutes: number, isRepeated?: boolean][] = [
  ['9013', 19],
  ['9014', 4],
  ['9015', 16],
  ['9012', 11, true],
]
const receives = (customer: Customer) => visits.ofCustomer(customer.vorId).at(-1)?.state === 'IN_SERVICE'
for (const [consultantId, minutes, isRepeated] of busy) {
  const own = customers.usual('1101').filter(one => one.consultantId === consultantId)
  const customer = own.findLast(
    one => one.valid && !one.dealStatus && (isRepeated ? one.visitCount === 1 : !one.visitCount),
  )
  if (customer && !own.some(receives))
    visits.add(customer, { startTime: minutesAgo(minutes), state: 'IN_SERVICE' })
}

export const receptions = {
  of,
  pieces,
  isRunning,
  renew: (visit: Visit) => void of(visit),
  running: (estateId: string) =>
    visits
      .ofEstate(estateId)
      .filter(({ state }) => state === 'IN_SERVICE')
      .map(of),
  /** Past receptions that raised an alert, newest first. */
  alerted: (estateId: string) =>
    visits
      .ofEstate(estateId)
      .filter(({ state, id }) => state === 'DONE' && Number(id) % 3 === 0)
      .filter(visit => {
        const talk = recordings.ofVisit(visit.id)[0]?.talk
        return talk && scenes.ofTalk(talk).some(({ tags }) => tags.length)
      })
      .toSorted((a, b) => b.startTime.localeCompare(a.startTime))
      .map(of),
  findPiece(id: unknown) {
    const visit = visitOfPiece(id)
    const reception = visit && of(visit)
    const index = Number(String(id).slice(-2))
    return reception && pieces(reception)[index] && { reception, index }
  },
  /** Analyses it once more: takes some seconds. */
  redo: (reception: Reception, what: string) => void reception.redone.set(what, Date.now()),
  isBusy: (reception: Reception, what: string) => Date.now() - (reception.redone.get(what) ?? 0) < 8 * second,
}
