import { type Customer, customers } from '../customers'
import { follows, type FollowUp, overdueAfter, recycledAfter } from '../follows'
import { people } from '../people'
import { chance } from '../random'
import { day, hour, msOf, stamp } from '../time'
import { salesSketches } from '../visitSketches'
import { channelIds, tagGroups, usualKnowWays } from './catalogue'

/**
 * What only the sales module knows of a customer. Name, first phone, consultant, intent and deal state stay
 * on `Customer`, so both modules see every change.
 */
export interface Opportunity {
  customer: Customer
  /** Further numbers, with the area code in front unless it is 86. */
  otherPhones: string[]
  /** Reported with hidden digits, which nobody has completed yet. */
  hiddenPhone: boolean
  enterprise?: { name: string; creditCode: string }
  /** A `fieldKey` of `certificateTypes`. */
  cardType: number
  cardNo: string
  address: string
  channelId: string
  knowWayId: string
  /** `tagSource` by tag id: 0 set by hand, 2 found in a recording. */
  tags: Record<string, number>
  /** Values of form fields without a column, by field id. */
  fields: Record<string, unknown>
  /** Without a consultant: waits for a manager instead of lying in the public pool. */
  toAssign: boolean
  assignWay: string
  assignTime: string
  /** The consultants before the present one, oldest first. */
  formerAssignments: { userId: string; time: string; way: string }[]
  pinned: boolean
  nextFollow: string
  /** Written in the module. `world.follows` has the calls and chats among them too. */
  followUps: FollowUp[]
  suggestions: { userId: string; time: string; content: string }[]
  exemption?: { userId: string; time: string; reason: string }
  /** Moves to the public pool, oldest first. An empty `userId` means the system. */
  poolMoves: { saleUserId: string; userId: string; time: string; way: string; reason: string }[]
  dustbinMove?: { time: string; way: '手动移入' | '自动移入' }
}

const knowWayIds = usualKnowWays.map(one => one.id)
const tagIds = tagGroups.flatMap(group => group.childrenTags.map(tag => tag.tagId))
const { walkIn, staff, broker, owner, online } = channelIds
const channelMix = [walkIn, walkIn, walkIn, walkIn, staff, staff, broker, broker, owner, online]

function blank(customer: Customer): Opportunity {
  return {
    customer,
    otherPhones: [],
    hiddenPhone: false,
    cardType: 1,
    cardNo: '',
    address: '',
    channelId: walkIn,
    knowWayId: '',
    tags: {},
    fields: {},
    toAssign: false,
    assignWay: '到访分配',
    assignTime: customer.consultantId && customer.createTime,
    formerAssignments: [],
    pinned: false,
    nextFollow: '',
    followUps: [],
    suggestions: [],
    poolMoves: [],
  }
}

function sample(customer: Customer): Opportunity {
  const luck = chance(Number(customer.oppId))
  const one = blank(customer)
  const { estateId, consultantId } = customer
  const managerId = people.ofEstate(estateId).find(person => person.moduleRoles.includes('XSJL'))?.id ?? ''
  const recently = (days: number) =>
    stamp(
      Math.max(
        msOf(customer.createTime),
        Date.now() - luck.between(0, days) * day - luck.between(1, 5) * hour,
      ),
    )

  one.channelId = luck.pick(channelMix)
  one.knowWayId = one.channelId === broker ? '6253' : one.channelId === owner ? '6252' : luck.pick(knowWayIds)
  one.hiddenPhone = one.channelId === broker && !customer.dealStatus && luck.is(0.2)
  one.hiddenPhone ||= customer.phone.includes('*')
  one.assignWay = luck.pick(['到访分配', '到访分配', '管理员分配', '公客池抢客', '顾问自拓'])
  for (let left = luck.between(0, 3); left > 0; left--) one.tags[luck.pick(tagIds)] = luck.is(0.3) ? 2 : 0
  if (luck.is(0.04)) one.otherPhones = [`00852${luck.between(51_000_000, 98_999_999)}`]
  if (customer.dealStatus || luck.is(0.1)) {
    one.cardNo = `330106${luck.between(1968, 1998)}0${luck.between(1, 9)}${luck.between(10, 28)}${luck.between(1000, 9999)}`
    one.address = `杭州市${customer.profile.live_area ?? '西湖区'}文华路 ${luck.between(2, 480)} 号`
  }

  if (!customer.valid) {
    one.dustbinMove = { time: recently(40), way: luck.is(0.7) ? '手动移入' : '自动移入' }
  } else if (!consultantId) {
    one.toAssign = luck.is(0.4)
    const saleUserId = luck.pick(people.settled(estateId))?.id ?? ''
    const move = luck.is(0.5)
      ? { userId: managerId, way: '手动移入', reason: luck.pick(['无意向', '联系方式变更', '已购房']) }
      : { userId: '', way: '逾期回收', reason: `超过 ${recycledAfter} 天未跟进` }
    if (!one.toAssign) one.poolMoves = [{ saleUserId, time: recently(30), ...move }]
  } else {
    one.followUps = follows.ofCustomer(customer).flatMap(({ note }) => note ?? [])
    if (luck.is(0.15))
      one.nextFollow = `${stamp(Date.now() + luck.between(-3, 6) * day).slice(0, 10)} 10:00:00`
    if (luck.is(0.04))
      one.exemption = { userId: managerId, time: recently(20), reason: '客户长期出差，约定回杭后再看房' }
  }
  return one
}

