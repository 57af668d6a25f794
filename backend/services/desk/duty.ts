/** Consultants' sign-ins, and the lists from which the desk chooses one of them. */
import { allTeams, byTeam, consultantRows, matchesPerson, signTimeOf } from '#backend/records/desk/duty'
import { type Call, defineService, refuse } from '#backend/server/service'
import { estateOfModule } from '#backend/world/organisation'
import { people, type Person } from '#backend/world/people'
import { deskVisits } from '#backend/world/sales/deskVisits'
import { stamp } from '#backend/world/time'

/**
 * Both halves come from a single call of consultantRows, so a search key narrows the able and the
 * unable alike. Each row lands in exactly one half, and both keep the order of the rows.
 */
function split({ session }: Call, searchKey?: string) {
  const rows = consultantRows(session.estateId, searchKey)
  return { able: rows.filter(row => row.enableReceive), unable: rows.filter(row => !row.enableReceive) }
}

/**
 * The lookup goes through the rows of the session's estate, so an id that is missing or not among
 * them is refused with 400 and never yields an empty answer.
 */
function check({ session }: Call, saleId: string) {
  const row =
    consultantRows(session.estateId).find(one => one.saleId === saleId) ?? refuse('400', '请选择置业顾问')
  const { enableReceive, enableModify, trueUnableReason, saleType } = row
  return { enableReceive, enableModify, trueUnableReason, saleType }
}

function signOf({ session }: Call, person: Person, day?: string) {
  // The day may come with slashes and a time of day: 2024/05/06 10:30 is cut to ten characters and
  // becomes 2024-05-06. Without a day, undefined is passed on.
  const signTime = signTimeOf(session.estateId, person, day?.slice(0, 10).replace(/\//g, '-'))
  return { saleId: person.saleId, avatar: person.avatar.url, signStatus: !!signTime, signTime }
}

export default defineService({
  'GET /vazaviv-crm/crm/sign/v1/judge-sale-showtype': ({ session }) =>
    allTeams(session.estateId, []).length ? [0, 1] : [0],
  'POST /vazaviv-crm/crm/sign/v1/tile-visit-sales': call => {
    const { able, unable } = split(call, call.body.searchKey)
    return { enableSales: able, unableSales: unable }
  },
  'POST /vazaviv-crm/crm/sign/v1/team-visit-sales': call => {
    const { able, unable } = split(call, call.body.searchKey)
    return {
      enableTeams: allTeams(call.session.estateId, able),
      unableTeams: allTeams(call.session.estateId, unable),
    }
  },
  'GET /vazaviv-crm/crm/sign/estate-enable-users': call => {
    const { able } = split(call, call.query.searchKey)
    return { ...byTeam(call.session.estateId, able), workWay: 1 }
  },
  'GET /vazaviv-crm/crm/sign/estate-unenable-users': call => split(call).unable,
  'GET /vazaviv-crm/crm/sign/visit/check-sale-valid': call => check(call, call.query.saleId),
  'POST /vazaviv-crm/crm/sign/v2/visit/check-sale-valid': call => check(call, call.body.selectSaleId),

  'POST /vazaviv-crm/crm/sign/c/sale-signs': call => {
    // An absent signStatus becomes the empty string, which switches the status filter off.
    // Otherwise it is compared strictly with the boolean from signOf, so the body has to carry
    // true or false.
    const { keyword, signStatus = '', signTime } = call.body
    const users = people
      .consultants(call.session.estateId)
      .filter(person => matchesPerson(person, keyword))
      .map(person => ({ ...signOf(call, person, signTime), name: person.name, phone: person.phone }))
      .filter(row => signStatus === '' || row.signStatus === signStatus)
    // The teams are built from the filtered users, so both parts of the answer cover the same
    // people.
    return { teams: allTeams(call.session.estateId, users), users }
  },
  'GET /vazaviv-crm/crm/sign/c/sale-sign-detail': call => ({
    ...signOf(call, call.user, call.query.signTime),
    saleName: call.user.name,
    salePhone: call.user.phone,
  }),
  'POST /vazaviv-crm/crm/sign/c/sale-sign': ({ body, user }) => {
    // The estate comes from the body, not from the session, and the role is checked for that same
    // estate before the sign-in is written.
    const estateId = estateOfModule(body.estateId)?.id ?? ''
    if (user.roles[estateId] !== 'consultant') refuse('403', '你不是该项目的置业顾问')
    const signIns = deskVisits.signIns(estateId)
    // Only the first sign-in is stored; a repeated call succeeds and keeps the earlier time.
    if (!signIns.has(user.id)) signIns.set(user.id, stamp())
  },
})
