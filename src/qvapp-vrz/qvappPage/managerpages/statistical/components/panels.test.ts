/*
 * Mounts the statistics panels as a team leader with stubbed answers, and checks what they show
 * and request when the team has no members or cannot be loaded. The leader is stored before
 * mounting, because the panels look up the team as they start. A failed lookup must not fall back
 * to figures of the whole project, so the panel's own request has to wait until the team is known.
 */
import { type Component } from 'vue'
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import ClientStatistical from './ClientStatistical.vue'
import ManagerDealStatistic from './ManagerDealStatistic.vue'
import OnlineMaterialPanel from './OnlineMaterialPanel.vue'
import ProjectOverviewPanel from './ProjectOverviewPanel.vue'
import SaleRanking from './SaleRanking.vue'

const asTeamLeader = () => saveAuthConfig({ user: { currentEstateId: 'e1', currentRoleCode: 'TDJL' } as any })

it.each<[string, Component]>([
  ['materials', OnlineMaterialPanel],
  ['project overview', ProjectOverviewPanel],
  ['ranking', SaleRanking],
])('shows nobody in the %s of a team without members', async (_, panel) => {
  asTeamLeader()
  const sent = answerWith({ '/get-team-people': { team: [{ saleTeamId: 3, name: '一组', userSet: [] }] } })
  const { root } = mount(panel)
  await expect.poll(() => root.textContent).toContain('该团队暂无成员')
  expect(sent('').length).toBe(1)
})

it.each<[string, Component, string]>([
  ['customers', ClientStatistical, '/vorane-customer-statistics'],
  ['deals', ManagerDealStatistic, '/done-statistics'],
  ['materials', OnlineMaterialPanel, '/material-overview'],
  ['project overview', ProjectOverviewPanel, '/customer-data'],
  ['ranking', SaleRanking, '/sale/rank'],
])("does not show the project's %s when the leader's teams fail to load", async (_, panel, path) => {
  asTeamLeader()
  // Wrapped in a mock so that the same endpoint can fail at first and succeed after the reload.
  const teams = vi.fn(failsWith('500', '团队服务繁忙'))
  const sent = answerWith({ '/get-team-people': teams })
  const { root, tap } = mount(panel)
  await expect.poll(() => root.textContent).toContain('团队服务繁忙')
  // Checked only once the error is on screen, when a request sent alongside the team lookup would
  // already have been recorded.
  expect(sent(path)).toEqual([])

  teams.mockResolvedValue({ team: [{ saleTeamId: 3, name: '一组', userSet: [{ saleId: 5 }] }] } as never)
  await tap('重新加载')
  await expect.poll(() => sent(path).length).toBe(1)
})
