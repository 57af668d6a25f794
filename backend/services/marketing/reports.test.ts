// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { agents } from '#backend/world/sales/agents'
import { reports as allReports } from '#backend/world/sales/reports'
import { buildFilterRequest, firstFilter } from '@/qvapp-marketing/marketingPages/customerList/filter'
import * as stat from '@/qvapp-marketing/util/agentStat'
import reports from './reports'
import team from './team'

/**
 * The tests hold the team statistics against the customer lists and follow a broker's
 * reallocation. Both services run on one backend, so a figure from one can be compared with the
 * list from the other.
 */
const { ask, as } = backendOf(reports, team)
const path = '/vazaviv-report/self-agent'

it('lists as many customers of a member as the team statistics count', async () => {
  const manager = as('9017')
  const { data } = await ask(`POST ${path}/rep-stat/v1/c/team-follow`, {}, manager)
  const members = data.teammateRankStat.filter((one: { followRepCount: number }) => one.followRepCount)
  expect(members.length).toBeGreaterThan(1)
  // The agent id stands on both sides of the comparison so that a failure shows which member
  // differs.
  for (const { agentId, followRepCount } of members) {
    const query = { queryType: 0, repAgentIds: [agentId] }
    const page = await ask(`POST ${path}/rep/v1/rep-page`, query, manager)
    expect([agentId, page.data.totalRecords]).toEqual([agentId, followRepCount])
  }
})

// Figures without a kind yield no test case.
it.each(stat.repStatFigures.flatMap(({ kind, field }) => (kind ? [[kind, field] as const] : [])))(
  "leads from a team's figure of %s customers to as many",
  async (kind, field) => {
    const director = as('9019')
    const period = stat.periodAt(0)
    const { data } = await ask(
      `POST ${path}/rep-stat/v1/c/team-follow`,
      stat.customerParams(period, 0),
      director,
    )
    const [{ teamAgentIds, [field]: count }] = data.teammateRankStat
    // The query is built with the client's own helpers, from the team's agent ids to the finished
    // filter, so a mismatch between client and backend fails here as well.
    const handed = stat.buildSearchParams({
      period,
      statuses: stat.statusFilters[kind],
      sourceType: 0,
      repAgentIds: teamAgentIds,
    })
    const query = { ...buildFilterRequest(0, firstFilter(0, {}, handed), {}), queryType: 0 }
    // A count of zero would let the next comparison pass without proving anything.
    expect(count).toBeGreaterThan(0)
    expect((await ask(`POST ${path}/rep/v1/rep-page`, query, director)).data.totalRecords).toBe(count)
  },
)

it('moves the customers of a reallocated broker, except those whom somebody else has taken over', async () => {
  const [first, second] = agents.ofEstate('1102').filter(one => one.kind === 'staff')
  const unfollowed = allReports.ofEstate('1102').filter(one => !one.followerId)
  // Both customers come from the same broker and have no follower yet, so the allocation below is
  // the sole difference between them.
  const [taken, other] = unfollowed.filter((one, _, all) => one.agentId === all[0].agentId)
  const user = as(first.userId, '1102')
  // Giving one customer to the first colleague makes it taken over; the broker's move to the
  // second must then change just the other one.
  await ask(`POST ${path}/rep/v1/allocation`, { repIds: [taken.id], targetAgentId: first.id }, user)
  const broker = { subordinateIds: [taken.agentId], targetAgentId: second.id }
  await ask(`POST ${path}/team/v1/c/allocation-subordinate`, broker, user)
  expect([taken, other].map(one => one.followerId)).toEqual([first.userId, second.userId])
})
