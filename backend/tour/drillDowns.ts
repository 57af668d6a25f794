/*
 * Lists visits to the detail pages behind the board's figures. They are written under short page
 * names and get their full paths in the export at the end. Some visits carry a query that mimics a
 * jump from a staff member's metric, others open the page directly.
 */
import type { Tour, Visit } from '../tour'

const as = 'manager'
/**
 * `jump('deal_count', 'ALL')` asks for that metric of user 9001 over all times; without the second
 * argument the period is the last 30 days.
 */
const jump = (staffMetricCode: string, staffPeriod = 'LAST_30_DAYS') => ({
  staffMetricCode,
  staffUserId: '9001',
  staffPeriod,
})

/**
 * The annotation checks these visits here, before the path prefix is added. A key must be the last
 * part of the page path.
 */
const visits: Record<string, Visit | Visit[]> = {
  dealCount: [
    { as, shows: '销售一组' },
    { as, query: jump('deal_count', 'ALL'), shows: '签约' },
  ],
  intentCount: { as, shows: 'A级客户' },
  visitCount: { as, query: jump('reception_count'), shows: '销售一组' },
  followCount: { as, shows: '销售一组' },
  timeCount: { as, query: jump('avg_reception_duration'), shows: '60-120分钟' },
  displayData: { as, shows: '销售一组' },
  qualityData: { as, shows: '销售一组' },
  useData: { as, shows: '销售一组' },
  specialVisitList: { as, shows: '老客户' },
  hotWordList: { as, shows: '朝南' },
  warningList: { as, query: jump('risk_trigger_count', 'ALL'), shows: '私自让价' },
  demandList: { as, shows: '首付来源' },
  projectSellList: { as, shows: '地铁距离' },
  attentionIndex: { as: 'consultant', shows: '总价偏高' },
  aDetailList: { as, query: { params: { className: '总价偏高', config: {} } }, shows: '****' },
  saleAnalyse: { as, query: { modelId: '430001' }, shows: '销售一组' },
  demandAnalyse: { as, query: { modelId: '430003' }, shows: '销售一组' },
  communicationAnalyse: [
    { as, query: { modelId: '430006', name: '沟通表现' }, shows: '销售一组' },
    { as, shows: '请先选择沟通模型' },
  ],
  // The rankings open on today, so they show the visits that the sample project always has today.
  lunexDeal: { as, shows: '许诺' },
  lunexFocus: { as, shows: '学区' },
  lunexUntraded: { as, shows: '等老房卖出' },
  lunexSpecial: { as, shows: '特殊接诊排名' },
  lunexRisk: { as, shows: '学区承诺' },
  lunexPlan: { as, shows: '林晓' },
  lunexPanke: { as, shows: '许诺' },
  lunexRecording: { as, shows: '许诺' },
  goldenUsage: { as, shows: '许诺' },
  vorclawUsage: { as, shows: '许诺' },
}

/**
 * Turns `hotWordList` into `qvapp-quantum/dataDetail/hotWordList` and keeps its visits as they
 * are, whether one or an array.
 */
export default Object.fromEntries(
  Object.entries(visits).map(([page, visit]) => [`qvapp-quantum/dataDetail/${page}`, visit]),
) satisfies Tour
