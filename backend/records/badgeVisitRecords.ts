/** Visits and customers as the badge module's lists show them. */
import type { ArchiveCustomer, BadgeVisit } from '@/qvapp-aicard/api/badgeHome'
import { world } from '../world'
import type { Customer } from '../world/customers'
import { analysisModels } from '../world/models'
import type { Person } from '../world/people'
import type { Visit } from '../world/visits'
import { wholePercent } from './board/figures'
import { faceOf, phoneFor } from './customerRecords'

/** What the models found in a visit's recordings; nothing before they are transcribed. */
export function visitFigures(visit: Visit) {
  const recordings = world.recordings.ofVisit(visit.id)
  const lines = recordings.flatMap(recording => world.recordings.lines(recording))
  // Without lines there are no figures at all, rather than zeros. badgeVisitRow spreads the
  // result, and spreading undefined adds no fields.
  if (!lines.length) return undefined
  // The share of a model's speech items that were hit in at least one of the recordings. An item
  // counts once however many recordings hit it: 3 of 8 items give 37.5, rounded to 38. A model
  // without items gives 0.
  const hitRate = (modelId: string) => {
    const items = world.speechItems.all.filter(({ modelIds }) => modelIds.includes(modelId))
    const hit = items.filter(item =>
      recordings.some(recording => world.speechItems.hits(recording, item).length),
    )
    return wholePercent(hit.length, items.length)
  }
  // The interaction rate counts lines, not speaking time: 30 customer lines out of 120 give 25,
  // however long they are.
  return {
    compRate: hitRate('430001'),
    demandRate: hitRate('430003'),
    hasWarn: analysisModels
      .ofVisit(visit)
      .some(({ id, modelCategory }) => modelCategory === 3 && hitRate(id) > 0),
    interactionRate: wholePercent(lines.filter(({ role }) => role === 'customer').length, lines.length),
  }
}

/**
 * One visit gives 31 and five give 35, where the code stays for customers with more visits.
 */
export const stageOf = (visitCount: number) => 30 + Math.min(visitCount, 5)

function saleUser(id: string) {
  // An id that finds no person yields undefined, so the row then has no saleUser details, although
  // saleId still holds the id.
  const person = world.people.find(id)
  return person && { id, name: person.name, avatar: person.avatar }
}

/**
 * The row depends on who is looking: `user` goes into the phone lookup and decides isShare, so a
 * row built for one person must not be reused for another.
 */
export const archiveCustomerRow = (customer: Customer, user: Person): ArchiveCustomer => ({
  id: customer.aivoiceId,
  vorId: customer.vorId,
  name: customer.name,
  phone: phoneFor(customer, user),
  gender: customer.gender,
  avatar: faceOf(customer),
  lastVisitTime: customer.lastVisitTime,
  visitCount: customer.visitCount,
  cusStatus: stageOf(customer.visitCount),
  intentLevelAi: customer.aiIntentLevel,
  dealStatus: customer.dealStatus,
  isShare: customer.sharedIds.includes(user.id),
  saleId: customer.consultantId,
  saleUser: saleUser(customer.consultantId),
})

/**
 * The visit's customer must exist, since archiveCustomerRow reads its fields at once. visitCount
 * here is this visit's own ordinal, while the nested customer carries the total. hasAudio has
 * three states: undefined while the visit is in service or syncing, then true or false. The seller
 * is the one who received the visit, who may differ from the customer's consultant.
 */
export const badgeVisitRow = (visit: Visit, user: Person): BadgeVisit => ({
  id: visit.id,
  customer: archiveCustomerRow(world.customers.find(visit.vorId)!, user),
  visitTime: visit.startTime,
  visitCount: visit.ordinal,
  visitSpecial: visit.special,
  duration: visit.endTime ? world.visits.duration(visit) : 0,
  hasAudio:
    visit.state === 'IN_SERVICE' || visit.state === 'IN_SYNC' ? undefined : visit.recordingIds.length > 0,
  majorSaleUser: saleUser(visit.userId),
  ...visitFigures(visit),
})
