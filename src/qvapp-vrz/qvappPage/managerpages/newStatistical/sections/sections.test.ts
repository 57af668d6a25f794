/*
 * Drives the metric and channel sections against a stubbed `subAppHttp.POST` and checks what they
 * request, show and open. A request stays pending in `waiting` until `answer` or `answerAll`
 * resolves it, so a test sets the order of arrivals and the failures itself. Calls that load are
 * mostly started with `void`, because awaiting them before their requests are answered would hang.
 * A failure is an answer that resolves with a code other than '0'. A test that needs another role
 * saves it before it creates the page.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, shallowReactive } from 'vue'
import { openPage, splitUrl } from '@/platform/pages'
import { subAppHttp } from '@/vorenza/qv-base/http'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { todayPeriod } from '../helpers/statPeriod'
import { readStatQuery } from '../helpers/detailNavigation'
import { publishStatTeam } from '../helpers/selectedEstate'
import { channelTabList } from '../helpers/tabs'
import { listKinds } from '../lists/listKinds'
import { useStatRows } from '../lists/useStatRows'
import { useSectionRoute } from '../useSectionRoute'
import { useStatChoices } from '../useStatChoices'
import { metricPages } from './metricPages'
import { useChannelStat } from './useChannelStat'
import { useMetricPage } from './useMetricPage'

// The other exports stay real, so the tests can take apart with `splitUrl` the url that the
// `openPage` spy received.
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), openPage: vi.fn() }))

/** Requests wait here until a test answers them. */
let waiting: { path: string; body: any; resolve(answer: object): void }[]
/**
 * A timer fires after the pending promise callbacks, so watchers and chained loads have run by the
 * time this resolves.
 */
const settle = () => new Promise(resolve => setTimeout(resolve))

beforeEach(() => {
  waiting = []
  vi.mocked(openPage).mockClear()
  saveAuthConfig({ user: { currentEstateId: 'e1', currentOpId: 'o1', currentRoleCode: 'other' } as any })
  // The last segment of the url names the request, and the promise stays open because its
  // `resolve` goes into the queue.
  vi.spyOn(subAppHttp, 'POST').mockImplementation(
    ({ url = '', params }) =>
      new Promise<any>(resolve => waiting.push({ path: url.split('/').at(-1)!, body: params, resolve })),
  )
})
afterEach(() => vi.restoreAllMocks())

/** Answers the newest request of that path, and returns its body. */
async function answer(path: string, data: unknown, code = '0') {
  // Lets a choice made just before send its requests first, as a changed prop reaches the watchers
  // asynchronously.
  await settle()
  // The newest match is taken, so two answers in a row to one path reach the later request first
  // and the outdated one second.
  const at = waiting.findLastIndex(one => one.path === path)
  // Without this check an index of -1 would make `splice` take the last request of the queue,
  // whatever its path.
  expect(at, `a request of ${path}`).not.toBe(-1)
  const [request] = waiting.splice(at, 1)
  request.resolve({ code, data })
  // Gives the code time to take the answer in and to send the requests that depend on it.
  await settle()
  return request.body
}
/**
 * Loops because an answered tier may send the next one. The stock answer lists team 1, since a
 * loaded team list that lacks the chosen team would reset the choice.
 */
async function answerAll() {
  await settle()
  while (waiting.length) await answer(waiting[0].path, { teamRanks: [{ teamId: 1, teamName: '销售一组' }] })
}

/**
 * Shallow, so a test has to replace `selectDate` or `selectEstate` as a whole to be noticed by the
 * watchers.
 */
const newProps = () =>
  shallowReactive({ selectDate: todayPeriod(), selectEstate: { estateId: '', estateName: '', opId: '' } })
const otherPeriod = { ...todayPeriod(), startTime: 1, endTime: 2, selectDateIndex: 2 }

it('asks for its own team after a copy of the page has published another one', async () => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentOpId: 'o1', currentRoleCode: 'TDJL' } as any })
  publishStatTeam('1', 'e1')
  const page = useMetricPage(metricPages.newCustomer, { ...newProps(), teamId: '1' })
  await answerAll()
  // The published team now differs from the `teamId` prop, and the reload has to follow the prop.
  publishStatTeam('2', 'e1')
  void page.reload()
  expect((await answer('add-custom-statistics', {})).teamId).toBe('1')
})

