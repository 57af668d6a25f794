/** The responses of the statistics service. Any field or list may be missing or null. */
import type { Id } from './api/records'

export type List<T> = T[] | null

/** `type` says what a tap opens: 0 nothing, 2 a team, 3 a consultant; on a source, anything above 0 opens it. */
export interface BarListRow {
  name?: string
  value?: number
  newCusValue?: number
  oldCusValue?: number
  id?: Id
  type?: number
  dataType?: number
  extKeyId?: Id
}

export interface Split {
  total?: number
  data?: List<BarListRow>
}

export interface Chart<Row> {
  total?: number
  chart?: List<Row>
}

export interface CustomerStatistics {
  barData?: Split | null
  timeline?: Split | null
  attribution?: Split | null
}

/** What the detail pages read, whichever request their record names. */
export interface BarResponse extends CustomerStatistics, Split {
  totalNum?: number
  totalArea?: number
}

export type Conversion = { visitTotal?: number } & {
  [stage in 'reservation' | 'purchase' | 'signing']?: { total?: number; rate?: number } | null
}

export interface DimensionAnalysis {
  total?: number
  items?: List<{ total?: number; name?: string; extKeyId?: Id }>
}

export interface Dimension {
  fieldId: Id
  fieldName?: string
  level?: Id
  canRemove?: boolean
}

export interface DimensionLists {
  selected?: List<Dimension>
  notSelected?: List<Dimension>
}

export interface DealStage {
  /** In ten thousand yuan. */
  price?: number
  number?: number
  area?: number
  groupPrice?: List<BarListRow>
  groupNumber?: List<BarListRow>
  groupArea?: List<BarListRow>
}

export type DealStatistics = { totalRate?: number; totalVisitValue?: number; totalAddValue?: number } & {
  [stage in 'reservation' | 'purchase' | 'signing' | 'investmentYield']?: DealStage | null
}

export type DealRow = { name?: string; houseNo?: string; price?: Id; area?: Id; time?: string }

export interface DealTable {
  data?: List<DealRow>
  totalPages?: number
  totalNum?: number
  totalPrice?: number
  totalArea?: number
}

export type CustomerCounts = {
  [field in 'totalCus' | 'addCus' | 'visitCus' | 'visitTotalUv' | 'shareTotalUv' | 'filingCus']?: number
}

export type SourceRow = { channelName?: string; knowWayName?: string; firstVisitType?: Id; cusNum?: number }

export interface OverviewItem {
  name?: string
  value?: number
  channelIds?: List<Id>
  ident?: Id
  dataType?: number
}

export type OverviewFigures = {
  [group in 'newCustomer' | 'visit' | 'report' | 'deal']?: List<OverviewItem>
}

export interface ReportTotals {
  totalVisits?: number
  totalReports?: number
  groupReports?: List<{ times?: string; num?: number }>
  groupVisits?: List<{ num?: number }>
}

export type ChannelRank = {
  repChannelId?: Id
  compName?: string
  reports?: number
  visits?: number
  per?: number
}

/** `value` is the ranked metric; a conversion rate comes in hundredths of a percent. */
export type SaleRank = { saleId?: Id; name?: string; nickName?: string; phone?: string; value?: number }

/** The answer of the sales manager's requests. */
export interface MaterialAnswer<Row> {
  data?: List<Row>
}
export type MaterialRank = { cmeType?: Id; pv?: number; uv?: number }

export interface MaterialOverview {
  pv?: number
  uv?: number
  saleCount?: number
  shareCount?: number
  lineChartDataList?: List<{
    subIndex?: string
    pv?: number
    uv?: number
    shareCount?: number
    sharePeopleCount?: number
  }>
}

export interface SandTableStay {
  durationTime?: number
  pageDetail?: List<{ durationTime?: number; pageTitle?: string }>
}

export type DealSource = { name?: string; tradeNumber?: Id; tradeMoney?: Id; area?: Id }

/** Figures are named by a stem and a period, as in `crmSubHouseWeek`. Amounts are hundredths of a yuan. */
export interface ProjectDailyReport {
  reportId?: Id
  /** 1 group report, 2 project report. */
  type?: number
  showTimeStr?: string
  showTitle?: string
  startTime?: string
  endTime?: string
  sendContent?: { [on in `${'cus' | 'rep' | 'pre' | 'sub' | 'sign' | 'return'}DataOn`]?: boolean } | null
  [figure: string]: any
}

export type VisitFigures = {
  visitPv?: number
  totalVisitors?: number
  sharePv?: number
  totalSharers?: number
}

export interface ContentPanelData {
  overView?: VisitFigures | null
  lineList?: List<VisitFigures & { timeScale?: string }>
  aiCard?: Record<string, number | undefined> | null
  singleHeatAnalysis?: List<VisitFigures & { pageTitle?: string }>
  singlePeopleStopTimes?: {
    peopleStayTime?: number
    sandTables?: List<{ pageTitle?: string; durationTimes?: number }>
  } | null
  materialAccess?: List<VisitFigures & { contentType?: Id }>
}

export interface ContentTimeline {
  statisticsCharts?: List<{ timescale?: string; visit_pv?: number }>
}

export interface VisitorRankRow {
  nick_name?: string
  visit_time?: string
  visit_pv?: number
  last_visit_duration_times?: number
  user_id?: Id
  oppId?: Id
  cusId?: Id
}
