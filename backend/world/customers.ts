import { maskPhone, makeName, makePhone } from './names'
import { estates } from './organisation'
import { oddCustomers } from './oddCustomers'
import { people } from './people'
import { makeProfile, predictions, profileFields } from './profile'
import { chance } from './random'
import { sketches } from './stories'
import { beganAt, day, dayAt, hour, minute, msOf, stamp } from './time'
import type { VisitSketch } from './visits'
import type { Opportunity } from './sales/opportunities'
import { boughtKinds, jointSketches, salesSketches, visitSketches } from './visitSketches'

export interface Todo {
  id: string
  linkCode: string
  title: string
  createTime: string
  /** JSON text. */
  params: string
  /** 0 open, 1 done, 2 ignored. */
  status: number
}

/** A person who may buy. The services show parts of this record, under names of their own. */
export interface Customer {
  /** The platform's id; then the ids in the badge, review and second-module services, and the person there. */
  vorId: string
  aivoiceId: string
  pankeId: string
  oppId: string
  cusId: string
  estateId: string
  /** The consultant to whom the customer belongs; empty in the public pool. */
  consultantId: string
  name: string
  phone: string
  areaCode: string
  /** 1 man, 2 woman, 0 not said. */
  gender: 0 | 1 | 2
  avatar: { id: string; url: string }
  createTime: string
  /** "A" to "E", the consultant's and the AI's; empty when not judged. */
  intentLevel: string
  aiIntentLevel: string
  /** 0 none, 1 reserved, 2 subscribed, 3 signed, with the times of the stages. */
  dealStatus: 0 | 1 | 2 | 3
  reserveTime: string
  subscribeTime: string
  signTime: string
  valid: 0 | 1
  invalidReason: string
  /** People who follow the customer. */
  followerIds: string[]
  /** People with whom the customer is shared. */
  sharedIds: string[]
  /** Visits so far, and the start of the last one. */
  visitCount: number
  lastVisitTime: string
  /** The last contact of any kind. */
  lastEventTime: string
  /** By the codes of `profileFields`. */
  profile: Record<string, string>
  describe: string
  predict: { categoryId: string; categoryName: string } | null
  serviceScore: number
  todos: Todo[]
}

export const openTodos = (customer: Customer): Todo[] => customer.todos.filter(todo => todo.status === 0)

/** Who receives and calls the customer: the owner, or for the public pool the project's first consultant. */
export const servedBy = ({ consultantId, estateId }: Customer) =>
  consultantId || people.consultants(estateId)[0].id

export type CustomerSketch = Partial<Omit<Customer, 'visitCount'>> & {
  visits?: VisitSketch[]
  /** What the sales module knows. */
  sales?: Partial<Opportunity>
  /** The kind of building in which the customer has bought something. */
  bought?: 'KIND_CARPORT' | 'KIND_COMMERCIAL'
  /** The name of the main customer of the joint group. */
  buysWith?: string
}

/** How many customers each project has; the second one shows how lists feel at scale. */
const counts: Record<string, number> = { '1101': 320, '1102': 10_000, '1103': 24, '1201': 260, '1202': 90 }

/** How many of them came today, where no story tells of the day. */
const arrivals: Record<string, number> = { '1102': 40, '1201': 8, '1202': 4 }

const longestTalk = 11 * minute

/** The two digits that tell a project within longer ids. */
export const estateCode = (estateId: string) => `${Number(estateId[1]) - 1}${estateId[3]}`
const codes = new Map(estates.map(estate => [estateCode(estate.id), estate.id]))

const byEstate = new Map<string, Customer[]>()
const byVorId = new Map<string, Customer>()
type MoveRecords = (from: Customer, into: Customer) => void
const recordMovers: MoveRecords[] = []
/** Numbers given so far, by project: that of a customer who is gone is not given again. */
const newest = new Map<string, number>()

function nextNumber(estateId: string) {
  const number = (newest.get(estateId) ?? 0) + 1
  newest.set(estateId, number)
  return number
}

/** The odd customers have numbers of their own, so that theirs and the others' stay when some are added. */
const firstOdd = 90_001
const isOdd = ({ vorId }: Customer) => Number(vorId.slice(3)) >= firstOdd