it('drops a late summary, and shows no old figures under a period that failed', async () => {
  const props = newProps()
  const page = useMetricPage(metricPages.newCustomer, props)
  props.selectDate = otherPeriod
  // Two summaries are pending here. This answer goes to the one for `otherPeriod`, the next to the
  // outdated one for today, whose total of 1 must not replace the 2.
  await answer('add-custom-statistics', { totalAddCustom: { total: 2 } })
  await answer('add-custom-statistics', { totalAddCustom: { total: 1 } })
  await answerAll()
  expect([page.data.summary.value, page.loading]).toEqual([2, false])

  // The figures on show belong to `otherPeriod`, so they aren't known for today and the failure
  // has to empty them.
  props.selectDate = todayPeriod()
  await answer('add-custom-statistics', null, '500')
  expect([page.data.summary.value, page.data.teams, page.failed, page.loading]).toEqual([0, [], true, false])
})

it('still loads what was chosen during a refresh that fails', async () => {
  const page = useMetricPage(metricPages.newCustomer, newProps())
  await answerAll()
  void page.reload()
  void page.toggle('team', '1')
  // The failed summary ends the reload, yet the kept figures are still those of this period, so
  // the load started by the tap on team 1 must go through.
  await answer('add-custom-statistics', null, '500')
  expect((await answer('add-custom-cycle-statistics', { cycles: [{ total: 3 }] })).teamId).toBe('1')
  await answerAll()
  // The chart has arrived, but `failed` still reports the summary.
  expect([page.data.chartList.length, page.failed, page.loading]).toEqual([1, true, false])
})

it('narrows pre-subscriptions level by level and goes back up by the breadcrumb', async () => {
  const page = useMetricPage(metricPages.preCustomer, newProps())
  await answerAll()
  for (const [level, id] of [
    ['metric', 'to-sub'],
    ['source', 'channel'],
    ['team', '1'],
  ] as const) {
    // The cards and teams of one level must have arrived before the next is chosen, or the running
    // load would still be changing them.
    await answerAll()
    void page.toggle(level, id)
  }
  expect(await answer('pre-rank-detail', {})).toMatchObject({
    status: '2',
    type: 'PRE_CHANNEL',
    teamId: '1',
    directionKey: 'tradeNumber',
  })
  // The answer names the team 销售一组, while its crumb reads 销售一.
  expect(page.breadcrumbPaths).toEqual(['认筹客户', '认筹转认购', '渠道客户', '销售一'])
  await answerAll()

  // Crumb 1 is the metric, so the status stays in the request while source and team are dropped,
  // which leaves two crumbs.
  void page.onBreadcrumb(1)
  const body = await answer('pre-source-statistics', {})
  expect([body.status, body.type, page.breadcrumbPaths.length]).toEqual(['2', undefined, 2])
})

it('keeps the chosen source of visits when the status changes', async () => {
  const page = useMetricPage(metricPages.visitCustomer, newProps())
  await answer('visit-statistics', { courtVisit: { total: 9 }, channelVisit: { total: 4 } })
  void page.toggle('source', 'onsite')
  await answerAll()
  void page.toggle('metric', 'new')
  await answer('visit-source-statistics', { courtVisit: { total: 6 } })
  // The 6 comes from the answer for the new status. That answer has no channel figure, so the 4 is
  // still the one of the summary.
  expect(page.data.sources.map(card => card.value)).toEqual([6, 4])
  expect(await answer('visit-team-rank-detail', {})).toMatchObject({
    customStatus: 'NEW',
    type: 'VISIT_COURT',
  })
  await answerAll()
  void page.toggle('metric', 'old')
  await answer('visit-source-statistics', null, '500')
  // A failed split leaves both cards in place with '--' for a value, and the teams are still asked
  // for with the new status.
  expect([page.failed, page.data.sources.map(card => card.value)]).toEqual([true, ['--', '--']])
  expect(await answer('visit-team-rank-detail', {})).toMatchObject({ customStatus: 'OLD' })
})

it('leaves a ranking chosen during the first load to that load, which would undo a tap on its rows', async () => {
  const page = useMetricPage(metricPages.visitCustomer, newProps())
  void page.switchRankTab(1)
  await answer('visit-statistics', {})
  // The ranking isn't requested yet. It waits for the teams, whose answer may reset the chosen
  // team and row.
  expect(waiting.map(({ path }) => path)).toEqual(['visit-team-rank-detail'])
  await answer('visit-team-rank-detail', {})
  await answer('visit-sale-rank-detail', {})
})

