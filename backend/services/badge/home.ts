/*
 * Lists visits and customers for the badge app, filtered, newest first and in pages. Each list
 * starts from what the user may see, runs every entry through one predicate made of small tests,
 * then sorts, and builds rows for the requested page alone. The tests take their values as
 * functions, so figures that need further lookups are worked out just when a filter asks for them.
 * The portrait tree sent to the app and the portrait filters share one source, which keeps their
 * ids equal.
 */
import { archiveCustomerRow, badgeVisitRow, stageOf, visitFigures } from '#backend/records/badgeVisitRecords'
import { type Call, defineService, paged } from '#backend/server/service'
import { world } from '#backend/world'
import type { Customer } from '#backend/world/customers'
import { profileFields } from '#backend/world/profile'
import { minute } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'

type Filter = Record<string, any>

/** An empty filter lets everything pass; otherwise one of the values has to be among the wanted. */
function passes(wanted: unknown, values: () => unknown) {
  // A single value and a list are treated alike, and empty strings are dropped: ['', 2] leaves
  // [2], while '' alone leaves nothing and lets all pass. Both sides are compared as text, so 1
  // matches '1' and true matches 'true'.
  const list = [wanted ?? []].flat().filter(one => one !== '')
  return !list.length || [values()].flat().some(value => list.map(String).includes(String(value)))
}

/** The whole range lets visits without the figure pass too. */
function inRange(bound: number, value: () => number | undefined, min = 0, max = bound) {
  // Once the range is narrowed, a missing figure fails, since comparisons with undefined are
  // false. With a bound of 100, the range 0 to 100 passes everything and 10 to 100 drops visits
  // without the figure.
  return (min <= 0 && max >= bound) || (value()! >= min && value()! <= max)
}

/**
 * Times are compared as text, so the bounds have to use the same format as the stored stamps. Both
 * ends are included, and a missing one leaves its side open.
 */
const inPeriod = ({ startTime, endTime }: Filter, time: string) =>
  (!startTime || time >= startTime) && (!endTime || time <= endTime)

/**
 * A value's id is its field's id and its position, so the third value of field 7 is "7-2".
 * Reordering a field's values changes the ids that filters send back. Fields without values are
 * left out.
 */
const portraitOf = (estateId: string) =>
  profileFields(estateId)
    .filter(({ values }) => values.length)
    .map(({ fieldId, code, name, values }) => ({
      code,
      typeId: fieldId,
      typeName: name,
      valueList: values.map((valueName, at) => ({ valueId: `${fieldId}-${at}`, valueName })),
    }))

const customerPasses = (filter: Filter, customer: Customer) =>
  passes(filter.intentLevelAi, () => customer.aiIntentLevel) &&
  passes(filter.dealStatuses, () => customer.dealStatus) &&
  passes(filter.ownerConsultantIds, () => customer.consultantId)

/**
 * The first recording speaks for the whole visit: status 4 gives 2, statuses 1 to 3 give 1, and
 * any other status or no recording gives 0.
 */
function analysisStatus(visit: Visit) {
  const [recording] = world.recordings.ofVisit(visit.id)
  return recording?.status === 4 ? 2 : [1, 2, 3].includes(recording?.status) ? 1 : 0
}

/** A visit without a recording has no length. */
const recordedMinutes = (visit: Visit) =>
  visit.recordingIds.length ? world.visits.duration(visit) / minute : 0

/**
 * All filters have to agree. The length is measured against 1000 minutes and the other figures
 * against 100; since a full range passes everything, a visit of 1200 minutes still shows up under
 * 0 to 1000.
 */
