/** What differs between the lists behind the figures. */
import type { LooseRecord } from '@/utils/looseFields'
import type { DetailType } from '../helpers/detailNavigation'
import * as rows from '../helpers/listRows'
import { saleManagerStatApi as api, type StatRequest } from '../helpers/saleManagerStatApi'
import { type FilterOffer, fullOffer } from '../helpers/statFrame'
import { lastIdSegment } from '../helpers/statText'
import { customerOffer } from '../helpers/tabs'

export interface RowSource {
  request: StatRequest
  /**
   * Turns one row of the answer into the fields of a card. The paging code adds `rowKey`
   * afterwards, so a `rowKey` returned here is overwritten.
   */
  map(row: LooseRecord): LooseRecord
  card: 'customer' | 'clue' | 'report' | 'deal'
  /** Further props of a customer card. */
  cardProps?: LooseRecord
}

/**
 * One entry for each detail type. Without `analysis` the page offers a single list tab, and with
 * `deals` it gains a tab of transactions. Where `filter` is set, the filter's value replaces the
 * matching keys that came with the route.
 */
export interface ListKind {
  title: string
  list: RowSource
  deals?: RowSource
  analysis?: { request: StatRequest; unit?: string }
  searchPage: string
  filter?: FilterOffer
  /** Completes the request's keys. */
  complete?(params: LooseRecord): LooseRecord
}

/**
 * Picks the salesperson in the order `onlyId`, `saleId`, `singleSaleId` and sends the winner as
 * `saleId`; the other two never reach the request. The last segment of the id is used if there is
 * one, otherwise the whole key. A missing `type` becomes `CLUE_ADD`.
 */
function clueParams({ onlyId, singleSaleId, ...params }: LooseRecord) {
  const key = onlyId || params.saleId || singleSaleId
  return { ...params, type: params.type || 'CLUE_ADD', saleId: key && (lastIdSegment(key) || key) }
}

const customers = (request: StatRequest): RowSource => ({
  request,
  map: rows.mapStatCustomerRow,
  card: 'customer',
})

/**
 * `word` goes into both track labels: `回款` gives `回款时间` and `回款房源`.
 */
const tradeCustomers = (request: StatRequest, word: string, hideTrackSecondary = false): RowSource => ({
  request,
  map: rows.mapStatTradeCustomerRow,
  card: 'customer',
  cardProps: {
    showStatusBadge: false,
    trackPrimaryLabel: `${word}时间`,
    trackSecondaryLabel: `${word}房源`,
    hideTrackSecondary,
  },
})

/**
 * Builds the API names from the stem: `pre` reads `preCustomerList`, `preList` and
 * `preDimensionalAnalysis`, so the three must keep this naming. Only `pre` hides the secondary
 * track line and takes `customerOffer` in place of `fullOffer`.
 */
function trade(name: 'pre' | 'sub' | 'sign', title: string): ListKind {
  return {
    title,
    list: tradeCustomers(api[`${name}CustomerList`], '交易', name === 'pre'),
    deals: { request: api[`${name}List`], map: rows.mapStatDealRow, card: 'deal' },
    analysis: { request: api[`${name}DimensionalAnalysis`], unit: '组' },
    searchPage: 'customerSearch',
    filter: name === 'pre' ? customerOffer : fullOffer,
    // Spread first, so a `tradeType` carried by the route is overwritten: `sub` sends `SUB`.
    complete: params => ({ ...params, tradeType: name.toUpperCase() }),
  }
}

export const listKinds: Record<DetailType, ListKind> = {
  CLUE: {
    title: '客户线索',
    list: { request: api.clueList, map: rows.mapStatClueRow, card: 'clue' },
    searchPage: 'clueSearch',
    complete: clueParams,
  },
  NEW: {
    title: '新增客户',
    list: customers(api.addCustomList),
    analysis: { request: api.addCustomDimensionalAnalysis },
    searchPage: 'customerSearch',
  },
  REPORT: {
    title: '报备客户',
    list: { request: api.reportList, map: rows.mapStatReportRow, card: 'report' },
    analysis: { request: api.reportDimensionalAnalysis, unit: '人' },
    searchPage: 'reportSearch',
  },
  VISIT: {
    title: '到访客户',
    list: customers(api.visitList),
    analysis: { request: api.visitDimensionalAnalysis, unit: '组' },
    searchPage: 'customerSearch',
    filter: customerOffer,
  },
  PRE: trade('pre', '认筹客户'),
  SUB: trade('sub', '认购客户'),
  SIGN: trade('sign', '签约客户'),
  RETURN: {
    title: '回款客户',
    list: tradeCustomers(api.returnCustomerList, '回款'),
    analysis: { request: api.returnDimensionalAnalysis, unit: '组' },
    searchPage: 'customerSearch',
    filter: fullOffer,
  },
}

/**
 * The order matters when this is given to `readDetailRoute`: its first entry, `VISIT`, serves a
 * route that names none of these types.
 */
export const visitListTypes: DetailType[] = ['VISIT', 'PRE', 'SUB', 'SIGN', 'RETURN']
