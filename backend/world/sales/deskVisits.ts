import { type Customer, customers } from '../customers'
import { devices } from '../devices'
import { makeName, makePhone } from '../names'
import { usesSalesModule } from '../organisation'
import type { FollowUp } from '../follows'
import { people } from '../people'
import { chance } from '../random'
import { recordings } from '../recordings'
import { beganAt, later, minute, minutesAgo, stamp } from '../time'
import { type Visit, visits } from '../visits'
import { opportunities } from './opportunities'
import { makeId, perEstate } from './perEstate'
import { reports } from './reports'

/** The desk's record of a visitor. Once a consultant receives them it points to a visit of `world.visits`. */
export interface DeskVisit {
  id: string
  estateId: string
  name: string
  phone: string
  registerAway: '手动登记' | '渠道带看' | '自助登记'
  registerTime: string
  /** The desk clerk and the consultant (`world.people`); empty while there is none. */
  clerkId: string
  consultantId: string
  reportId: string
  /** Saved for later: not yet handed to the consultant. */
  draft: boolean
  /** The record as the desk saved it; its values reach the customer when the reception begins. */
  fields: Record<string, any>
  /** The badge's file, once the running recording is bound. */
  recordName?: string
  /** The follow-up written for this visit. */
  follow?: FollowUp
  customer?: Customer
  visit?: Visit
}

/** 0 pending, 1 waiting for the consultant, 2 being received, 3 done. */
const statusOf = ({ visit, draft, consultantId }: DeskVisit) =>
  visit ? (visit.endTime ? 3 : 2) : draft || !consultantId ? 0 : 1

const desk = perEstate(estateId => ({
  list: [] as DeskVisit[],
  linked: new WeakSet<Visit>(),
  newest: 0,
  clerkId: people.ofEstate(estateId).find(one => one.moduleRoles.includes('ZKY'))?.id ?? '',
}))

function append(estateId: string, sketch: Partial<DeskVisit> & Pick<DeskVisit, 'phone'>): DeskVisit {
  const state = desk(estateId)
  const record: DeskVisit = {
    id: sketch.id ?? makeId(45, estateId, ++state.newest),
    estateId,
    name: '',
    registerAway: '手动登记',
    registerTime: stamp(),
    clerkId: state.clerkId,
    consultantId: '',
    reportId: '',
    draft: false,
    fields: {},
    ...sketch,
  }
  state.list.push(record)
  return record
}

/** A badge wearer's last silent visit has a recording after all, which nobody has bound to it yet. */
function offerRecording(estateId: string) {
  if (!usesSalesModule(estateId)) return
  const silent = visits
    .ofEstate(estateId)
    .filter(({ state, special, endTime }) => state === 'NO_AUDIO' && !special && endTime)
    .filter(({ userId }) => devices.ofUser(userId)?.estateId === estateId)
    .reduce<Visit | undefined>(
      (last, one) => (last && last.startTime > one.startTime ? last : one),
      undefined,
    )
  if (silent)
    recordings.add({
      kind: 'visit',
      estateId,
      userId: silent.userId,
      startTime: silent.startTime,
      endTime: silent.endTime,
      talk: 'short',
    })
}

/** Opening day in one project: more have signed in by themselves than a page of the list holds. */
function seedQueue(estateId: string) {
  const luck = chance(Number(estateId) + 4500)
  for (let at = 0; at < 28; at++)
    append(estateId, {
      id: makeId(45, estateId, 900_001 + at),
      name: makeName(luck).name,
      phone: makePhone(luck),
      registerAway: '自助登记',
      clerkId: '',
      registerTime: minutesAgo(30 + at * 3),
    })
}

/** The visitors who stand at the desk right now. */
const seedWaiting = perEstate(estateId => {
  const luck = chance(Number(estateId) + 45)
  const stranger = () => ({ name: makeName(luck).name, phone: makePhone(luck) })
  const consultantId = people.consultants(estateId)[0]?.id ?? ''
  append(estateId, { ...stranger(), draft: true, registerTime: minutesAgo(26) })
  append(estateId, { ...stranger(), consultantId, registerTime: minutesAgo(6) })
  for (const minutes of [4, 2])
    append(estateId, {
      ...stranger(),
      registerAway: '自助登记',
      clerkId: '',
      registerTime: minutesAgo(minutes),
    })
  if (estateId === '1101') seedQueue(estateId)
  offerRecording(estateId)
})

/** Every visit has a desk record, also those that other services added since the last call. */
function ofEstate(estateId: string): DeskVisit[] {
  seedWaiting(estateId)
  const { list, linked } = desk(estateId)
  const unlinked = visits.ofEstate(estateId).filter(visit => !linked.has(visit))
  const reportIds = new Map(
    unlinked.length ? reports.ofEstate(estateId).map(one => [one.customer, one.id]) : [],
  )
  for (const visit of unlinked) {
    const customer = customers.find(visit.vorId)!
    const reportId = (visit.ordinal === 1 && reportIds.get(customer)) || ''
    linked.add(visit)
    append(estateId, {
      name: customer.name,
      phone: opportunities.phonesOf(opportunities.of(customer))[0] ?? '',
      registerAway: reportId ? '渠道带看' : Number(customer.vorId) % 6 ? '手动登记' : '自助登记',
      registerTime: later(visit.startTime, -3 * minute),
      consultantId: visit.userId,
      reportId,
      customer,
      visit,
    })
  }
  return list
}

/** Sign-in times by consultant id; every third consultant has not signed in yet. The key is "project day". */
const signInsOn = perEstate(key => {
  const [estateId] = key.split(' ')
  const first = beganAt('08:35')
  return new Map(
    people
      .consultants(estateId)
      .filter((_, at) => at % 3 !== 2)
      .map((one, at) => [one.id, stamp(Math.min(first + at * 3 * minute, Date.now()))]),
  )
})
/** Today's. A server that runs overnight begins a new list. */
const signIns = (estateId: string) => signInsOn(`${estateId} ${stamp().slice(0, 10)}`)

export const deskVisits = {
  ofEstate,
  statusOf,
  signIns,
  find: (estateId: string, id: unknown) => ofEstate(estateId).find(one => one.id === String(id)),
  add: append,
  remove(record: DeskVisit) {
    const state = desk(record.estateId)
    state.list = state.list.filter(one => one !== record)
  },
  /** The consultant takes the visitor: a stranger becomes a customer, and the visit begins in both modules. */
  receive(record: DeskVisit): Visit {
    const { estateId, consultantId, name, phone } = record
    const customer = (record.customer ??=
      opportunities.byPhone(estateId, phone)?.customer ??
      customers.add(estateId, { name, phone, consultantId }))
    const opportunity = opportunities.of(customer)
    if (opportunities.stageOf(opportunity) !== 1) opportunities.assign(opportunity, consultantId, '到访分配')
    const report = record.reportId && reports.find(estateId, record.reportId)
    if (report) report.customer = customer
    record.visit ??= visits.add(customer, { startTime: stamp(), state: 'IN_SERVICE', userId: consultantId })
    desk(estateId).linked.add(record.visit)
    return record.visit
  },
}
