/*
 * Pairs the staff pages of the sales centre with the manager account and expected texts. Most of
 * them look at the same employee through `query`, and pages that need more spread it and add their
 * own fields. One case leaves out the manager and expects to be refused.
 */
import type { Tour } from '../tour'

/**
 * Spread into longer queries, so each of those pages keeps the same employee unless targetUserId
 * is given again after it.
 */
const query = { targetUserId: '9001' }
/**
 * Named like the property so that entries can write plain `as`.
 */
const as = 'manager'

/**
 * The detail page has three cases: the plain view, a link straight to comment 510002 under root
 * comment 510001, and employee 9013 opened without the manager account, which expects the refusal.
 */
export default {
  // Who is on the first screen changes with the latest activity.
  'qvapp-sales-center/pages/staff/index': { as, shows: '销售一组' },
  'qvapp-sales-center/pages/staff/card-config': {
    as,
    query: { ...query, name: '许诺', teamName: '销售一组' },
    shows: '高意向占比',
  },
  'qvapp-sales-center/pages/staff/detail/index': [
    { as, query, shows: '需求挖掘' },
    {
      as,
      query: { ...query, tab: 'comment', commentId: '510002', rootCommentId: '510001' },
      shows: '下次接待先确认首付和月供',
    },
    { query: { targetUserId: '9013' }, shows: '无权查看该员工详情' },
  ],
  'qvapp-sales-center/pages/staff/compare/index': { as, query, shows: '区位讲解' },
  'qvapp-sales-center/pages/staff/summary-history/index': { as, query, shows: '模型响应超时' },
  'qvapp-sales-center/pages/staff/view-records/index': { as, query, shows: '顾衡' },
  'qvapp-sales-center/pages/staff/voice-records/index': { as, query, shows: '分析失败' },
  'qvapp-sales-center/pages/staff/voice-detail/index': {
    as,
    query: { ...query, sessionId: '490001' },
    shows: '沈岚',
  },
  'qvapp-sales-center/pages/staff/journey-filter/index': { as, shows: '来访阶段' },
  'qvapp-sales-center/pages/staff/analysis-triggers/index': {
    as,
    query: { ...query, period: 'ALL', modelId: '430001', dimensionCode: 'needs', dimensionName: '需求挖掘' },
    shows: '顾问提到',
  },
  'qvapp-sales-center/pages/staff/analysis-trigger-detail/index': { as, query, shows: '触发记录已失效' },
} satisfies Tour
