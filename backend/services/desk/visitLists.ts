/** The visit lists of the desk, the consultant, self-registration and the sign desk. */
import { byTeam } from '#backend/records/desk/duty'
import {
  hasSureRecep,
  newestFirst,
  opportunityOf,
  requireDeskVisit,
  saleOf,
  visitListItem,
} from '#backend/records/desk/visits'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import { type DeskVisit, deskVisits } from '#backend/world/sales/deskVisits'
import { day, stamp } from '#backend/world/time'

/** `mark` 1 is a consultant's own list. */
function matching({ body, session, user }: Call) {
  // Takes a single status or a list, as numbers or strings: 1 becomes [1], and ['1', '2'] becomes
  // [1, 2]. Without a status the list is empty and no visit matches.
  const statuses = [body.status ?? []].flat().map(Number)
  // Times are compared as text, both ends included. Without a start time the range runs from the
  // empty string to '9', which takes in every stamp of a year starting with a lower digit.
  const [from, to] = body.startTime ? [stamp(body.startTime), stamp(body.endTime)] : ['', '9']
  // A missing or empty id list sets no limit. The lists hold sale ids while visits hold user ids,
  // hence the lookup.
  const isOneOf = (ids: string[] | undefined, userId: string) =>
    !ids?.length || ids.includes(people.find(userId)?.saleId ?? '')
  // A visit that has taken place counts as a repeat from its second ordinal. Before that, one
  // earlier visit by the customer is enough, because this one would be the next.
  const isRepeat = (one: DeskVisit) =>
    one.visit ? one.visit.ordinal > 1 : !!opportunityOf(one)?.customer.visitCount
  // An absent filter lets every visit through, apart from status, which is required. firstVisit is
  // compared as a string: '1' keeps repeat visits, '0' the others. The name filter prefers the
  // linked customer's name to the one given at registration.
  return deskVisits
    .ofEstate(session.estateId)
    .filter(
      one =>
        statuses.includes(deskVisits.statusOf(one)) &&
        (Number(body.mark) !== 1 || one.consultantId === user.id) &&
        one.registerTime >= from &&
        one.registerTime <= to &&
        (!body.registerAway || one.registerAway === body.registerAway) &&
        (!['0', '1'].includes(body.firstVisit) || isRepeat(one) === (body.firstVisit === '1')) &&
        isOneOf(body.saleIds, one.consultantId) &&
        isOneOf(body.investorSaleIds, one.clerkId) &&
        (!body.phone || visitListItem(one).phones!.some(phone => phone.includes(body.phone))) &&
        (!body.name || (one.customer?.name ?? one.name).includes(body.name)) &&
        (!body.saleName || saleOf(one.consultantId).saleName.includes(body.saleName)),
    )
}

/**
 * Sorts before paging, so that pages follow on from each other, and converts just the rows of the
 * page. The other paging fields pass through unchanged.
 */
function pageOf<T>(list: DeskVisit[], asked: object, toRow: (record: DeskVisit) => T) {
  const page = modulePaged(newestFirst(list), asked)
  return { ...page, data: page.data.map(toRow) }
}

const selfRegistered = ({ session }: Call) =>
  deskVisits.ofEstate(session.estateId).filter(one => one.registerAway === '自助登记')
const isPending = (one: DeskVisit) => deskVisits.statusOf(one) === 0
const member = ({ saleId, name }: { saleId: string; name: string }) => ({ saleId, name })

/** The first and last day of each `timeType`, counted back from today. */
const periods: Record<string, [number, number] | undefined> = { 1: [0, 0], 2: [1, 1], 3: [6, 0], 4: [29, 0] }

export default defineService({
  'GET /vazaviv-crm/crm/visit/v1/rule': ({ session: { estateId } }) => ({
    hasSureRecep: hasSureRecep(estateId),
    registerSet: estateId.startsWith('12') ? '1,2' : '1,2,3',
  }),
  'GET /vazaviv-crm/crm/customer-center/app/v1/get-has-sure-recep': ({ session }) =>
    hasSureRecep(session.estateId),
  'POST /vazaviv-crm/crm/visit/v3/visit': call => pageOf(matching(call), call.body, visitListItem),
  'POST /vazaviv-crm/crm/visit/v3/visit-count-scenarios': call => {
    // A status without matching visits has no key here, rather than a zero. The same filters apply
    // as in the list, including the requested statuses.
    const totalMap: Record<number, number> = {}
    for (const status of matching(call).map(deskVisits.statusOf))
      totalMap[status] = (totalMap[status] ?? 0) + 1
    return { totalMap }
  },
  'GET /vazaviv-basic-platform/api/team/user': ({ query, session: { estateId } }) =>
    byTeam(
      estateId,
      (query.roleCode === 'ZKY'
        ? people.ofEstate(estateId).filter(one => one.moduleRoles.includes('ZKY'))
        : people.consultants(estateId)
      ).map(member),
    ),

  'GET /vazaviv-crm/crm/visit/v1/get-visit-self-regis-count': call =>
    selfRegistered(call).filter(isPending).length,
  'POST /vazaviv-crm/crm/visit/v1/sign': call => {
    // Turns the day offsets into dates: timeType 3 is [6, 0], from six days ago up to today, seven
    // days in all. An unknown timeType leaves the range open.
    const [from, to] = periods[call.body.timeType]?.map(back =>
      stamp(Date.now() - back * day).slice(0, 10),
    ) ?? ['', '9']
    // visitStatus 1 selects the pending registrations and any other value the rest. The upper
    // bound is compared by date alone, because a full stamp sorts after its own date and the last
    // day would otherwise drop out.
    const list = selfRegistered(call).filter(
      one =>
        isPending(one) === (call.body.visitStatus === 1) &&
        one.registerTime >= from &&
        one.registerTime.slice(0, 10) <= to,
    )
    // Paging comes from the query here, while the filters above come from the body.
    return pageOf(list, call.query, visitListItem)
  },

  'POST /vazaviv-sale/sign/v1/sign-record-page': call =>
    pageOf(selfRegistered(call), call.body, one => ({
      signId: one.id,
      avatar: one.customer?.avatar.url ?? '',
      nickName: one.name,
      phone: one.phone,
      signTime: one.registerTime,
      saleId: saleOf(one.consultantId).saleId,
      saleName: saleOf(one.consultantId).saleName,
    })),
  'POST /vazaviv-sale/sign/v1/sign-assign': call => {
    const record = requireDeskVisit(call, call.body.signId)
    // A consultant already set is not replaced.
    if (record.consultantId) refuse('400', '该客户已有置业顾问')
    const consultants = people.consultants(record.estateId)
    // The sale id may arrive as a number or a string. The search covers consultants of the visit's
    // own estate.
    const consultant = consultants.find(one => one.saleId === String(call.body.saleId))
    // An unknown sale id is refused before the assignment happens, so the visit stays unassigned.
    // What is stored is the user id, which the lists above compare and look up.
    record.consultantId = (consultant ?? refuse('400', '请选择置业顾问')).id
  },
  'GET /vazaviv-basic-platform/sale-user/v1/saleusers-clue': ({ session }) =>
    people.consultants(session.estateId).map(member),
})
