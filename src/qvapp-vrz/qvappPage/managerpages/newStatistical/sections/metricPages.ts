/** What differs between the metric sections of the project scope. */
import type { LooseRecord } from '@/utils/looseFields'
import * as customers from '../helpers/customerMappers'
import type { DetailType } from '../helpers/detailNavigation'
import type { HouseTradeType } from '../helpers/houseRows'
import { hasReportDetailAccess } from '../helpers/reportDetailAccess'
import { saleManagerStatApi as api, type StatRequest } from '../helpers/saleManagerStatApi'
import { isEstateSwitchUser } from '../helpers/selectedEstate'
import type { StatRank } from '../helpers/statAnswers'
import {
  mapTeamChips,
  type MetricCardData,
  type MetricSummary,
  type RankRow,
  salespersonOf,
  sourceOf,
  type TeamChip,
} from '../helpers/statFigures'
import { visitMetricParams } from '../helpers/statFrame'
import { lastIdSegment } from '../helpers/statText'
import * as trades from '../helpers/tradeMappers'

/**
 * The request and its mapper belong together: `map` has to fit the answer of this `request`.
 */
interface RankTab {
  label: string
  request: StatRequest
  map(answer: LooseRecord): RankRow[]
  /** Shown with the value of a row that has no figures of its own. */
  valueLabel?: string
}

/**
 * Describes one metric section as data: which requests fill its parts, how the answers become
 * cards, chips and rankings, and which keys lead to the list behind a figure. A metric leaves out
 * the parts it lacks: clues have no `sources`, and visits have no `houses`.
 */
export interface MetricPage {
  detailType: DetailType
  /** The breadcrumb's first texts. */
  roots: string[]
  /**
   * The mapper takes its answers by position, so `requests` must keep the order of its arguments.
   * This matters for `signCustomer`, which has two.
   */
  summary: { requests: StatRequest[]; map(...answers: LooseRecord[]): MetricSummary }
  /** The request keys of the chosen summary card and source card. */
  drill(metricId: string, sourceId: string): LooseRecord
  /**
   * `map` also receives the summary's answer, so that it can fall back on figures already there,
   * as visits do.
   */
  sources?: {
    request: StatRequest
    map(answer: LooseRecord, summaryAnswer: LooseRecord): MetricCardData[]
    /** The summary holds the whole split, and a chosen source card outlasts a change of summary card. */
    isIndependent?: boolean
  }
  /**
   * `sends` is `teamId` alone for the three trade metrics and both keys for new customers; clues,
   * visits and payments leave it out.
   */
  teams?: { request: StatRequest; map(answer: LooseRecord): TeamChip[]; sends?: ('teamId' | 'onlyId')[] }
  /**
   * `rowFilter` turns a row's key into request keys. Clues alone define it, to pass the key on as
   * `saleId`.
   */
  chart: { request: StatRequest; extra?: LooseRecord; rowFilter?(key: string): LooseRecord }
  /**
   * Payments alone set `valueKey` and `moneyKey`, to `returnNumber` and `returnMoney`.
   */
  houses?: {
    request: StatRequest
    tradeType: HouseTradeType
    title: string
    valueKey?: string
    moneyKey?: string
  }
  rankTabs: RankTab[]
  /** The ranking's title follows the chosen card. */
  hasCardRankTitle?: boolean
  /**
   * The three trade metrics name `tradeNumber` and payments `returnMoney`. Payments also put the
   * same key into the chart's `extra`, so the two must change together.
   */
  directionKey?: string
  hidesMetricCrumb?: boolean
  teamCrumb?(name: string): string
  /** A new period starts again at the whole metric. */
  resetsOnPeriod?: boolean
  /** A failed refresh leaves the figures on show. */
  keepsOnFailure?: boolean
  /** A ranking's row opens its list even when its chart fails to load. */
  opensWithoutChart?: boolean
  /** Asked on opening and, once granted, again at every tap that opens a list. */
  mayDrill?(): boolean | Promise<boolean>
}

/**
 * Makes a `drill` that looks up the summary card and ignores the source card: in the clue table
 * `active` gives `{ type: 'CLUE_LIVE' }`. An id outside the table gives an undefined `type` and
 * does not throw.
 */
const typeBy = (types: Record<string, string>) => (id: string) => ({ type: types[id] })

