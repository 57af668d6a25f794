/** The data-card service and the estate tree. */
import type { ResistancePointRow, ResistanceText } from './resistance'
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost, type ServiceOptions } from '@/qv-base/http/serviceRequest'

export interface OrgNode {
  /**
   * May be null, so check it before using it as a key or for a lookup.
   */
  id: string | null
  parentId?: string | null
  name?: string
  /** 0 group, 1 region, 2 city, 3 project. */
  type?: number
  sort?: number
  relationId?: string | null
  /**
   * Null and missing both have to count as no children when walking down the tree.
   */
  subNodes?: OrgNode[] | null
}

export interface DataCard {
  id: string
  name: string
  type: string
  rank: number
  classifyType: string
  /** 1 means that the card is shown. */
  hasHide: number
  /** JSON text. */
  configData?: string | null
}

export interface CardStatRequest {
  orgNodes: OrgNode[]
  startTime: string
  endTime: string
}

export interface BasicFigure {
  key: string
  /**
   * Null or missing is not the same as 0: a fallback written as `statValue || '-'` would also hide
   * a real 0, while `??` keeps it.
   */
  statValue?: number | null
  /** 1 means that the figure is shown. */
  hasHide?: number
  /** 1 above the average, -1 below it. */
  hasAvg?: number
}

export interface BasicOrgRow {
  orgId: string
  /** The nodes one level down. */
  orgIds: string[] | null
  name: string
  type: number
  basicDataStatDTOList: BasicFigure[] | null
}

export interface ReceptionCounts {
  receptionNum?: number
  forcedOrderNum?: number
}

export interface VisitorRow {
  customerAvatar?: { url?: string } | null
  customerName?: string
  visitCount?: number
  estateName?: string
  /** Minutes since the event. */
  time?: number
  userName?: string
}

export interface TransferFigures {
  visitNum?: number
  durationAvg?: number
  serviceScore?: number
  coverAvgRate?: number
  transferAvgRate?: number
}
/**
 * One shape for the pages by project and by user, so either name may be missing.
 */
export interface TransferRow extends TransferFigures {
  estateName?: string
  userName?: string
}

export interface SourceRow {
  address: string
  num: number
}

export interface BudgetRangeRow {
  estateName?: string
  min?: number
  max?: number
}

export interface RiskTotals {
  riskNum?: number
  specialRate?: number
}
export interface RiskRow extends RiskTotals {
  estateName?: string
  userName?: string
}

/**
 * The functions made by `stat` take looser parameters, so `className` is enforced only where a
 * caller gives its query this type.
 */
export type ResistanceDetailQuery = CardStatRequest & { className: string }
export interface StatPage<T> {
  content?: T[]
  total?: number
}

const prefix = servicePrefixes.VUREDIR
/**
 * Builds one request function per path: `stat<T>(url)` fixes the address, and the returned
 * function posts the parameters given to it. `Partial` and the open record let paging and filter
 * keys through, but also mean that the compiler won't report a missing time range or a misspelt
 * key. `T` only labels the answer; nothing here checks it at run time.
 */
const stat =
  <T>(url: string) =>
  (params: Partial<CardStatRequest> & Record<string, any>) =>
    servicePost<T>({ prefix, url, params })

/**
 * `options` is spread first, so `prefix` and `url` win over anything in it. The tree is read under
 * another prefix than the cards.
 */
export const getEstateTree = (options: Pick<ServiceOptions, 'isShowToast'> = {}) =>
  serviceGet<OrgNode>({ ...options, prefix: servicePrefixes.SAAS, url: '/v2/estate/tree/list' })

export const getCardInfoList = () => serviceGet<DataCard[]>({ prefix, url: '/card/info/list' })
export const initCardConfig = () => serviceGet({ prefix, url: '/card/init/config' })
export const editCardInfoDetail = (card: DataCard) =>
  servicePost({ prefix, url: '/card/info/detail/edit', params: card, isFormatParams: true })
export const editCardInfoList = (cards: DataCard[]) =>
  servicePost({ prefix, url: '/card/info/edit', params: cards, isFormatParams: true })

export const getBasicDataStat = stat<BasicFigure[]>('/basic-data/stat')
/**
 * The answer is either a bare array or a page, so test it with `Array.isArray` before reading rows
 * or `content`.
 */
export const getBasicDataOrgStat = stat<BasicOrgRow[] | StatPage<BasicOrgRow>>('/basic-data/org/stat')

/** Rejects on failure, without a toast. */
export const getRealTimeReceptionStat = (params: CardStatRequest & { type: string }) =>
  POST<ReceptionCounts>({ url: `${prefix}/real-time-reception/stat`, params, isShowToast: 'none' })
export const getRealTimeReceptionPage = stat<StatPage<VisitorRow>>('/real-time-reception/stat/page')

/**
 * Here too a caller has to tell the two shapes apart first.
 */
type TransferPage = TransferRow[] | StatPage<TransferRow>
export const getTransferProcessStat = stat<TransferFigures>('/transfer-process/stat')
export const getTransferProcessProjectPage = stat<TransferPage>('/transfer-process/stat/project/page')
export const getTransferProcessUserPage = stat<TransferPage>('/transfer-process/stat/user/page')

export const getCustomerSourcePage = stat<StatPage<SourceRow>>('/customer-source/stat/page')

export const getResistancePointStat = stat<ResistancePointRow[]>('/resistance-point/stat')
export const getResistancePointTexts = stat<StatPage<ResistanceText>>('/resistance-point/statdetail/texts')
export const getResistancePointAiAnalysis = stat<{ aiAnalysis?: string }>(
  '/resistance-point/resistance-point/detail/ai',
)

export const getBudgetRangeStat = stat<BudgetRangeRow[]>('/budget-range/stat')

export const getRiskStat = stat<RiskTotals>('/risk/stat')
/**
 * A bare array, while the detail and special lists below come as pages with `content`.
 */
export const getRiskStatList = stat<RiskRow[]>('/risk/stat/list')
export const getRiskStatDetail = stat<StatPage<RiskRow>>('/risk/stat/detail')
export const getRiskStatSpecial = stat<StatPage<RiskRow>>('/risk/stat/special')
