/** Each figure of the manager's statistics leads to a list of as many records. */
import dayjs from 'dayjs'
import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { splitUrl } from '@/platform/pages'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { offeredFilter } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/helpers/statFrame'
import { channelTabList, customerOffer } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/helpers/tabs'
import {
  todayPeriod,
  wholePeriod,
} from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/helpers/statPeriod'
import { readDetailRoute } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/lists/detailRoute'
import { useDetailList } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/lists/useDetailList'
import { metricPages } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/sections/metricPages'
import { useChannelStat } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/sections/useChannelStat'
import { useMetricPage } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/sections/useMetricPage'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import channelStatistics from './channelStatistics'
import managerStatistics from './managerStatistics'

const opened = vi.hoisted(() => [] as string[])
vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  openPage: async (url: string) => ({ ok: opened.push(url) }),
}))

const { ask, as } = backendOf(managerStatistics, channelStatistics)
const manager = as('9035', '1102')
const phone = useBackend(
  new Proxy(
    {},
    {
      get: (_, route: string) => (request: any) =>
        ask(route, route.startsWith('GET') ? undefined : request.data, manager),
    },
  ),
)
afterAll(phone.end)
beforeEach(() => {
  opened.length = 0
  saveAuthConfig({ user: { currentEstateId: '5102', currentOpId: '1', currentRoleCode: 'XSJL' } as any })
})

const month = dayjs().subtract(2, 'month')
const earlierMonth = {
  ...todayPeriod(),
  startTime: +month.startOf('month'),
  endTime: +month.endOf('month'),
  selectDateIndex: 4,
}
const selectEstate = { estateId: '5102', estateName: '', opId: '1' }

const until = (isTrue: () => boolean) => vi.waitUntil(isTrue, { timeout: 5000, interval: 1 })

async function listed(name: string) {
  const route = readDetailRoute(splitUrl(opened.pop()!).query, [metricPages[name].detailType])
  const { result, unmount } = mountSetup(() => useDetailList(route))
  await until(() => !result.rows.loading)
  unmount()
  return result.rows.total
}

const trades = ['preCustomer', 'subCustomer', 'signCustomer', 'paymentCustomer']
it.each([
  ...Object.keys(metricPages).map(name => [name, 'all customers', {}, wholePeriod()] as const),
  ...trades.map(
    name => [name, 'some customers', { intent: ['A', 'B'], visitCount: 2 }, earlierMonth] as const,
  ),
])('%s of %s', async (name, _, filter, selectDate) => {
  const extraFilter = offeredFilter(filter, customerOffer)
  const { result: page } = mountSetup(() =>
    useMetricPage(metricPages[name], { selectDate, selectEstate, extraFilter }),
  )
  const settled = () => until(() => !page.loading)
  await settled()
  if (page.view.mode === 'house') await page.switchMode('customer')

  const figures: string[] = []
  const lists: string[] = []
  async function compare(value: unknown, tap: () => unknown) {
    const place = page.breadcrumbPaths.join(' › ')
    void tap()
    await until(() => (page.onChartReady(), opened.length > 0))
    figures.push(`${place}: ${value}`)
    lists.push(`${place}: ${await listed(name)}`)
  }
  async function compareAll() {
    const bar = page.data.chartList.at(-1)
    // The chart of payments adds up money.
    if (bar && name !== 'paymentCustomer') await compare(bar.value, () => page.onChartTip(bar))
    for (const tab of page.rankTabs.keys()) {
      await page.switchRankTab(tab)
      for (const row of page.data.rankList.slice(0, 2)) await compare(row.value, () => page.onRankClick(row))
    }
  }
  async function choose(level: 'metric' | 'source' | 'team', id?: string) {
    await page.toggle(level, id)
    await settled()
    await compareAll()
  }
  await compareAll()
  const { summary, sources, teams } = page.data
  for (const { id } of summary.metrics) await choose('metric', id)
  await page.showWholeMetric()
  for (const { id } of sources) await choose('source', id)
  await page.showWholeMetric()
  for (const { id } of teams) await choose('team', id)
  expect(figures.length).toBeGreaterThan(0)
  expect(lists).toEqual(figures)
})

it.each(channelTabList.slice(0, 2))('channel funnel of $name', async tab => {
  const { result: channel } = mountSetup(() =>
    useChannelStat(tab, { selectDate: earlierMonth, selectEstate }),
  )
  const settled = () => until(() => !channel.loading)
  const figures: unknown[] = []
  const funnels: unknown[] = []
  async function compare(value: unknown, tap: () => unknown) {
    const place = channel.breadcrumbPaths.join(' › ')
    void tap()
    await until(() => opened.length > 0)
    const route = readDetailRoute(splitUrl(opened.pop()!).query, ['REPORT'])
    const { result, unmount } = mountSetup(() => useDetailList(route))
    await until(() => result.funnel.status === 'ready')
    unmount()
    figures.push(`${place}: ${value}`)
    funnels.push(`${place}: ${result.funnel.data!.stages[0].value}`)
  }
  for (const metric of ['', 'public', 'agency', 'self']) {
    if (metric) await channel.onSelectMetric(metric)
    await settled()
    const bar = channel.data.chartList.at(-1)!
    await compare(bar.value, () => channel.onChartTip(bar))
    const [row] = channel.data.rankList
    await channel.onRankClick(row)
    const [person] = channel.data.children
    if (person) await compare(person.value, () => channel.onChildClick(row, person))
  }
  expect(funnels).toEqual(figures)
})