function visitPasses(filter: Filter, visit: Visit) {
  const customer = world.customers.find(visit.vorId)!
  return (
    inPeriod(filter, visit.startTime) &&
    customerPasses(filter, customer) &&
    passes(filter.customerId, () => customer.aivoiceId) &&
    passes(filter.visitSpecial, () => visit.special) &&
    passes(filter.level2Type, () => (visit.ordinal === 1 ? 'reception' : 'negotiation')) &&
    passes(filter.cusStatus, () => stageOf(visit.ordinal)) &&
    passes(filter.hasAudio, () => visit.recordingIds.length > 0) &&
    passes(filter.majorUserIds, () => visit.userId) &&
    passes(filter.minorUserIds, () => visit.helperIds) &&
    passes(filter.status, () => analysisStatus(visit)) &&
    passes(filter.hasWarn, () => visitFigures(visit)?.hasWarn ?? false) &&
    inRange(1000, () => recordedMinutes(visit), filter.visitTimerMin, filter.visitTimerMax) &&
    inRange(100, () => customer.serviceScore, filter.serviceScoreMin, filter.serviceScoreMax) &&
    inRange(100, () => visitFigures(visit)?.compRate, filter.compRateMIN, filter.compRateMAX) &&
    inRange(100, () => visitFigures(visit)?.demandRate, filter.demandRateMin, filter.demandRateMax) &&
    inRange(
      100,
      () => visitFigures(visit)?.interactionRate,
      filter.interactionRateMin,
      filter.interactionRateMax,
    )
  )
}

function archivePasses(filter: Filter, customer: Customer) {
  // These three are functions so that the visits and the portrait are not looked up unless one of
  // the filters below needs them.
  const visits = () => world.visits.ofCustomer(customer.vorId)
  const known = () => portraitOf(customer.estateId).filter(({ code }) => customer.profile[code])
  // Narrows each known field to the values found in the customer's profile, because portraitOf
  // lists every value the field can have.
  const knownValues = () =>
    known().flatMap(({ code, valueList }) =>
      valueList.filter(({ valueName }) => customer.profile[code].includes(valueName)),
    )
  // Customers who have not visited yet are left out before their last visit time is compared. For
  // helpers and consultants, one matching visit among all of the customer's is enough.
  return (
    customer.visitCount > 0 &&
    inPeriod(filter, customer.lastVisitTime) &&
    customerPasses(filter, customer) &&
    passes(filter.cusStatus, () => stageOf(customer.visitCount)) &&
    passes(filter.majorUserIds, () => visits().map(({ userId }) => userId)) &&
    passes(filter.minorUserIds, () => visits().flatMap(({ helperIds }) => helperIds)) &&
    passes(filter.portraitTypeIds, () => known().map(({ typeId }) => typeId)) &&
    passes(filter.portraitValueIds, () => knownValues().map(({ valueId }) => valueId))
  )
}

/** Consultants see the visits that they took part in; managers see all. */
const visitsSeen = ({ user, session }: Call) =>
  world.visits
    .ofEstate(session.estateId)
    .filter(
      visit =>
        [visit.userId, ...visit.helperIds].includes(user.id) || world.people.manages(user, session.estateId),
    )

export default defineService({
  'POST /ai-voice/app/visit/page': call => {
    // Filtering comes before paging, so the pages are cut from matching visits and not from the
    // full list.
    const visits = visitsSeen(call).filter(visit => visitPasses(call.body, visit))
    const page = paged(
      visits.sort((a, b) => b.startTime.localeCompare(a.startTime)),
      call.body,
    )
    return { ...page, content: page.content.map(visit => badgeVisitRow(visit, call.user)) }
  },

  'POST /ai-voice/app/customer/page': ({ body, user, session }) => {
    const customers = world.customers
      .seenBy(user.id, session.estateId)
      .filter(one => archivePasses(body, one))
    // The filter above has produced a new array, so sorting it in place does not reorder the
    // world's own list.
    const page = paged(
      customers.sort((a, b) => b.lastVisitTime.localeCompare(a.lastVisitTime)),
      body,
    )
    return { ...page, content: page.content.map(customer => archiveCustomerRow(customer, user)) }
  },

  'GET /ai-voice/portrait/simple/tree': ({ session }) => portraitOf(session.estateId),
  'GET /ai-voice/app/visit/phone-audio/support': () => ({ supportPhoneAudio: true }),
  'GET /vorane-audio/app/rhetoric/goldenQuotes/hasAuth': () => true,
})
