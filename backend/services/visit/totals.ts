/** Badge figures by team and salesperson. Every figure is the number of the rows that its list returns. */
import type { TeamStat, UserStat } from '@/qvapp-aicard/visitGross/api'
import { archiveCustomerRow, badgeVisitRow } from '#backend/records/badgeVisitRecords'
import { badgeFileRow } from '#backend/records/recordingFiles'
import { type Call, defineService, paged } from '#backend/server/service'
import { world } from '#backend/world'
import { teams } from '#backend/world/organisation'
import type { Person } from '#backend/world/people'
import { day, dayAt, msOf } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'

/**
 * The part of a request body that chooses visits; type also decides whether visits, customers or
 * recordings are counted.
 */
interface Filter {
  type?: string | number
  userId?: string
  startTime?: string
  endTime?: string
}

/**
 * Tests by type. A type without an entry, such as 1, 6, 9 or 10, lets every visit through, and
 * later steps make the difference.
 */
const visitTests: Record<string, (visit: Visit) => boolean> = {
  2: ({ ordinal }) => ordinal === 1,
  3: ({ ordinal }) => ordinal === 2,
  4: ({ ordinal }) => ordinal > 2,
  5: ({ special }) => special === 1,
  8: ({ helperIds }) => helperIds.length > 0,
}
const visitParts = { 2: '首访', 3: '复访', 4: '多次' }

/**
 * Managers of the session's estate get all its people, others only themselves. The figures and
 * lists below start from this group, so it bounds whose visits they can contain.
 */
const salespeople = ({ user, session }: Call) =>
  world.people.manages(user, session.estateId) ? world.people.ofEstate(session.estateId) : [user]

/** The last 30 days unless the filter names a period; `back` 1 is the period before it. */
function visitsOf(call: Call, { type, userId, startTime, endTime }: Filter, back = 0) {
  // Both ends are cut to their date. The end gets a full day added, so the day of endTime is
  // included: -29 to 0 makes 30 days.
  const from = msOf(`${(startTime || dayAt(-29, '00:00')).slice(0, 10)} 00:00:00`)
  const to = msOf(`${(endTime || dayAt(0, '00:00')).slice(0, 10)} 00:00:00`) + day
  // A userId outside the group leaves no ids and therefore no visits.
  const ids = salespeople(call).flatMap(({ id }) => (!userId || id === userId ? id : []))
  return world.visits
    .ofEstate(call.session.estateId)
    .filter(visit => ids.includes(visit.userId) && (visitTests[String(type)]?.(visit) ?? true))
    .filter(visit => {
      // Moves the visit forward instead of the period back. From 11 to 20 May is ten days, so with
      // back 1 a visit on 5 May is tested as 15 May and counts.
      const time = msOf(visit.startTime) + back * (to - from)
      return time >= from && time < to
    })
    .sort((a, b) => b.startTime.localeCompare(a.startTime))
}
/**
 * A customer with several visits in the period is one row, placed by the newest of them. The set
 * merges by object, so find has to return the same object for the same vorId.
 */
const customersOf = (visits: Visit[]) => [...new Set(visits.map(({ vorId }) => world.customers.find(vorId)!))]
/**
 * Type 10 keeps only recordings that are quiet or have a status above 4; other types keep them
 * all.
 */
const recordingsOf = (visits: Visit[], type: unknown) =>
  [...new Set(visits.flatMap(({ id }) => world.recordings.ofVisit(id)))].filter(
    ({ talk, status }) => Number(type) !== 10 || talk === 'quiet' || status > 4,
  )

/**
 * Picks the same rows as the page routes: customers for 6, recordings for 9 and 10, visits
 * otherwise.
 */
function countOf(call: Call, filter: Filter, back = 0) {
  const visits = visitsOf(call, filter, back)
  const type = Number(filter.type)
  return (type === 6 ? customersOf(visits) : type === 9 || type === 10 ? recordingsOf(visits, type) : visits)
    .length
}

function figureOf(call: Call, people: Person[]) {
  const [count, before] = [0, 1].map(back =>
    people.reduce((sum, { id }) => sum + countOf(call, { ...call.body, userId: id }, back), 0),
  )
  // Change in percent against the period before: 12 after 8 gives 50. With nothing before, the
  // rate is 0, which avoids a division by zero.
  return { count, ringRate: before ? Math.round((100 * (count - before)) / before) : 0 }
}
const membersOf = (call: Call, teamId: unknown) =>
  salespeople(call).filter(one => world.people.teamIn(one, call.session.estateId)?.id === String(teamId))

function pageOf<T>(call: Call, rows: T[], recordOf: (row: T, user: Person) => unknown) {
  const page = paged(rows, call.body)
  return { ...page, content: page.content.map(row => recordOf(row, call.user)) }
}

export default defineService({
  'POST /ai-voice/board/team:stat': (call): TeamStat[] =>
    teams
      .filter(({ id, estateId }) => estateId === call.session.estateId && membersOf(call, id).length)
      .map(({ id, name }) => ({ teamId: id, teamName: name, ...figureOf(call, membersOf(call, id)) })),
  'POST /ai-voice/board/user:stat': call => ({
    teamId: call.body.teamId,
    userdataList: membersOf(call, call.body.teamId).map((person): UserStat => ({
      userId: person.id,
      userName: person.name,
      avatar: person.avatar,
      ...figureOf(call, [person]),
      subFigures: Object.entries(Number(call.body.type ?? 1) === 1 ? visitParts : {}).map(([type, name]) => ({
        type: Number(type),
        name: String(name),
        count: countOf(call, { ...call.body, userId: person.id, type }),
      })),
    })),
  }),
  'POST /ai-voice/board/visit:page': call => {
    // A report lists only the visits that still need a recording or the special mark.
    const visits = visitsOf(call, call.body).filter(
      visit => !call.body.reportId || (!visit.recordingIds.length && !visit.special),
    )
    return pageOf(call, visits, badgeVisitRow)
  },
  'POST /ai-voice/board/customer/record:page': call =>
    pageOf(call, customersOf(visitsOf(call, call.body)), archiveCustomerRow),
  'POST /ai-voice/board/audio:page': call =>
    pageOf(call, recordingsOf(visitsOf(call, call.body), call.body.type), badgeFileRow),
})
