/*
 * Lists visits to the weekly and daily report pages and those around them, pairing readable
 * reports with refused ones, such as a daily report that only project managers may see.
 */
import type { Tour } from '../tour'

/**
 * Spread or passed whole, so the report page for outsiders, the reader view and the manager pages
 * open the same report.
 */
const week = { reportId: '9211010' }

export default {
  'qvapp-aicard/weeklyReport/index': [
    { as: 'manager', query: { reportId: '9211011' }, shows: '周末到访集中' },
    { as: 'nobody', query: { ...week, type: 'outside' }, shows: '本周到访客户' },
  ],
  'qvapp-aicard/weeklyReport/readerIndex': { as: 'manager', query: week, shows: '特殊到访客户' },
  'qvapp-aicard/dailyReport/index': [
    { as: 'manager', query: { reportId: '9111011' }, shows: '平均话术执行率' },
    { query: { reportId: 'latest' }, shows: '仅项目管理人员可以查看' },
  ],
  'qvapp-aicard/salePaperFeedback/index': [
    { as: 'manager', query: { type: 2, ...week }, shows: '请选择遗漏的话术点' },
    { query: { type: 2 }, shows: '参数不正确' },
  ],
  'qvapp-aicard/managePaper/managePaper': { as: 'manager', query: week, shows: '录音覆盖率' },
  'qvapp-aicard/aiCard/visitListReport': { as: 'manager', query: week, shows: '共 ' },
} satisfies Tour
