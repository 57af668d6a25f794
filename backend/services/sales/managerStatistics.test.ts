// @vitest-environment node
import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import dailyReports from '../dashboards/dailyReports'
import channelStatistics from './channelStatistics'
import managerStatistics from './managerStatistics'

const { ask, as } = backendOf(managerStatistics, channelStatistics, dailyReports)
const manager = as('9035', '1102')
const month = dayjs().subtract(2, 'month')
const period = { startTime: +month.startOf('month'), endTime: +month.endOf('month'), periodType: 'MONTH' }
const post = (path: string, body = {}, user = manager) =>
  ask(`POST /vazaviv-doris-data/app/ground/v1/${path}`, { estateId: '5102', ...period, ...body }, user)
const read = async (path: string, body = {}) => (await post(path, body)).data
const sum = (rows: any[], key: string) => rows.reduce((total, row) => total + row[key], 0)

it.each([
  ['clue', 'total', ['addClue'], 'saleRanks', 'clueNumber'],
  ['add-custom', 'totalAddCustom', ['courtAddCustom', 'channelAddCustom'], 'customRanks', 'customNumber'],
  ['visit', 'totalVisit', ['newVisit', 'oldVisit'], 'visitRanks', 'visitNumber'],
  ['pre', 'totalPre', ['normalPre', 'preToSub', 'preToSign'], 'tradeRanks', 'tradeNumber'],
  ['sub', 'totalSub', ['normalSub', 'subToSign'], 'tradeRanks', 'tradeNumber'],
])(
  '%s: total, splits, teams, chart, ranking and list agree',
  async (name, totalKey, splits, ranksKey, count) => {
    const of = (ending: string, body = {}) => read(`sale-manager/${name}-${ending}`, body)
    const summary = await of('statistics')
    const { total } = summary[totalKey]
    const ranks = (await of('sale-rank-detail'))[ranksKey]
    const parts = splits.map(key => ({
      value: summary[key].total ?? summary[key].totalNumber ?? summary[key].visitNumber,
    }))
    expect(total).toBeGreaterThan(0)
    expect([
      sum(parts, 'value'),
      sum((await of('team-rank-detail', { teamId: '1503' })).teamRanks, count),
      (await of('cycle-statistics')).cycles.at(-1).total,
      sum(ranks, count),
      (await of('list')).totalRecords,
    ]).toEqual(Array(5).fill(total))

    const { onlyId, [count]: ofRow } = ranks[0]
    expect((await of('cycle-statistics', { onlyId })).cycles.at(-1).total).toBe(ofRow)
    expect((await of('list', { onlyId })).totalRecords).toBe(ofRow)
  },
)

it('counts the same reports in the project and in the channel scope', async () => {
  const project = await read('sale-manager/report-statistics')
  const metric = { metricCode: 'REPORT_CUSTOMER', pageSize: 100 }
  const { list: agencies } = await read('channel/agency-rank', metric)
  const { repChannelId, value } = agencies[0]
  expect((await read('channel/statistics', metric)).total.value).toBe(project.totalReport.total)
  expect(sum(agencies, 'value')).toBe(project.agencyReport.total)
  expect(sum((await read('channel/agency-personnel-rank', { ...metric, repChannelId })).list, 'value')).toBe(
    value,
  )
  expect((await read('channel/report-funnel', { channelScope: 'AGENCY', repChannelId })).reportNumber).toBe(
    value,
  )
})

it('counts the same active clues on the clue page and in the daily report', async () => {
  const date = dayjs().subtract(2, 'day')
  const ofDay = { startTime: +date.startOf('day'), endTime: +date.endOf('day'), periodType: 'DAY' }
  const { liveClue } = await read('sale-manager/clue-statistics', ofDay)
  const list = await read('sale-manager/clue-list', { ...ofDay, type: 'CLUE_LIVE' })
  const reports = 'GET /vazaviv-statistics/estate/daily/v1/estate/daily/detail'
  const { data } = await ask(`${reports}?reportId=${date.format('YYYYMMDD')}`, undefined, manager)
  expect(liveClue.total).toBeGreaterThan(0)
  expect([liveClue.total, list.totalRecords]).toEqual(Array(2).fill(data.crmActiveClueToday))
})

it('shows the signings and the money of the summary by building', async () => {
  const builds = await read('sale-manager/sign-house-build-statistics')
  const units = await read('sale-manager/sign-house-build-unit-statistics', { buildId: builds[0].buildId })
  const rooms = units
    .flatMap((unit: any) => unit.showFloorDtoList)
    .flatMap((floor: any) => floor.houseDtoList)
  expect(sum(builds, 'tradeMoney')).toBe((await read('sale-manager/sign-statistics')).totalSign.price)
  expect(rooms).toHaveLength(builds[0].tradeNumber)
  const paid = sum(await read('sale-manager/return-house-build-statistics'), 'returnMoney')
  expect((await read('sale-manager/return-statistics')).total).toBeCloseTo(paid, 1)
})

it('refuses a consultant, and a project of which the manager is no member', async () => {
  expect((await post('sale-manager/visit-list', {}, as('9032', '1102'))).code).toBe('403')
  expect((await post('sale-manager/visit-list', { estateId: '5101' })).code).toBe('403')
})