it('still loads a ranking that was chosen during a refresh that fails', async () => {
  const page = useMetricPage(metricPages.newCustomer, newProps())
  await answerAll()
  void page.reload()
  void page.switchRankTab(1)
  await answer('add-custom-statistics', null, '500')
  // Exactly one request means that the ranking chosen meanwhile is neither forgotten nor asked for
  // twice.
  expect(waiting.map(({ path }) => path)).toHaveLength(1)
  await answerAll()
  expect([page.failed, page.loading]).toEqual([true, false])
})

it('drops a ranking and a chart that arrive after a switch to the buildings', async () => {
  const page = useMetricPage(metricPages.signCustomer, newProps())
  await answerAll()
  void page.switchMode('customer')
  // Follows at once, so the chart and the ranking of the customer mode are still pending when the
  // buildings are requested.
  void page.switchMode('house')
  await answer('sign-house-build-statistics', [{ buildId: 1 }])
  // This answer and the next belong to the mode that was left. They must change neither list nor
  // leave the page loading.
  await answer('sign-cycle-statistics', { cycles: [{ total: 1 }] })
  await answer('sign-rank-detail', { tradeRanks: [{ name: '自访' }] })
  expect([page.data.housePhases.length, page.data.chartList, page.data.rankList, page.loading]).toEqual([
    1,
    [],
    [],
    false,
  ])
})

it('keeps a chosen reporter for another period, but not for another project', async () => {
  const props = newProps()
  const page = useMetricPage(metricPages.reportCustomer, props)
  await answerAll()
  // Set directly instead of by a tap, which would also ask for permission and a chart.
  page.chosen.rank = 'agent|7'
  props.selectDate = otherPeriod
  await answer('report-statistics', {})
  expect((await answer('report-cycle-statistics', {})).onlyId).toBe('agent|7')
  // A ranking row belongs to one project, so the new one empties the choice, and the request then
  // carries no `onlyId`.
  props.selectEstate = { estateId: 'e2', estateName: '', opId: 'o2' }
  await answer('report-statistics', {})
  expect((await answer('report-cycle-statistics', {})).onlyId).toBeUndefined()
})

// The last column is how often `openPage` is expected: the first two pages open their list in
// spite of the failed chart, the third doesn't.
it.each([
  ['customerClue', 'clue-cycle-statistics', 1],
  ['preCustomer', 'pre-cycle-statistics', 1],
  ['newCustomer', 'add-custom-cycle-statistics', 0],
])('%s: a ranking row whose chart (%s) fails opens %i list', async (name, chart, lists) => {
  const page = useMetricPage(metricPages[name], newProps())
  await answerAll()
  void page.onRankClick({ id: '7', name: '贺临川', value: 1 })
  await answer(chart, null, '500')
  expect(openPage).toHaveBeenCalledTimes(lists)
})

/**
 * A date with a time but no zone is read as local time, whereas the bare date would be read as
 * UTC.
 */
const ms = (date: string) => +new Date(`${date}T00:00`)
// The chosen days run from 1 to 19 November under chip 4. October lies outside them and gets chip
// 7 with its own end. The cycle of the whole of November is cut to the chosen end. The last cycle
// ends 999 ms before the chosen end and still counts as the chosen days.
it.each([
  ['the earlier month', '2025-10-01', '2025-11-01', 7],
  ['the running month', '2025-11-01', '2025-12-01', 4],
  ['the chosen days', '2025-11-01', '2025-11-20', 4],
])('opens the list of %s under the right chip', async (_, start, next, chip) => {
  const props = newProps()
  props.selectDate = {
    ...todayPeriod(),
    startTime: ms('2025-11-01'),
    endTime: ms('2025-11-20') - 1,
    selectDateIndex: 4,
  }
  const page = useMetricPage(metricPages.customerClue, props)
  await answerAll()
  await page.onChartTip({ label: '', value: 3, startTime: ms(start), endTime: ms(next) - 1000 })
  // Reads the url back with the real query helper, so writing and reading the period are checked
  // together.
  const { selectDate } = readStatQuery(splitUrl(vi.mocked(openPage).mock.lastCall![0]).query)
  const endTime = chip === 7 ? ms(next) - 1000 : props.selectDate.endTime
  expect(selectDate).toMatchObject({ startTime: ms(start), endTime, selectDateIndex: chip })
})

