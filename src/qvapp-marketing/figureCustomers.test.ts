/*
 * Follows a tapped team figure to the customer list behind it, with the real pages mounted and the
 * server's answers faked. openPage is replaced, so the tests see whether a list would open and
 * what it would be handed. The two pages are linked by marketingGlobalData, which a test must fill
 * before it mounts the page that reads it. Recommenders come as a tree and a map, and several
 * cases are about either one failing or being loaded again.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { openPage } from '@/platform/pages'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import CustomerList from './marketingPages/customerList/index.page.vue'
import TeamStatistics from './marketingPages/teamStatistics/index.page.vue'
import { buildSearchParams, periodAt } from './util/agentStat'
import { marketingGlobalData, takeSearchParams } from './util/links'

vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  openPage: vi.fn(async () => ({ ok: false })),
}))

const signInAs = (currentRoleCode: string) =>
  saveAuthConfig({ user: { currentRoleCode, userId: '7' } as any })
/**
 * Lets pending promises finish. A check that something did not happen would otherwise pass simply
 * by coming too early.
 */
const settle = () => new Promise(resolve => setTimeout(resolve))
const period = { selectDate: periodAt(1).data, selectDateIndex: 1 }

// The calls of openPage are shared by the tests, so an earlier one could spoil a count. void keeps
// the mock from being returned to beforeEach.
beforeEach(() => void vi.mocked(openPage).mockClear())

const tree = { list: [{ id: 's' }, { id: 'b', children: [{ id: 'b1' }] }] }

it('opens no list for a team without agents', async () => {
  signInAs('chief-inspector')
  const { toasts, end } = useBackend()
  onTestFinished(end)
  answerWith({ '/team-follow': { followRepCount: 3 } })
  marketingGlobalData.teamStatisticsParams = {
    item: { teamId: '2', teamAgentIds: [] },
    sourceType: 0,
    ...period,
  }
  const { tap } = mount(TeamStatistics)
  await tap('客户数量')
  await expect.poll(() => toasts).toEqual(['所选范围内没有人员'])
  expect(openPage).not.toHaveBeenCalled()
})

// While loading fails, the tap must not open a list, since its recommender filter would be
// missing. Once the tree arrives, the same tap hands over b1, the child in the tree, and agent 7
// from the team.
it('loads the recommenders of a source again before it opens their customers', async () => {
  signInAs('chief-inspector')
  const load = vi.fn(failsWith('500'))
  answerWith({ '/team-follow': { followRepCount: 3 }, '/getRecommendTypeTree': load })
  marketingGlobalData.teamStatisticsParams = { item: { teamAgentIds: ['7'] }, sourceType: 2, ...period }
  const { tap } = mount(TeamStatistics)
  await tap('客户数量')
  await expect.poll(() => load).toHaveBeenCalledTimes(2)
  await settle()
  expect(openPage).not.toHaveBeenCalled()

  load.mockResolvedValue(tree as never)
  // The parameters are taken inside openPage because they are there while the page opens. This
  // mock reports a failed opening, after which they are cleared.
  const handed: object[] = []
  vi.mocked(openPage).mockImplementationOnce(async () => {
    handed.push(takeSearchParams())
    return { ok: false } as never
  })
  await tap('客户数量')
  await expect.poll(() => handed).toMatchObject([{ reportAgents: ['b1'], repAgentIds: ['7'] }])
})

it('offers a retry when the recommenders behind a figure cannot be requested', async () => {
  signInAs('chief-inspector')
  const map = vi.fn(failsWith('500', '推荐人加载失败'))
  const sent = answerWith({
    '/getRecommendTypeTree': tree,
    '/getAllRecommendType': map,
    '/rep-page': { data: [{ repId: '1', repName: '林晓' }], totalRecords: 1 },
  })
  marketingGlobalData.searchParams = buildSearchParams({
    period: periodAt(1),
    statuses: [],
    sourceType: 2,
    recommenders: tree,
  })
  const { root, tap } = mount(CustomerList)
  await expect.poll(() => root.textContent).toContain('推荐人加载失败')
  // Without the map b1 cannot be turned into the id that the server knows, so no customer request
  // may go out yet.
  expect(sent('/rep-page')).toEqual([])

  map.mockResolvedValue({ allMap: { b1: { sourceType: 2, oldId: '54' } } } as never)
  await tap('重新加载')
  await expect.poll(() => root.textContent).toContain('总 1 条记录')
  // The map has translated b1 into source 2 and agent 54.
  expect(sent('/rep-page')).toMatchObject([{ reportAgents: [{ sourceType: 2, agentId: '54' }] }])
})

// A new day makes the page load its tree again, and the list after it. The chosen state, 2, has to
// survive that.
it('keeps the customers of a state on show the next morning', async () => {
  const sent = answerWith({
    '/getRecommendTypeTree': tree,
    '/rep-page': { data: [{ repId: '1', repName: '林晓' }], totalRecords: 1 },
  })
  const { tap } = mount(CustomerList)
  await tap('状态')
  await tap('有效')
  await tap('确定')
  await expect.poll(() => sent('/rep-page')).toMatchObject([{ repShowStatus: [] }, { repShowStatus: [2] }])

  beginNextDay()
  await expect.poll(() => sent('/getRecommendTypeTree')).toHaveLength(2)
  await settle()
  // The first two requests were made before the change of day. Matching the rest against a list of
  // one also shows that the list was requested just once more.
  expect(sent('/rep-page').slice(2)).toMatchObject([{ repShowStatus: [2] }])
})
