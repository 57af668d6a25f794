import { type Customer, customers } from '../customers'
import type { DealApplication } from '@/qvapp-vrz/util/api/dealRecords'
import { chance } from '../random'
import { day, hour, later, minutesAgo, stamp } from '../time'
import { discounts, paymentPlans, usualPlans } from './catalogue'
import { boughtKinds } from '../visitSketches'
import { type House, houses } from './houses'
import { makeId, perEstate } from './perEstate'

/** 40 pledge, 50 subscription, 60 signing. */
export type DealKind = 40 | 50 | 60

/** What is agreed, in an application and in the deal that follows from it. */
export interface DealTerms {
  kind: DealKind
  /** The main buyer first. */
  buyers: Customer[]
  house: House
  consultantId: string
  /** Yuan: the deposit of a pledge, else the price. */
  amount: number
  discountIds: string[]
  planId: string
  /** The last day of a pledge. */
  expireDate?: string
}

export interface Deal extends DealTerms {
  id: string
  time: string
  /** `converted`: the next stage has taken its place. */
  state: 'open' | 'converted' | 'closed'
}

export interface Application extends DealTerms {
  id: string
  time: string
  /** 0 under review, 1 approved, 2 rejected, 3 withdrawn. */
  auditingStatus: 0 | 1 | 2 | 3
  rejectReason: string
  /** The request as the form sent it; absent on sample records. */
  request?: DealApplication
  /** The further houses of an application for several. */
  others?: DealTerms[]
}

const stageTimes = { 40: 'reserveTime', 50: 'subscribeTime', 60: 'signTime' } as const
export const reviewHours = 24
const pledgeDeposit = 100_000

export const discountedPrice = (house: House, discountIds: string[]) =>
  discountIds.reduce((price, id) => {
    const { percent = 0, amount = 0 } = discounts.find(one => one.id === id) ?? {}
    return Math.round((price * (100 - percent)) / 100) - amount
  }, house.totalPrice)

interface Book {
  deals: Deal[]
  byHouse: Map<House, Deal[]>
  applications: Application[]
}

function record(
  book: Book,
  { kind, buyers, house, consultantId, amount, discountIds, planId, expireDate }: DealTerms,
  time: string,
) {
  const id = makeId(48, house.building.estateId, book.deals.length + 1)
  const deal: Deal = {
    kind,
    buyers,
    house,
    consultantId,
    amount,
    discountIds,
    planId,
    expireDate,
    id,
    time,
    state: 'open',
  }
  const earlier = book.byHouse.get(house) ?? []
  for (const one of earlier)
    if (one.state === 'open' && one.kind < kind)
      one.state = one.buyers[0] === buyers[0] ? 'converted' : 'closed'
  // A pledge without a house ends with the buyer's purchase.
  for (const one of book.deals)
    if (kind > 40 && one.kind === 40 && !one.house.id && one.state === 'open' && one.buyers[0] === buyers[0])
      one.state = 'converted'
  book.byHouse.set(house, [...earlier, deal])
  book.deals.push(deal)
  return deal
}

function file(book: Book, terms: DealTerms & Partial<Application>): Application {
  const id = makeId(49, terms.house.building.estateId, book.applications.length + 1)
  const application: Application = { id, time: stamp(), auditingStatus: 0, rejectReason: '', ...terms }
  book.applications.push(application)
  return application
}

const bookOf = perEstate(estateId => {
  const luck = chance(Number(estateId) + 48)
  const book: Book = { deals: [], byHouse: new Map(), applications: [] }
  const forSale = (kind = 'KIND_RESIDENCE') =>
    houses
      .ofEstate(estateId)
      .filter(house => house.hold === 2 && house.building.pushed && house.building.kind === kind)
  const free = luck.some(forSale(), forSale().length)
  function termsFor(customer: Customer) {
    const kind = boughtKinds.get(customer.vorId)
    const house = kind ? forSale(kind).find(one => !one.bundled && !book.byHouse.has(one))! : free.pop()!
    const planId = luck.pick(usualPlans).id
    const discountIds = planId === '6602' ? ['6501', '6502'] : luck.is(0.6) ? ['6501'] : []
    const common = { buyers: [customer], house, consultantId: customer.consultantId }
    return (kind: DealKind): DealTerms =>
      kind === 40
        ? { ...common, kind, amount: pledgeDeposit, discountIds: [], planId: '' }
        : { ...common, kind, amount: discountedPrice(house, discountIds), discountIds, planId }
  }

  const all = customers.usual(estateId)
  function sell(customer: Customer) {
    const terms = termsFor(customer)
    for (const kind of ([40, 50, 60] as const).slice(0, customer.dealStatus)) {
      const time = customer[stageTimes[kind]]
      if (!time) continue
      record(book, terms(kind), time)
      file(book, { ...terms(kind), time, auditingStatus: 1 })
    }
  }
  all.filter(one => one.dealStatus).forEach(sell)
  // One application in each state that has not led to a deal.
  const keen = all.filter(one => one.valid && one.consultantId && !one.dealStatus && one.visitCount > 1)
  const undecided = [
    [50, 0],
    [40, 0],
    [60, 0],
    [50, 2],
    [50, 3],
  ] as const
  undecided.slice(0, keen.length).forEach(([kind, auditingStatus], at) =>
    file(book, {
      ...termsFor(keen[at])(kind),
      time: minutesAgo(40 + at * 170),
      auditingStatus,
      rejectReason: auditingStatus === 2 ? '折扣超出权限，请按最新价格表重新提交' : '',
    }),
  )
  customers
    .ofEstate(estateId)
    .filter(one => one.dealStatus && !all.includes(one))
    .forEach(sell)
  return book
})