it('opens report details only while the project lets its sales manager see them', async () => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentOpId: 'o1', currentRoleCode: 'XSJL' } as any })
  // The value given once is used first, so access is granted when the page is created and refused
  // from the next request on.
  const access = vi
    .spyOn(subAppHttp, 'GET')
    .mockResolvedValue({ code: '0', data: false } as any)
    .mockResolvedValueOnce({ code: '0', data: true } as any)
  const page = useMetricPage(metricPages.reportCustomer, newProps())
  await answerAll()
  expect(page.tipClickable).toBe(true)
  // The first tap asks again and learns of the refusal, and the second is turned away without
  // another request.
  for (const id of ['7', '8']) await page.onRankClick({ id, name: '邵青', value: 1 })
  // A refused tap leaves no trace: no row is chosen and no chart is requested.
  expect([page.chosen.rank, page.tipClickable, waiting.length]).toEqual(['', false, 0])
  expect(openPage).not.toHaveBeenCalled()
  // Once withdrawn, the access isn't asked for again.
  expect(access).toHaveBeenCalledTimes(2)
})

it('opens only the list of the last tap while a slow permission is awaited, and none once the section is left', async () => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentOpId: 'o1', currentRoleCode: 'XSJL' } as any })
  const permissions: (() => void)[] = []
  vi.spyOn(subAppHttp, 'GET').mockImplementation(
    () => new Promise<any>(resolve => permissions.push(() => resolve({ code: '0', data: true }))),
  )
  // Grants what is pending and empties the list, so a permission asked for later needs its own
  // call.
  const grant = () => (permissions.splice(0).forEach(answer => answer()), settle())
  // Stands in for a component, so that stopping the scope has the effect of leaving the section.
  const scope = effectScope()
  const page = scope.run(() => useMetricPage(metricPages.reportCustomer, newProps()))!
  await answerAll()
  await grant()
  const tapFigure = (value: number) => page.onChartTip({ label: '', value, startTime: 1, endTime: 2 })
  void tapFigure(3)
  void tapFigure(4)
  await grant()
  // Both permissions arrive together, but the tap on 3 was overtaken. The value is text because it
  // is read from the url.
  expect(vi.mocked(openPage).mock.calls.map(([url]) => splitUrl(url).query.value)).toEqual(['4'])
  void tapFigure(5)
  scope.stop()
  await grant()
  expect(openPage).toHaveBeenCalledOnce()
})

// Only a definite refusal hides the second tab. A lost request says nothing about the permission,
// so both tabs stay.
it.each([
  ['granted', { code: '0', data: true, msg: '' }, 2],
  ['denied', { code: '0', data: false, msg: '' }, 1],
  ['not known, as the request was lost', { code: '-98', data: {}, msg: '' }, 2],
])('offers a sales manager the channel figures: %s', async (_, response, tabs) => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentRoleCode: 'XSJL' } as any })
  vi.spyOn(subAppHttp, 'GET').mockResolvedValue(response as any)
  const { primaryTabList } = useSectionRoute({}, useStatChoices())
  await settle()
  expect(primaryTabList.value).toHaveLength(tabs)
})

it('shows the cycles of a custom range although none of them is the whole range', async () => {
  // The range runs from 1 to 9, and the only cycle ends at 4. It has to stay although it doesn't
  // equal the range.
  const props = { ...newProps(), selectDate: { ...otherPeriod, endTime: 9, selectDateIndex: 7 } }
  const page = useMetricPage(metricPages.reportCustomer, props)
  await answer('report-statistics', {})
  await answer('report-cycle-statistics', { cycles: [{ startTime: 1, endTime: 4, total: 3 }] })
  expect(page.data.chartList.map(point => point.value)).toEqual([3])
})

it('shows the channel total although a card was tapped during the first load', async () => {
  const channel = useChannelStat(channelTabList[0], newProps())
  // Replaces the first ranking and chart, while the total runs in a load step of its own and must
  // survive the tap.
  void channel.onSelectMetric('agency')
  await answer('agency-rank', [{ repChannelId: 5, agencyName: '安家' }])
  await answer('statistics', { total: { value: 12 } })
  await answerAll()
  expect([channel.data.summary.value, channel.data.rankList[0].name, channel.loading]).toEqual([
    12,
    '安家',
    false,
  ])
})

