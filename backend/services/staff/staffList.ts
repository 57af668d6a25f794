/*
 * Serves the staff list of an estate in two steps. The page route filters, ranks and slices the
 * consultants and returns rows whose card fields are still placeholders; the card-data route then
 * works out metrics and a running reception for the ids it receives. Ranking and cards count the
 * same visits through recentVisits, so their figures agree. Which metrics a card shows is a saved
 * choice in cardConfigs, shared by the card-data and card-config routes.
 */
import { requireStaff, staffPath, windowOf } from '#backend/records/staff/access'
import { figuresOf, metricCatalogue, visitsOf } from '#backend/records/staff/figures'
import { keep } from '#backend/server/kept'
import { type Call, defineService } from '#backend/server/service'
import type { Person } from '#backend/world/people'

/**
 * Keys are viewer id, then staff id: '9002:9015' holds what 9002 sees on the card of 9015, and
 * another viewer of 9015 has a separate entry.
 */
const cardConfigs = keep(
  'staffCardConfigs',
  // One of the metrics is no longer offered.
  () => new Map([['9002:9015', ['visits', 'onlineHours', 'deals', 'revisitRate']]]),
)
/**
 * The defaults replace a missing entry, not an empty one, so a viewer who saved an empty list
 * keeps an empty card.
 */
const codesOf = ({ user }: Call, staffId: string) =>
  cardConfigs.get(`${user.id}:${staffId}`) ?? ['visits', 'customers', 'deals', 'revisitRate']
const recentVisits = ({ session }: Call, person: Person) =>
  visitsOf(person.id, session.estateId, windowOf({}))

function cardData(call: Call, userId: string) {
  const figures = figuresOf(recentVisits(call, requireStaff(call, userId)))
  const reception = call.world.virtualVisits.running(userId, call.session.estateId)
  // Metrics follow the saved order. A code without a catalogue entry becomes an empty array, which
  // flatMap drops, so a withdrawn metric vanishes from the card instead of leaving a hole.
  return {
    userId,
    cardDataStatus: 'AVAILABLE',
    metrics: codesOf(call, userId)
      .flatMap(code => metricCatalogue.find(metric => metric.code === code) ?? [])
      .map(metric => ({ ...metric, value: figures[metric.code] })),
    recording: !!reception,
    recordingStartTime: reception?.startTime ?? null,
    recordingVisitId: reception?.id ?? null,
    recordingVirtuallyVisitId: reception?.receptionId ?? null,
    recordingVorId: reception?.vorId ?? null,
  }
}

export default defineService({
  [`GET ${staffPath}/list/options` as const]: ({ world, session }: Call) => ({
    teams: world.teams
      .filter(team => team.estateId === session.estateId)
      .map(({ id, name }) => ({ teamId: id, teamName: name })),
    sortOptions: metricCatalogue.map(({ code, label }) => ({
      code,
      label,
      valueType: 'number',
      defaultOrder: 'desc',
    })),
  }),
  [`POST ${staffPath}/list/page` as const]: (call: Call) => {
    const { world, user, session, body } = call
    const { keyword = '', teamId, sortField, sortOrder, pageNum = 1, pageSize = 20 } = body
    // The leading 0 gives people without visits a value of 0; Math.max over nothing would be
    // -Infinity. An unknown sort field also gives 0 for everybody, and the stable sort then keeps
    // the incoming order.
    const sortValue = (person: Person) => {
      const visits = recentVisits(call, person)
      return sortField === 'latest_activity_time'
        ? Math.max(0, ...visits.map(visit => Date.parse(visit.startTime)))
        : (figuresOf(visits)[sortField] ?? 0)
    }
    // Viewers who don't manage the estate find just themselves here. The sort value is computed
    // once per person before sorting, so visits aren't counted again at each comparison.
    const all = world.people
      .consultants(session.estateId)
      .filter(
        one =>
          (one.id === user.id || world.people.manages(user, session.estateId)) &&
          one.name.includes(keyword) &&
          (!teamId || world.people.teamIn(one, session.estateId)?.id === teamId),
      )
      .map(person => ({ person, value: sortValue(person) }))
      .sort((a, b) => (a.value - b.value) * (sortOrder === 'asc' ? 1 : -1))
    // Pages count from 1: page 2 with size 20 takes indexes 20 to 39, and a page past the end is
    // empty.
    const list = all.slice((pageNum - 1) * pageSize, pageNum * pageSize).map(({ person }) => {
      const device = world.devices.ofUser(person.id)
      return {
        userId: person.id,
        name: person.name,
        avatar: person.avatar,
        teamName: world.people.teamIn(person, session.estateId)?.name,
        onlineStatus: device && world.devices.isOnline(device) ? 1 : 0,
        electricity: device?.battery,
        cardDataStatus: 'PENDING',
        metrics: [],
        recording: null,
        recordingStartTime: null,
        recordingVisitId: null,
        recordingVirtuallyVisitId: null,
        recordingVorId: null,
      }
    })
    return { pageNum, total: all.length, list }
  },
  [`POST ${staffPath}/list/card-data` as const]: (call: Call) => ({
    items: (call.body.targetUserIds ?? []).map((id: string) => cardData(call, id)),
  }),
  [`GET ${staffPath}/:userId/card-config` as const]: (call: Call) => ({
    options: metricCatalogue,
    metricCodes: codesOf(call, requireStaff(call).id),
  }),
  // void discards the Map that set returns, which would otherwise become the handler's result.
  [`POST ${staffPath}/:userId/card-config` as const]: (call: Call) =>
    void cardConfigs.set(`${call.user.id}:${requireStaff(call).id}`, call.body.metricCodes),
})