/**
 * Two rankings by head count, one grouped by source and one by salesperson. Both mappers get the
 * same `list` and `count`, so the two answers must share these names, such as `visitRanks` and
 * `visitNumber` for visits.
 */
const countTabs = (
  list: string,
  count: keyof StatRank,
  bySource: StatRequest,
  bySale: StatRequest,
): RankTab[] => [
  {
    label: '客户来源排名',
    request: bySource,
    map: customers.mapCountRanks(list, count, sourceOf),
    valueLabel: '客户',
  },
  {
    label: '销售接待排名',
    request: bySale,
    map: customers.mapCountRanks(list, count, salespersonOf),
    valueLabel: '客户',
  },
]

/**
 * `word` serves the salesperson tab twice: `认购` makes the label `销售认购排名` and also goes to the
 * mapper, where the source tab passes `全部`. `hasArea` applies to both tabs, and only `认筹` turns it
 * off.
 */
const tradeTabs = (word: string, bySource: StatRequest, bySale: StatRequest, hasArea = true): RankTab[] => [
  { label: '客户来源排名', request: bySource, map: trades.mapTradeRanks(sourceOf, '全部', hasArea) },
  { label: `销售${word}排名`, request: bySale, map: trades.mapTradeRanks(salespersonOf, word, hasArea) },
]

/**
 * Shared by the `PRE`, `SUB` and `SIGN` metrics, whose team answers are all read by `tradeNumber`.
 */
const tradeTeams = (request: StatRequest): MetricPage['teams'] => ({
  request,
  map: answer => mapTeamChips(answer, 'tradeNumber', true),
  sends: ['teamId'],
})

/**
 * Each entry's `detailType` selects the entry of `listKinds` behind its figures, so the `type` and
 * `status` codes that `drill` gives must be ones that list's requests understand.
 */