it("keeps an agency's people under their own agency when another one fails to unfold", async () => {
  const channel = useChannelStat(channelTabList[0], newProps())
  void channel.onSelectMetric('agency')
  await answerAll()
  // One id serves as the row's own and as its channel's, so that rows and requests are easy to
  // match.
  const agency = (id: string) => ({ id, repChannelId: id, name: id, value: 1 })
  void channel.onRankClick(agency('5'))
  await answer('agency-personnel-rank', [{ compPersonnelId: 7 }])
  await answer('agency-cycle-statistics', { cycles: [{ total: 1 }] })
  expect(channel.data.chartList).toHaveLength(1)
  void channel.onRankClick(agency('6'))
  await answer('agency-personnel-rank', null, '500')
  // The crumb already names agency 6, and the chart of 5 is gone because it would stand under the
  // wrong name.
  expect([channel.breadcrumbPaths.at(-1), channel.data.chartList]).toEqual(['6', []])
  // The people loaded last are those of 5. Going back to the row level must not unfold 6 with
  // them.
  void channel.onBreadcrumb(2)
  expect([channel.data.expandedId, channel.data.children.length]).toEqual(['5', 1])
})

it('stays at the chosen channel when its failed figures are asked for again', async () => {
  const channel = useChannelStat(channelTabList[0], newProps())
  await answerAll()
  void channel.onSelectMetric('agency')
  await answer('agency-rank', null, '500')
  // Forgets what the failed load left unanswered, so the answers below go to requests of the
  // reload.
  waiting = []
  void channel.reload()
  await answer('agency-rank', [])
  await answerAll()
  expect([channel.chosen.metric, channel.failed]).toEqual(['agency', false])
})

it('asks for a failed chart again with the next order of the ranking', async () => {
  const channel = useChannelStat(channelTabList[0], newProps())
  await answer('cycle-statistics', null, '500')
  await answerAll()
  // A sort normally leaves the chart alone. Here the load has failed, so the chart is requested
  // along with the ranking.
  void channel.onToggleSort()
  await answer('cycle-statistics', { cycles: [{ total: 1 }] })
  await answerAll()
  expect([channel.data.chartList.length, channel.failed]).toEqual([1, false])
})

it('goes on sorting the ranking when the breadcrumb is tapped', async () => {
  const channel = useChannelStat(channelTabList[0], newProps())
  await answerAll()
  void channel.onRankClick({ id: '5', repChannelId: '5', name: '安家', value: 1 })
  await answerAll()
  void channel.onToggleSort()
  // The sort is still pending, and a request for the chart alone would replace it. The ranking
  // must therefore be asked for again in the new order.
  void channel.onBreadcrumb(2)
  await answer('rank', [{ repChannelId: 5, agencyName: '安家' }])
  await answerAll()
  expect([channel.data.isAscending, channel.data.rankList.length, channel.loading]).toEqual([true, 1, false])
})

it("shows no other channel's chart when a new order replaces its load and fails", async () => {
  const channel = useChannelStat(channelTabList[0], newProps())
  await answer('cycle-statistics', { cycles: [{ total: 1 }] })
  await answerAll()
  expect(channel.data.chartList).toHaveLength(1)
  void channel.onSelectMetric('agency')
  // Takes over the pending load of the agency card. When it fails, the point loaded for the total
  // must not reappear.
  void channel.onToggleSort()
  await answer('agency-rank', null, '500')
  expect([channel.failed, channel.data.chartList]).toEqual([true, []])
})

it('asks for a failed page again instead of taking it for the last', async () => {
  const rows = useStatRows()
  void rows.reset({ source: listKinds.VISIT.list, body: {} })
  // 20 of 25 rows have arrived, so one more page is due.
  await answer('visit-list', { data: Array(20).fill({ oppId: 1 }), totalRecords: 25 })
  void rows.loadMore()
  await answer('visit-list', null, '500')
  expect([rows.total, rows.isCompleted]).toEqual([25, false])
  void rows.loadMore()
  // The failure didn't advance the page, so number 2 is requested again and its 5 rows complete
  // the 25.
  expect((await answer('visit-list', { data: Array(5).fill({ oppId: 1 }), totalRecords: 25 })).pageNo).toBe(2)
  expect([rows.list.length, rows.isCompleted]).toEqual([25, true])
})
