/*
 * Lists visits to the dashboards and statistics pages of the sales module, opened by the manager,
 * team leader, consultant and administrator accounts. Fixed values mix with ones worked out at
 * import: a signed report from the sample data and a report day counted back from today. Some
 * pages appear once per role, because the role decides between figures and a refusal.
 */
import dayjs from 'dayjs'
import { moduleAccounts, type Tour } from '../tour'
import { reports } from '../world/sales/reports'

const { manager, teamLeader, consultant, admin } = moduleAccounts
const root = 'qvapp-vrz/qvappPage'
/**
 * First report whose customer has `dealStatus` 3, because the detail page is expected to show a
 * signing. `?.` passes over reports without a customer. With no match, `report.id` below would
 * throw on import.
 */
const report = reports.ofEstate('1102').find(one => one.customer?.dealStatus === 3)!
/**
 * Two days before the module loads, in local time: loaded on 10 March 2025 it is 20250308. The
 * daily log visits therefore move along with the calendar.
 */
const reportId = dayjs().subtract(2, 'day').format('YYYYMMDD')
/**
 * Travels as JSON in the `info` query, so the page gets the visitor from there. The 125 seconds
 * must read as 2 minutes 5 seconds, since 2 × 60 + 5 = 125.
 */
const visitor = {
  nick_name: '小鹿妈妈',
  visit_time: '05-01 10:20',
  visit_pv: 3,
  last_visit_duration_times: 125,
}
/**
 * Builds a consultant's visit to one tab: `board(4, '总套数')` gives the query `{ checkTab: 4 }` and
 * that text. The first data board visit sends no `checkTab` and so covers the page as it opens.
 */
const board = (checkTab: number, shows: string) => ({ as: consultant, query: { checkTab }, shows })

// Without a stored drill-down record the detail pages show the whole project over all times.
export default {
  [`${root}/adminPages/dataExhibition/index`]: { as: admin, shows: '线上总访问人数' },
  [`${root}/adminPages/projectLogList/index`]: [
    { as: manager, shows: '【江湾壹号】案场日报' },
    { as: admin, shows: '今日案场新获取客户' },
    { as: consultant, shows: '暂无日报查看权限' },
  ],
  [`${root}/adminPages/projectLogDetails/index`]: [
    { as: manager, query: { reportId, logType: 2 }, shows: '累计签约' },
    { as: admin, query: { reportId, logType: 1 }, shows: '【江湾壹号】案场日报' },
  ],
  [`${root}/managerpages/statistical/index`]: [
    { as: manager, shows: '渠道推荐' },
    { as: teamLeader, shows: '江湾一组' },
  ],
  [`${root}/managerpages/statistical/pages/reportListUnocss`]: {
    as: manager,
    query: { repChannelId: '6711' },
    shows: '报备经纪人：',
  },
  [`${root}/managerpages/statistical/pages/customerDetailUnocss`]: {
    as: manager,
    query: { repId: report.id },
    shows: '客户签约',
  },
  [`${root}/pages/dataBoard/dataBoard`]: [
    { as: consultant, shows: '意向级别' },
    board(4, '总套数'),
    board(1, '物料访问排行'),
    board(2, '江湾壹号全景沙盘'),
    board(3, '服务项目'),
  ],
  [`${root}/pages/customer/customerDetail/customerDetail`]: {
    as: consultant,
    query: { info: JSON.stringify(visitor) },
    shows: '2分5秒',
  },
  [`${root}/pages/statistic-customer-list/index`]: [
    { as: manager, shows: '完善度' },
    { as: admin, shows: '当前身份无法查看客户明细' },
  ],
  [`${root}/pages/statistic-customer-list-analyze/index`]: { as: teamLeader, shows: '完善度' },
  [`${root}/pages/statistic-deal-detail/index`]: { as: manager, shows: '1-1-1202' },
  [`${root}/pages/statistical/detail`]: { as: manager, shows: '案场自访' },
  [`${root}/pages/statistical/lydetail`]: { as: manager, shows: '户外广告' },
  [`${root}/pages/statistical/newdetail`]: { as: manager, shows: '江湾一组' },
  [`${root}/pages/statistical/tabledetail`]: { as: manager, shows: '万元' },
} satisfies Tour
