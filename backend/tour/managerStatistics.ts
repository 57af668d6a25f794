/*
 * Lists visits to the manager's statistics: the overview with its sections, and the detail and
 * search pages behind it. Two helpers build most of the visits, and both open the page as manager.
 */
import { moduleAccounts, type Tour } from '../tour'

const { manager, teamLeader, admin } = moduleAccounts
const root = 'qvapp-vrz/qvappPage/managerpages/newStatistical'

/**
 * Months count from zero, so this runs from 1 January 2015 to 1 January 2099 in local time, as
 * milliseconds.
 */
const allTime = {
  startTime: new Date(2015, 0, 1).getTime(),
  endTime: new Date(2099, 0, 1).getTime(),
  selectDateIndex: 0,
}
/**
 * The overview sections get their date filter as a JSON string in the query.
 */
const state = JSON.stringify({ date: allTime })
/**
 * `section('tab-clue', '未分配')` opens that section in the `project` scope. Only the channel report
 * passes a third argument to change the scope.
 */
const section = (id: string, shows: string, scope = 'project') => ({
  as: manager,
  query: { scope, section: id, state },
  shows,
})
/**
 * For pages without a section or state; `{}` opens the page with its own defaults.
 */
const visit = (query: Record<string, unknown>, shows: string) => ({ as: manager, query, shows })

export default {
  [`${root}/index`]: [
    { as: manager, shows: '正常认购' },
    { as: teamLeader, shows: '江湾一组' },
    { as: admin, shows: '江湾壹号' },
    section('tab-clue', '未分配'),
    section('tab-report', '邵青'),
    section('tab-new', '案场自访'),
    section('tab-visit', '中介分销'),
    section('tab-pre', '自渠拓客'),
    section('tab-sub', '江景塔楼'),
    section('tab-sign', '江景塔楼'),
    section('tab-payment', '江景塔楼'),
    section('channel-report', '安家房产文三店', 'channel'),
  ],
  [`${root}/pages/clueDetailList`]: visit({}, '分配时间：'),
  [`${root}/pages/newCustomerDetailList`]: [visit({}, '完善度'), visit({ tab: 'analyze' }, '认知途径')],
  [`${root}/pages/reportDetailList`]: [
    visit({}, '报备经纪人：'),
    visit({ funnelOnly: 1, metricCode: 'REPORT_CUSTOMER' }, '转化率'),
  ],
  [`${root}/pages/visitDetailList`]: [
    visit({}, '到访时间：'),
    visit({ detailType: 'SIGN' }, '交易房源：'),
    visit({ detailType: 'RETURN' }, '回款房源：'),
  ],
  [`${root}/pages/clueSearch`]: visit({}, '请输入关键字查询'),
  [`${root}/pages/reportSearch`]: visit({}, '请输入关键字查询'),
  [`${root}/pages/customerSearch`]: visit({ kind: 'NEW' }, '请输入关键字查询'),
  [`${root}/pages/houseSourceView`]: visit(
    { tradeType: 'SUB', buildId: '5602000001', buildName: '江景塔楼' },
    '应收:',
  ),
} satisfies Tour
