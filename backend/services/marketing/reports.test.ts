// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { buildFilterRequest, firstFilter } from '@/qvapp-marketing/marketingPages/customerList/filter'
import * as stat from '@/qvapp-marketing/util/agentStat'
import reports from './reports'
import team from './team'

const { ask, as } = backendOf(reports, team)
const path = '/vazaviv-report/self-agent'

it('lists as many customers of a member as the team statistics count', async () => {
  const manager = as('9017')
  const { data } = await ask(`POST ${path}/rep-stat/v1/c/team-follow`, {}, manager)
  const members = data.teammateRankStat.filter((one: { followRepCount: number }) => one.followRepCount)
  expect(members.length).toBeGreaterThan(1)
  for (const { agentId, followRepCount } of members) {
    const query = { queryType: 0, repAgentIds: [agentId] }
    const page = await ask(`POST ${path}/rep/v1/rep-page`, query, manager)
    expect([agentId, page.data.totalRecords]).toEqual([agentId, followRepCount])
  }
})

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
    const handed = stat.buildSearchParams({
      period,
      statuses: stat.statusFilters[kind],
      sourceType: 0,
      repAgentIds: teamAgentIds,
    })
    const query = { ...buildFilterRequest(0, firstFilter(0, {}, handed), {}), queryType: 0 }
    expect(count).toBeGreaterThan(0)
    expect((await ask(`POST ${path}/rep/v1/rep-page`, query, director)).data.totalRecords).toBe(count)
  },
)
