import { type VrzPage, vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { Id } from './api/records'
import type * as R from './statisticsRecords'

const { statistics, vazavivCrm: crm } = vrzServicePrefixes
const send = <T>(method: 'GET' | 'POST', url: string, options?: { keepsGaps: boolean }) =>
  vrzEndpoint<T | null>(method, url, { isReject: false, ...options })
const post = <T = unknown>(path: string, options?: { keepsGaps: boolean }) =>
  send<T>('POST', `${statistics}/cdp/${path}`, options)
const manager = <T = unknown>(path: string) => post<R.MaterialAnswer<T>>(`v1/sale-manager/${path}`)
const daily = <T>(method: 'GET' | 'POST', path: string) =>
  send<T>(method, `${statistics}/estate/daily/v1/${path}`)

const customers = 'v2/overview/vorane-customer-statistics'
const online = 'board/on-line/visit-statistics'

/** Every request resolves on failure too, after its toast: test its `code`. */
export const statisticsApi = {
  sourceAnalysis: post<R.Chart<R.SourceRow>>('board/overview/source-analysis'),
  customerData: post<R.CustomerCounts>('board/overview/customer-data'),
  customerStatistics: post<R.BarListRow[]>('board/overview/customer-statistics'),
  attributionAnalysis: post<R.Chart<R.BarListRow>>('board/overview/attribution-analysis'),
  statisticsOverviewData: post<R.OverviewFigures>('v2/overview/statistics-overview'),

  customerStatisticsV2: post<R.CustomerStatistics>(customers),
  conversionRateV2: post<R.Conversion>(`${customers}/conversion-rate`),
  dimensionalAnalysisV2: post<R.DimensionAnalysis>(`${customers}/dimensional-analysis`),
  attributionSourceAnalysis: post<R.Split>('v2/overview/attribution-source-analysis'),
  metaForStatistics: send<R.DimensionLists>('GET', `${crm}/crm/field/v1/bind-fields/meta-for-statistics`),
  metaForStatisticsP: send('POST', `${crm}/crm/field/v2/bind-fields/meta-for-statistics`),

  sceneCustomerDoneStatisticsV2: post<R.DealStatistics>('v2/scene-customer/done-statistics'),
  doneStatisticsDeep: post<R.BarResponse>('v2/scene-customer/done-statistics/deep'),
  doneStatisticsCusData: post<R.DealTable>('v3/scene-customer/done-statistics/cus-data'),
  saleRank: post<R.SaleRank[]>('v2/sale/rank'),
  peopleVisits: post<R.ReportTotals>('v2/channel-report/reports-visits', { keepsGaps: true }),
  ranking: post<R.ChannelRank[]>('v2/channel-report/ranking'),

  getAllDataInfo: manager<R.MaterialOverview>('material-overview'),
  materialPvRank: manager<R.MaterialRank>('material-pv-rank'),
  visitorDetail: manager<Record<string, number>>('business-card-visit-detail'),
  sandTabStayTime: manager<R.SandTableStay>('sand-table-average-stay-time'),

  estateDaily: daily<VrzPage<R.ProjectDailyReport>>('GET', 'estate/daily'),
  cliqueDaily: daily<VrzPage<R.ProjectDailyReport>>('POST', 'clique/daily'),
  estateDailyDetail: daily<R.ProjectDailyReport>('GET', 'estate/daily/detail'),
  cliqueDailyDetail: daily<R.ProjectDailyReport[]>('GET', 'clique/daily/detail'),

  // The service offers these too; no page uses them at present.
  sceneCustomerDoneStatistics: post('board/scene-customer/done-statistics'),
  sceneCustomerVisitDone: post('board/scene-customer/visit-done'),
  sceneCustomerAddVisit: post('board/scene-customer/add-visit'),
  sceneCustomerVisit: post('board/scene-customer/visit'),
  sceneCustomerAdd: post('board/scene-customer/add'),
  overviewTeamData: post('board/overview/team-data'),
  overviewSaleData: post('board/overview/sale-data'),
  overviewCusData: post('board/overview/cus-data'),
  overviewCognitionData: post('board/overview/cognition-data'),
  overviewContentData: post('board/overview/content-data'),
  visitorStayTimeRank: manager('visitor-stay-time-rank'),
  visitorActiveDistribute: manager('visitor-active-distribute'),
  sandTabHot: manager('sand-table-hot'),
  salerMaterialShare: manager('saler-material-share'),
  shalerMaterialVisit: manager('shaler-material-visit'),
  dataOverview: post(`${online}/data-overview`),
  dataOverviewChart: post(`${online}/data-overview-line`),
  visitDetails: post(`${online}/visit-details`),
  visitorActiveTime: post(`${online}/visitor-active-time`),
  addCustomer: post('v1/add-customer'),
  visitCustomer: post('v1/visit-customer'),
  customerRank: post('v1/customer-rank'),
  visitRank: post('v1/visit-rank'),
  visitName: post('v1/visit-name'),
  userStatistics: ({ period }: { period: Id }) =>
    vrzRequest(
      `${crm}/crm/customer-center/app/v1/statistics/${encodeURIComponent(period)}`,
      'GET',
      {},
      false,
    ),
}