export const metricPages: Record<string, MetricPage> = {
  customerClue: {
    detailType: 'CLUE',
    roots: ['客户线索'],
    summary: { requests: [api.clueStatistics], map: customers.mapClueSummary },
    drill: typeBy({ new: 'CLUE_ADD', active: 'CLUE_LIVE' }),
    teams: { request: api.clueTeamRankDetail, map: answer => mapTeamChips(answer, 'clueNumber') },
    chart: { request: api.clueCycleStatistics, rowFilter: key => ({ saleId: lastIdSegment(key) || key }) },
    rankTabs: [{ label: '线索排名', request: api.clueSaleRankDetail, map: customers.mapClueRanks }],
    resetsOnPeriod: true,
    opensWithoutChart: true,
    keepsOnFailure: true,
    // Refuses the same users from whom `tabsOf` withholds the customer list.
    mayDrill: () => !isEstateSwitchUser(),
  },
  reportCustomer: {
    detailType: 'REPORT',
    roots: ['报备客户'],
    summary: { requests: [api.reportStatistics], map: customers.mapReportSummary },
    drill: typeBy({ public: 'REP_PEOPLE', self: 'REP_SELF', agency: 'REP_AGENCY' }),
    chart: { request: api.reportCycleStatistics },
    rankTabs: [{ label: '排名', request: api.reportRankDetail, map: customers.mapReportRanks }],
    hasCardRankTitle: true,
    keepsOnFailure: true,
    mayDrill: hasReportDetailAccess,
  },
  newCustomer: {
    detailType: 'NEW',
    roots: ['新增客户'],
    summary: { requests: [api.addCustomStatistics], map: customers.mapNewCustomerSummary },
    drill: typeBy({ onsite: 'CUSTOM_COURT', channel: 'CUSTOM_CHANNEL' }),
    teams: {
      request: api.addCustomTeamRankDetail,
      map: answer => mapTeamChips(answer, 'customNumber'),
      sends: ['teamId', 'onlyId'],
    },
    chart: { request: api.addCustomCycleStatistics },
    rankTabs: countTabs('customRanks', 'customNumber', api.addCustomRankDetail, api.addCustomSaleRankDetail),
    keepsOnFailure: true,
  },
  visitCustomer: {
    detailType: 'VISIT',
    roots: ['到访客户'],
    summary: { requests: [api.visitStatistics], map: customers.mapVisitSummary },
    // Merges the keys of both chosen cards. The source is spread last, so it wins where both set
    // the same key.
    drill: (status, source) => ({ ...visitMetricParams(status), ...visitMetricParams(source) }),
    sources: {
      request: api.visitSourceStatistics,
      // Each half falls back by itself: a split that holds only `courtVisit` still takes its
      // channel figures from the summary's `channelVisit`.
      map: (split, all) =>
        customers.sourceCards(split.courtVisit ?? all.courtVisit, split.channelVisit ?? all.channelVisit),
      isIndependent: true,
    },
    teams: { request: api.visitTeamRankDetail, map: answer => mapTeamChips(answer, 'visitNumber') },
    chart: { request: api.visitCycleStatistics },
    rankTabs: countTabs('visitRanks', 'visitNumber', api.visitRankDetail, api.visitSaleRankDetail),
  },
  preCustomer: {
    detailType: 'PRE',
    roots: ['认筹客户'],
    summary: { requests: [api.preStatistics], map: trades.mapPreSummary },
    // The two cards fill separate keys, the summary card `status` and the source card `type`, so
    // any pair of them can be combined.
    drill: (metric, source) => ({
      status: trades.preStatusCode(metric),
      type: trades.sourceTypeCode(source, 'PRE'),
    }),
    sources: {
      request: api.preSourceStatistics,
      map: answer => trades.mapSourceSplit(answer.courtPre, answer.channelPre, false),
    },
    teams: tradeTeams(api.preTeamRankDetail),
    // Drops a single `组` from the end only: `一组` becomes `一`, while a `组` elsewhere in the name
    // stays.
    teamCrumb: name => name.replace(/组$/, ''),
    chart: { request: api.preCycleStatistics },
    opensWithoutChart: true,
    rankTabs: tradeTabs('认筹', api.preRankDetail, api.preSaleRankDetail, false),
    directionKey: 'tradeNumber',
  },
  subCustomer: {
    detailType: 'SUB',
    roots: ['认购客户'],
    summary: { requests: [api.subStatistics], map: trades.mapSubSummary },
    // The trade code given to `sourceTypeCode` has to agree with `detailType`, as the source's
    // code is looked up for that trade.
    drill: (metric, source) => ({
      status: trades.subStatusCode(metric),
      type: trades.sourceTypeCode(source, 'SUB'),
    }),
    hidesMetricCrumb: true,
    sources: {
      request: api.subSourceStatistics,
      map: answer => trades.mapSourceSplit(answer.courtSub, answer.channelSub),
    },
    teams: tradeTeams(api.subTeamRankDetail),
    chart: { request: api.subCycleStatistics },
    houses: { request: api.subHouseBuildStatistics, tradeType: 'SUB', title: '认购客户' },
    rankTabs: tradeTabs('认购', api.subRankDetail, api.subSaleRankDetail),
    directionKey: 'tradeNumber',
  },
  signCustomer: {
    detailType: 'SIGN',
    roots: ['签约客户'],
    summary: { requests: [api.signStatistics, api.signSourceStatistics], map: trades.mapSignSummary },
    // Signing has no `sources`, and its summary already draws on the source statistics. The
    // summary card's id is therefore read as the source, and `status` is the same for every card.
    drill: metric => ({ status: '1', type: trades.sourceTypeCode(metric, 'SIGN') }),
    teams: tradeTeams(api.signTeamRankDetail),
    chart: { request: api.signCycleStatistics },
    houses: { request: api.signHouseBuildStatistics, tradeType: 'SIGN', title: '签约客户' },
    rankTabs: tradeTabs('签约', api.signRankDetail, api.signSaleRankDetail),
    directionKey: 'tradeNumber',
  },
  paymentCustomer: {
    detailType: 'RETURN',
    roots: ['回款统计', '已回款'],
    summary: { requests: [api.returnStatistics], map: trades.mapReturnSummary },
    // No card narrows the payments: whichever is chosen, `drill` adds no key to the list's
    // request.
    drill: () => ({}),
    teams: { request: api.returnTeamRankDetail, map: answer => mapTeamChips(answer, 'returnMoney') },
    chart: { request: api.returnCycleStatistics, extra: { directionKey: 'returnMoney' } },
    houses: {
      request: api.returnHouseBuildStatistics,
      tradeType: 'RETURN',
      title: '回款统计',
      valueKey: 'returnNumber',
      moneyKey: 'returnMoney',
    },
    rankTabs: [{ label: '回款排名', request: api.returnSaleRankDetail, map: trades.mapReturnSaleRanks }],
    directionKey: 'returnMoney',
  },
}