function add(
  list: Customer[],
  estateId: string,
  { visits = [], sales, bought, buysWith, ...sketch }: CustomerSketch,
  number = nextNumber(estateId),
): Customer {
  const rest = estateCode(estateId) + String(number).padStart(5, '0')
  const customer: Customer = {
    vorId: `1${rest}`,
    aivoiceId: `2${rest}`,
    pankeId: `3${rest}`,
    oppId: `4${rest}`,
    cusId: `5${rest}`,
    estateId,
    consultantId: '',
    name: '',
    phone: '',
    areaCode: '0086',
    gender: 0,
    avatar: { id: '', url: '' },
    createTime: stamp(),
    intentLevel: '',
    aiIntentLevel: '',
    dealStatus: 0,
    reserveTime: '',
    subscribeTime: '',
    signTime: '',
    valid: 1,
    invalidReason: '',
    followerIds: [],
    sharedIds: [],
    visitCount: visits.length,
    lastVisitTime: visits.length ? visits[visits.length - 1].startTime : '',
    lastEventTime: '',
    profile: {},
    describe: '',
    predict: null,
    serviceScore: 0,
    todos: [],
  }
  Object.assign(customer, sketch)
  customer.lastEventTime ||=
    customer.signTime || customer.subscribeTime || customer.reserveTime || customer.createTime
  if (customer.lastEventTime < customer.lastVisitTime) customer.lastEventTime = customer.lastVisitTime
  list.push(customer)
  byVorId.set(customer.vorId, customer)
  if (visits.length) visitSketches.set(customer.vorId, visits)
  if (sales) salesSketches.set(customer.vorId, sales)
  if (bought) boughtKinds.set(customer.vorId, bought)
  if (buysWith) jointSketches.set(customer.vorId, buysWith)
  return customer
}

/** Small projects need a larger share of buyers, or most of their consultants would sell nothing in a month. */
function moreDeals(estateId: string, seed: number, share: number): 0 | 1 | 2 | 3 {
  const luck = chance(seed + 17)
  return counts[estateId] < 1000 && luck.is(share) ? luck.pick([1, 2, 3, 3, 3]) : 0
}

/** The latest time of a sample deal: yesterday evening, or today when a week or month begins, so that it has figures. */
function newestDeal(today: number) {
  const date = new Date(today)
  return date.getDay() === 1 || date.getDate() === 1 ? beganAt('10:00') : today - 7 * hour
}

/** One of the many: enough to fill lists and boards truthfully, without a story of its own. */
function makeOne(estateId: string, seed: number, consultantIds: string[], today: number): CustomerSketch {
  const luck = chance(Number(estateId) * 100_000 + seed)
  const consultantId = luck.is(0.03)
    ? ''
    : consultantIds[luck.is(0.3) ? 0 : luck.between(0, consultantIds.length - 1)]
  const visitCount = [0, 0, 1, 1, 1, 1, 2, 2, 3, 5][luck.between(0, 9)]
  const clock = () => luck.between(9 * 60 + 20, 17 * 60 + 40) * minute
  // Recent days are fuller than old ones.
  let back = Math.floor(luck.next() ** 2 * 180) + 1
  // The oldest quarter is spread over the rest of the year.
  if (back > 100) back += Math.floor((back - 100) * 2.3)
  // In the large project yesterday alone would have hundreds.
  if (back === 1 && counts[estateId] > 1000) back += seed % 30
  const visits: VisitSketch[] = []
  for (let visit = 0; visit < visitCount && back > 0; visit++) {
    visits.push({
      startTime: stamp(today - back * day + clock()),
      minutes: luck.between(12, 95),
      seed: luck.between(0, 999),
    })
    back -= luck.between(3, 24)
  }
  const created = visits.length ? visits[0].startTime : stamp(today - back * day + clock())
  const level = luck.is(0.15) ? '' : luck.pick([...'AABBBCCCCCDDDE'])
  const deal =
    visits.length > 1 && 'AB'.includes(level) && level && luck.is(0.35)
      ? (luck.between(1, 3) as 1 | 2 | 3)
      : moreDeals(
          estateId,
          seed,
          visits.length && level < 'D' ? (consultantId === consultantIds[0] ? 0.15 : 0.4) : 0,
        )
  const dealTime = (stage: number) =>
    deal >= stage
      ? stamp(Math.min(newestDeal(today), Date.parse(visits.at(-1)!.startTime) + stage * day))
      : ''
  const valid = luck.is(0.06) && !deal ? 0 : 1
  const known = visits.length ? 0.75 : 0.3
  const { name, gender } = makeName(luck)
  return {
    name,
    gender,
    phone: makePhone(luck),
    estateId,
    consultantId,
    createTime: created,
    intentLevel: level,
    aiIntentLevel: visits.length ? (luck.is(0.7) ? level : luck.pick([...'ABCD'])) : '',
    dealStatus: deal,
    reserveTime: dealTime(1),
    subscribeTime: dealTime(2),
    signTime: dealTime(3),
    valid,
    invalidReason: valid ? '' : luck.pick(['已在他处购买', '电话空号', '同行踩盘', '暂无购买计划']),
    followerIds: consultantId && luck.is(0.12) ? [consultantId] : [],
    profile: makeProfile(luck, estateId, known),
    // Clinics have no predicted customer types.
    predict:
      visits.length && luck.is(0.6) ? luck.pick(estateId.startsWith('12') ? [null] : predictions) : null,
    serviceScore: visits.length && luck.is(0.8) ? luck.between(58, 97) : 0,
    visits,
  }
}