const known = new WeakMap<Customer, Opportunity>()
const startedAt = stamp()

/** Customers whom users added get no made-up history. */
function of(customer: Customer): Opportunity {
  if (!known.has(customer)) {
    const record = customer.createTime >= startedAt ? blank(customer) : sample(customer)
    known.set(customer, Object.assign(record, salesSketches.get(customer.vorId)))
  }
  return known.get(customer)!
}

/** 0 public pool, 1 following, 2 dustbin, 3 to be assigned. */
const stageOf = ({ customer, toAssign }: Opportunity) =>
  !customer.valid ? 2 : customer.consultantId ? 1 : toAssign ? 3 : 0

/** 20 enquiry, 31 first visit, 32 return visit, 40 pledged, 50 subscribed, 60 signed. */
const statusOf = ({ customer }: Opportunity) =>
  customer.dealStatus ? 30 + customer.dealStatus * 10 : [20, 31, 32][Math.min(customer.visitCount, 2)]

const latest = (...times: (string | undefined)[]) =>
  times.reduce<string>((last, time = '') => (time > last ? time : last), '')

const lastFollowTime = (one: Opportunity) =>
  latest(one.followUps.at(-1)?.time, follows.ofCustomer(one.customer).at(-1)?.time)

/** Days until the customer is overdue and until the pool takes them; -1 where that does not apply. */
function dueDays(one: Opportunity) {
  if (stageOf(one) !== 1 || one.exemption || one.customer.dealStatus > 1)
    return { waitExpiredDay: -1, overDay: -1 }
  const contact = latest(lastFollowTime(one), one.customer.lastEventTime, one.assignTime)
  const idle = Math.floor((Date.now() - msOf(contact)) / day)
  return idle > overdueAfter
    ? { waitExpiredDay: -1, overDay: Math.max(0, recycledAfter - idle) }
    : { waitExpiredDay: overdueAfter - idle, overDay: -1 }
}

/** All numbers as the module stores them, the main one first. */
function phonesOf({ customer: { phone, areaCode }, hiddenPhone, otherPhones }: Opportunity) {
  const whole = areaCode === '0086' ? phone : areaCode + phone
  return [hiddenPhone ? customers.maskPhone(phone) : whole, ...otherPhones].filter(Boolean)
}

const ofEstate = (estateId: string) => customers.ofEstate(estateId).map(of)

function endAssignment({ customer, assignTime: time, assignWay: way, formerAssignments }: Opportunity) {
  if (customer.consultantId) formerAssignments.push({ userId: customer.consultantId, time, way })
}

export const opportunities = {
  of,
  ofEstate,
  find(oppId: unknown) {
    const customer = customers.byOpp(oppId)
    return customer && of(customer)
  },
  byPhone: (estateId: string, phone: string) => ofEstate(estateId).find(one => phonesOf(one).includes(phone)),
  stageOf,
  statusOf,
  dueDays,
  lastFollowTime,
  phonesOf,
  addFollowUp(one: Opportunity, followUp: FollowUp) {
    one.followUps.push(followUp)
    follows.write(one.customer, followUp)
    one.customer.lastEventTime = followUp.time
  },
  assign(one: Opportunity, userId: string, assignWay: string) {
    endAssignment(one)
    const sharedIds = one.customer.sharedIds.filter(id => id !== userId)
    Object.assign(one.customer, { consultantId: userId, sharedIds, valid: 1, invalidReason: '' })
    Object.assign(one, {
      assignWay,
      assignTime: stamp(),
      toAssign: false,
      pinned: false,
      dustbinMove: undefined,
    })
  },
  moveToPool(one: Opportunity, move: { userId: string; way: string; reason: string }) {
    endAssignment(one)
    one.poolMoves.push({ ...move, saleUserId: one.customer.consultantId, time: stamp() })
    Object.assign(one.customer, { consultantId: '', valid: 1, invalidReason: '' })
    Object.assign(one, { toAssign: false, pinned: false, exemption: undefined, dustbinMove: undefined })
  },
  moveToDustbin(one: Opportunity, reason = '移入垃圾箱') {
    Object.assign(one.customer, { valid: 0, invalidReason: reason })
    one.dustbinMove = { time: stamp(), way: '手动移入' }
  },
}

const byTime = (a: { time: string }, b: { time: string }) => a.time.localeCompare(b.time)

customers.onMerge((from, into) => {
  const [gone, kept] = [of(from), of(into)]
  kept.tags = { ...gone.tags, ...kept.tags }
  kept.followUps = [...kept.followUps, ...gone.followUps].sort(byTime)
  kept.suggestions = [...kept.suggestions, ...gone.suggestions].sort(byTime)
})
