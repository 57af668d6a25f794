// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import reports from './reports'
import team from './team'

const { ask, as } = backendOf(reports, team)

it('lists as many customers of a member as the team statistics count', async () => {
  const manager = as('9017')
  const path = '/vazaviv-report/self-agent'
  const { data } = await ask(`POST ${path}/rep-stat/v1/c/team-follow`, {}, manager)
  const members = data.teammateRankStat.filter((one: { followRepCount: number }) => one.followRepCount)
  expect(members.length).toBeGreaterThan(1)
  for (const { agentId, followRepCount } of members) {
    const query = { queryType: 0, repAgentIds: [agentId] }
    const page = await ask(`POST ${path}/rep/v1/rep-page`, query, manager)
    expect([agentId, page.data.totalRecords]).toEqual([agentId, followRepCount])
  }
})
