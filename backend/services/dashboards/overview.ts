/** The overview panels of administrators and managers. */
import { customerRows, isNewVisitor, knowWayOf } from '#backend/records/dashboards/customers'
import { codedPeriod, ofStaff, rowsOf } from '#backend/records/dashboards/scope'
import { sharesOf, viewRows, visitorsOf } from '#backend/records/dashboards/views'
import type { Fact, FactKind } from '#backend/records/sales/statistics/facts'
import {
  byChannel,
  bySale,
  byTeam,
  channelNameOf,
  type FactGroup,
  groupsOf,
  wanOf,
} from '#backend/records/sales/statistics/figures'
import { within } from '#backend/records/sales/statistics/periods'
import { type Call, defineService } from '#backend/server/service'
import { channels, leavesOf } from '#backend/world/sales/catalogue'
import { contents } from '#backend/world/sales/contents'
import type * as R from '@/qvapp-vrz/util/statisticsRecords'

/**
 * Answers the overview panels by selecting fact rows for the request's period and staff, then
 * counting or grouping them. `cells` ties each customer figure to the function that selects its
 * rows; the totals and the bar lists both go through it, so a bar list splits up the very rows its
 * figure counted. The other routes call the same selectors directly and shape the counts for their
 * charts.
 */
const inPeriod = (call: Call, kind: FactKind) =>
  ofStaff(call, within(rowsOf(call, kind), codedPeriod(call.body)))
/**
 * Start 0 with the period's own end: customers from any earlier time count, later ones do not.
 */
const allCustomers = (call: Call) => customerRows(call)({ ...codedPeriod(call.body), startTime: 0 })
/**
 * `searchType` comes after the spread, so it replaces whatever the request sent.
 */
const visitors = (call: Call) => customerRows(call, { ...call.body, searchType: 3 })(codedPeriod(call.body))

/** In the order of the request's `type`. */
const cells: Record<keyof R.CustomerCounts, (call: Call) => Fact[]> = {
  totalCus: allCustomers,
  addCus: call => inPeriod(call, 'newCustomer'),
  visitCus: visitors,
  visitTotalUv: call => visitorsOf(viewRows(call)),
  // One row for each group, so five shares spread over two groups count as 2.
  shareTotalUv: call => bySale(sharesOf(viewRows(call))).map(group => group.rows[0]),
  filingCus: call => inPeriod(call, 'report'),
}
const sizes = (groups: FactGroup[]) => groups.map(({ name, rows }) => ({ name, value: rows.length }))

export default defineService({
  'POST /vazaviv-statistics/cdp/board/overview/customer-data': (call): R.CustomerCounts =>
    Object.fromEntries(Object.entries(cells).map(([key, rows]) => [key, rows(call).length])),
  'POST /vazaviv-statistics/cdp/board/overview/customer-statistics': (call): R.BarListRow[] => {
    // `type` counts from 1: type 2 reads index 1, `addCus`. A missing or too large type finds no
    // entry and falls back to all customers.
    const rows = (Object.values(cells)[call.body.type - 1] ?? allCustomers)(call)
    // An empty `saleIds` list is truthy too and still groups by sale; only an absent one groups by
    // team.
    return sizes(call.body.saleIds ? bySale(rows) : byTeam(rows))
  },
  'POST /vazaviv-statistics/cdp/board/overview/attribution-analysis': (call): R.Chart<R.BarListRow> => {
    const rows = allCustomers(call)
    return {
      total: rows.length,
      chart: sizes(call.body.type === 2 ? groupsOf(rows, knowWayOf) : byChannel(rows)),
    }
  },
  'POST /vazaviv-statistics/cdp/board/overview/source-analysis': (call): R.Chart<R.SourceRow> => {
    const rows = inPeriod(call, 'clue')
    // Takes the first view of the clue, so each row here must have a clue with at least one view.
    const sourceOf = (row: Fact) => ({
      channelName: channelNameOf(row.channelId),
      knowWayName: knowWayOf(row),
      firstVisitType: contents.viewsOf(row.clue!)[0].content.cmeType,
    })
    // Objects would be compared by identity, so their JSON text serves as the key. Rows share a
    // group only if all three labels agree, and the first row can then speak for the group.
    const groups = groupsOf(rows, row => JSON.stringify(sourceOf(row)))
    return {
      total: rows.length,
      chart: groups.map(({ rows }) => ({ ...sourceOf(rows[0]), cusNum: rows.length })),
    }
  },

  'POST /vazaviv-statistics/cdp/v2/overview/statistics-overview': (call): R.OverviewFigures => {
    const added = inPeriod(call, 'newCustomer')
    const came = visitors(call)
    // Returning visitors are the remainder, so the two parts add up to the total: of 10 visitors
    // with 4 new ones, 6 are returning.
    const first = came.filter(isNewVisitor).length
    // The second report figure filters these same rows, so it cannot exceed the first.
    const reported = inPeriod(call, 'report')
    return {
      newCustomer: [
        { name: '新增客户', value: added.length },
        ...channels.map(group => {
          // Customers carry the id of a leaf channel, so a group is matched through its leaves.
          // The ids are also sent along with the figure.
          const channelIds = leavesOf([group]).map(one => one.id)
          return {
            name: group.name,
            channelIds,
            value: added.filter(row => channelIds.includes(row.channelId)).length,
          }
        }),
      ],
      visit: [
        { name: '到访客户', value: came.length },
        { name: '新客', value: first, ident: 'new' },
        { name: '老客', value: came.length - first, ident: 'old' },
      ],
      report: [
        { name: '报备人数', value: reported.length },
        { name: '到访人数', value: reported.filter(row => row.customer?.visitCount).length },
      ],
      deal: [
        { name: '认筹数量', value: inPeriod(call, 'pre').length, dataType: 1 },
        { name: '认购套数', value: inPeriod(call, 'sub').length, dataType: 2 },
        { name: '签约套数', value: inPeriod(call, 'sign').length, dataType: 3 },
        { name: '回款金额(万元)', value: wanOf(inPeriod(call, 'payment')), dataType: 4 },
      ],
    }
  },
})