/** When people came today, the latest first. Their talks are over; only just after midnight they are still there. */
function arrivalTimes(most: number) {
  const now = Date.now()
  const opening = beganAt('09:00')
  const latest = Math.min(msOf(dayAt(0, '17:40')), now - (now - opening < 15 * minute ? minute : longestTalk))
  const pause = Math.min(11 * minute, Math.max(4 * minute, (latest - opening) / most))
  return Array.from({ length: most }, (_, at) => latest - at * pause).filter(time => time >= opening)
}

/** Every fourth is new and has not visited yet; the others come for their first or their next visit. */
function comeToday(sketch: CustomerSketch, place: number, time: number): CustomerSketch {
  const startTime = stamp(time)
  const visit: VisitSketch =
    Date.now() - time < longestTalk
      ? { startTime, state: 'IN_SERVICE' }
      : { startTime, minutes: 15 + place, seed: place }
  const visits = place % 4 ? [...(sketch.visits ?? []), visit] : undefined
  const createTime = visits?.[0].startTime ?? startTime
  return { ...sketch, visits, createTime, dealStatus: 0, reserveTime: '', subscribeTime: '', signTime: '' }
}

/** All customers of a project, made when it is first asked for. */
function ofEstate(estateId: string): Customer[] {
  const known = byEstate.get(estateId)
  if (known) return known
  const list: Customer[] = []
  byEstate.set(estateId, list)
  for (const sketch of sketches[estateId] ?? []) add(list, estateId, sketch)
  const consultantIds = people.settled(estateId).map(person => person.id)
  const today = new Date().setHours(0, 0, 0, 0)
  const count = counts[estateId] ?? 0
  const times = arrivalTimes(arrivals[estateId] ?? 0)
  while (list.length < count) {
    const sketch = makeOne(estateId, list.length, consultantIds, today)
    const place = list.length - count + times.length
    add(list, estateId, place < 0 ? sketch : comeToday(sketch, place, times[place]))
  }
  for (const [at, sketch] of (oddCustomers[estateId] ?? []).entries())
    add(list, estateId, sketch, firstOdd + at)
  return list
}

const find = (id: unknown): Customer | undefined => {
  const text = String(id ?? '')
  const estateId = codes.get(text.slice(1, 3))
  if (text.length !== 8 || !estateId) return undefined
  ofEstate(estateId)
  return byVorId.get(`1${text.slice(1)}`)
}
const findAs = (first: string) => (id: unknown) => (String(id)[0] === first ? find(id) : undefined)

export const customers = {
  ofEstate,
  /** All but the odd ones: those for whom the sample project's other random records are drawn. */
  usual: (estateId: string) => ofEstate(estateId).filter(one => !isOdd(one)),
  /** Those that a person may see in a project: managers all, others their own and what is shared with them. */
  seenBy: (userId: string, estateId: string) => {
    const person = people.find(userId)
    const all = ofEstate(estateId)
    if (!person) return []
    return people.manages(person, estateId)
      ? all
      : all.filter(one => one.consultantId === userId || one.sharedIds.includes(userId))
  },
  find: findAs('1'),
  byAivoice: findAs('2'),
  byPanke: findAs('3'),
  byOpp: findAs('4'),
  byCus: findAs('5'),
  byPhone: (estateId: string, phone: unknown) =>
    ofEstate(estateId).find(one => one.phone === String(phone).replace(/\s/g, '')),
  add: (estateId: string, sketch: CustomerSketch) => add(ofEstate(estateId), estateId, sketch),
  remove(customer: Customer) {
    const list = ofEstate(customer.estateId)
    if (list.includes(customer)) list.splice(list.indexOf(customer), 1)
    byVorId.delete(customer.vorId)
  },
  /** Registers how one kind of record moves to the remaining customer when two are merged. */
  onMerge: (move: MoveRecords) => void recordMovers.push(move),
  /** `from` is deleted; `into` keeps its own facts and receives the records of both. */
  merge(from: Customer, into: Customer) {
    for (const move of recordMovers) move(from, into)
    // The grade stays as it is, and a memo brings its own reminder.
    const moved = from.todos.filter(
      ({ linkCode }) => !['customer_intent_pending_confirm', 'memo_reminder'].includes(linkCode),
    )
    for (const todo of moved)
      todo.params = todo.params.replaceAll(from.vorId, into.vorId).replaceAll(from.aivoiceId, into.aivoiceId)
    into.todos.push(...moved)
    if (from.dealStatus > into.dealStatus) {
      const { dealStatus, reserveTime, subscribeTime, signTime } = from
      Object.assign(into, { dealStatus, reserveTime, subscribeTime, signTime })
    }
    if (from.lastEventTime > into.lastEventTime) into.lastEventTime = from.lastEventTime
    customers.remove(from)
  },
  /** The ids in the other services, as the customer's record carries them. */
  mappingList: (one: Customer) => [
    { trace: 'aivoice', bid: one.aivoiceId },
    { trace: 'panke', bid: one.pankeId },
    { trace: 'third', bid: one.oppId },
  ],
  maskPhone,
  profileFields,
}
