/** Every sales figure counts or sums these rows, so totals, splits, charts, rankings and lists always agree. */
import { type Customer, customers } from '../../../world/customers'
import { people } from '../../../world/people'
import { type Agent, agents } from '../../../world/sales/agents'
import { channelIds } from '../../../world/sales/catalogue'
import { type Deal, type DealKind, deals } from '../../../world/sales/deals'
import { type EstateClue, estateClues } from '../../../world/sales/estateClues'
import { opportunities } from '../../../world/sales/opportunities'
import { type Report, reports } from '../../../world/sales/reports'
import { type Visit, visits } from '../../../world/visits'

/** One clue, report, new customer, visit, deal or payment. */
export interface Fact {
  /** "YYYY-MM-DD HH:mm:ss" */
  time: string
  /** `world.people` and `world.teams`; empty when there is none. */
  consultantId: string
  teamId: string
  /** A leaf of `channels`. */
  channelId: string
  /** Yuan and m²; 0 except for deals and payments. */
  money: number
  area: number
  customer?: Customer
  clue?: EstateClue
  report?: Report
  /** Who reported the customer. */
  agent?: Agent
  visit?: Visit
  deal?: Deal
}

const fact = (
  estateId: string,
  time: string,
  consultantId: string,
  channelId: string,
  more: Partial<Fact>,
): Fact => ({
  time,
  consultantId,
  teamId: people.teamIdIn(consultantId, estateId),
  channelId,
  money: 0,
  area: 0,
  ...more,
})

const agentsById = (estateId: string) => new Map(agents.ofEstate(estateId).map(one => [one.id, one]))

/** Returns a builder of facts that carry the customer's channel and reporting agent. */
function customerFacts(estateId: string) {
  const byId = agentsById(estateId)
  const valid = reports.ofEstate(estateId).filter(one => one.customer && one.verdict !== 'invalid')
  const agentOf = new Map(valid.map(one => [one.customer, byId.get(one.agentId)]))
  return (customer: Customer, time: string, consultantId: string, more?: Partial<Fact>) =>
    fact(estateId, time, consultantId, opportunities.of(customer).channelId, {
      customer,
      agent: agentOf.get(customer),
      ...more,
    })
}

const dealFacts = (kind: DealKind) => (estateId: string) => {
  const make = customerFacts(estateId)
  return deals
    .ofEstate(estateId)
    .filter(deal => deal.kind === kind && deal.state !== 'closed')
    .map(deal =>
      make(deal.buyers[0], deal.time, deal.consultantId, {
        deal,
        money: deal.amount,
        area: deal.house.buildArea,
      }),
    )
}

const sources = {
  clue: (estateId: string) =>
    estateClues
      .ofEstate(estateId)
      .map(clue =>
        fact(estateId, clue.addTime, clue.consultantId, clue.channelId, { clue, customer: clue.customer }),
      ),
  report(estateId: string) {
    const byId = agentsById(estateId)
    return reports.ofEstate(estateId).map(report => {
      const { time, customer } = report
      const agent = byId.get(report.agentId)
      return fact(estateId, time, customer?.consultantId ?? '', agent?.channelId ?? '', {
        report,
        agent,
        customer,
      })
    })
  },
  newCustomer(estateId: string) {
    const make = customerFacts(estateId)
    return customers.ofEstate(estateId).map(one => make(one, one.createTime, one.consultantId))
  },
  visit(estateId: string) {
    const make = customerFacts(estateId)
    return visits.ofEstate(estateId).flatMap(visit => {
      const customer = customers.find(visit.vorId)
      return customer ? make(customer, visit.startTime, visit.userId, { visit }) : []
    })
  },
  pre: dealFacts(40),
  sub: dealFacts(50),
  sign: dealFacts(60),
  payment(estateId: string) {
    const make = customerFacts(estateId)
    return deals
      .payments(estateId)
      .map(({ deal, time, amount }) => make(deal.buyers[0], time, deal.consultantId, { deal, money: amount }))
  },
}

export type FactKind = keyof typeof sources

/** All rows of a kind, of all times. `estateId` is the app's own project id. */
export const factsOf = (estateId: string, kind: FactKind): Fact[] => sources[kind](estateId)

const agentChannels: string[] = [channelIds.staff, channelIds.broker, channelIds.owner]

/** Brought by own channel staff, an agency or an owner, as opposed to an on-site customer. */
export const isFromChannel = (one: Fact) => agentChannels.includes(one.channelId)

/** The furthest stage that the buyer has reached with the house of this deal. */
export const finalKindOf = (deal: Deal) =>
  deals
    .ofHouse(deal.house)
    .filter(one => one.buyers[0] === deal.buyers[0] && one.state !== 'closed')
    .reduce<number>((kind, one) => Math.max(kind, one.kind), deal.kind)