const ofHouse = (house: House) => bookOf(house.building.estateId).byHouse.get(house) ?? []

/** The subscription or signing that holds the house while it is reviewed. */
const underReview = (house: House) =>
  bookOf(house.building.estateId).applications.find(
    one =>
      one.auditingStatus === 0 &&
      one.kind >= 50 &&
      (one.house === house || one.others?.some(other => other.house === house)),
  )

/** An application that nobody has reviewed in time counts as rejected. */
function applications(estateId: string) {
  const all = bookOf(estateId).applications
  for (const one of all)
    if (one.auditingStatus === 0 && later(one.time, reviewHours * hour) < stamp())
      Object.assign(one, { auditingStatus: 2, rejectReason: '审核超时' })
  return all
}

function isAvailable({ house, kind, buyers }: DealTerms) {
  const signsOwn =
    kind === 60 &&
    !underReview(house) &&
    ofHouse(house).some(one => one.state === 'open' && one.kind === 50 && buyers.includes(one.buyers[0]))
  return signsOwn || [2, 10].includes(saleStatusOf(house))
}

/** 9 signed, 8 subscribed, 3 while a sale is under review, 10 pledged, else the house's own `hold`. */
function saleStatusOf(house: House): number {
  const kind = Math.max(...ofHouse(house).map(one => (one.state === 'open' ? one.kind : 0)))
  if (kind >= 50) return kind === 60 ? 9 : 8
  if (underReview(house)) return 3
  return kind === 40 && house.hold === 2 ? 10 : house.hold
}

/** The rows of a deal's payment plan. They add up to its price; those that are due count as paid. */
function instalmentsOf(deal: Pick<Deal, 'planId' | 'amount' | 'time'>) {
  const rows = paymentPlans.find(one => one.id === deal.planId)?.rows ?? []
  let [paid, percent] = [0, 0]
  return rows.map(row => {
    percent += row.ratio
    const due = percent < 100 ? Math.round((deal.amount * percent) / 100) : deal.amount
    const sum = row.amount || Math.round((due - paid) * 100) / 100
    paid += sum
    const dueTime = later(deal.time, row.days * day)
    return { ...row, sum, dueTime, paidTime: dueTime <= stamp() ? dueTime : '' }
  })
}

export const deals = {
  ofEstate: (estateId: string) => bookOf(estateId).deals,
  ofCustomer: (customer: Customer) =>
    bookOf(customer.estateId).deals.filter(one => one.buyers.includes(customer)),
  ofHouse,
  saleStatusOf,
  instalmentsOf,
  /** Money received: every paid row of a signing, and the deposit of a subscription. */
  payments: (estateId: string) =>
    bookOf(estateId)
      .deals.filter(deal => deal.state === 'open')
      .flatMap(deal =>
        instalmentsOf(deal)
          .filter(row => row.paidTime && (deal.kind === 60 || row.amount))
          .map(row => ({ deal, name: row.name, amount: row.sum, time: row.paidTime })),
      ),
  applications,
  underReview,
  /** Files an application; undefined when somebody else has the house. */
  apply(terms: DealTerms & Pick<Application, 'request' | 'others'>): Application | undefined {
    if ([terms, ...(terms.others ?? [])].every(isAvailable))
      return file(bookOf(terms.house.building.estateId), terms)
  },
  /** Turns an application under review into a deal, and moves its buyers on in both modules. */
  approve(application: Application): Deal {
    const { kind, buyers, house } = application
    application.auditingStatus = 1
    const deal = record(bookOf(house.building.estateId), application, stamp())
    for (const other of application.others ?? []) record(bookOf(house.building.estateId), other, deal.time)
    for (const buyer of buyers) {
      buyer.dealStatus = Math.max(buyer.dealStatus, (kind - 30) / 10) as Customer['dealStatus']
      buyer[stageTimes[kind]] = buyer.lastEventTime = deal.time
    }
    return deal
  },
}

customers.onMerge((from, into) => {
  const book = bookOf(from.estateId)
  const others = book.applications.flatMap(one => one.others ?? [])
  // Applications come first: a deal shares its list of buyers with the application it came from.
  for (const terms of [...book.applications, ...others, ...book.deals]) {
    const at = terms.buyers.indexOf(from)
    if (at < 0) continue
    if (!terms.buyers.includes(into)) terms.buyers[at] = into
    else {
      terms.buyers.splice(at, 1)
      if ('request' in terms) (terms as Application).request?.customers.splice(at, 1)
    }
  }
})
