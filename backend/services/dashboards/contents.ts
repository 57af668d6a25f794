/** How the online contents were visited and shared: the consultant's boards and the manager's panel. */
import { stepsOf } from '#backend/records/dashboards/scope'
import {
  cardClicks,
  sandModules,
  secondsOf,
  type ViewRow,
  viewRows,
  visitFigures,
} from '#backend/records/dashboards/views'
import { groupsOf, newestFirst } from '#backend/records/sales/statistics/figures'
import { byCycle, periodOf } from '#backend/records/sales/statistics/periods'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import type * as R from '@/qvapp-vrz/util/statisticsRecords'

/**
 * Grouping and labels use the same steps array, and the index ties each group to its name. The
 * figures are worked out anew for each step.
 */
function trendOf({ body }: Call, rows: ViewRow[]) {
  const steps = stepsOf(periodOf(body))
  return byCycle(rows, steps).map((group, at) => ({ timeScale: steps[at].name, ...visitFigures(group) }))
}
/**
 * The type is turned into text because it serves as the group's id, which the routes return as
 * contentType or cmeType.
 */
const byType = (rows: ViewRow[]) => groupsOf(rows, row => String((row as ViewRow).view.content.cmeType))

export default defineService({
  'POST /vazaviv-im/im/v1/register': ({ body }) => void (body.userId || refuse('400', '缺少用户ID')),
  'POST /vazaviv-statistics/cdp/v1/data': (call): R.ContentPanelData => {
    const rows = viewRows(call)
    // These parts go out for every content type. Business cards add click figures, 'vr' adds the
    // sand table modules, and whatever remains, a missing type included, adds a split by type.
    const shared = { overView: visitFigures(rows), lineList: trendOf(call, rows) }
    if (call.body.contentType === 'business_card') return { ...shared, aiCard: cardClicks(rows) }
    if (call.body.contentType !== 'vr')
      return {
        ...shared,
        materialAccess: byType(rows).map(({ id, rows }) => ({ contentType: id, ...visitFigures(rows) })),
      }
    // The modules feed two lists, one with visit figures and one with stay times, so both show the
    // same pages in the same order.
    const { stay, modules } = sandModules(rows)
    return {
      ...shared,
      singleHeatAnalysis: modules.map(({ pageTitle, rows }) => ({ pageTitle, ...visitFigures(rows) })),
      singlePeopleStopTimes: {
        peopleStayTime: stay,
        sandTables: modules.map(one => ({ pageTitle: one.pageTitle, durationTimes: one.stay })),
      },
    }
  },
  'POST /vazaviv-statistics/cdp/v1/daily': (call): R.ContentTimeline => {
    // Takes the two hour digits by position, which needs times written like 'YYYY-MM-DD HH:mm'.
    const hours = viewRows(call).map(row => Number(row.time.slice(11, 13)))
    // Twelve slots of two hours. Halving the hour with a shift finds the slot: 13 gives 6,
    // labelled 12-14时, and 23 gives 11. Slots without views stay in the chart with 0.
    return {
      statisticsCharts: Array.from({ length: 12 }, (_, at) => ({
        timescale: `${at * 2}-${at * 2 + 2}时`,
        visit_pv: hours.filter(hour => hour >> 1 === at).length,
      })),
    }
  },
  'POST /vazaviv-statistics/cdp/v1/customer/visitors/rank': call => {
    // Sorted before grouping, so that the first row of each group is the visitor's latest view.
    // Without the sort, visit_time could show an older one.
    const visitors = groupsOf(newestFirst(viewRows(call)), row => row.clue!.id).map(
      ({ id, rows }): R.VisitorRankRow => {
        const { clue, customer, time } = rows[0]
        // Only the customer's own consultant receives the ids that lead to the customer. For
        // others the spread of false adds no keys, and the visitor still appears by nickname.
        const isOwn = customer?.consultantId === call.user.id
        return {
          user_id: id,
          nick_name: clue!.nickName,
          visit_time: time.slice(5, 16),
          visit_pv: rows.length,
          last_visit_duration_times: secondsOf(rows),
          ...(isOwn && { oppId: customer.oppId, cusId: customer.cusId }),
        }
      },
    )
    return modulePaged(visitors, call.body)
  },

  'POST /vazaviv-statistics/cdp/v1/sale-manager/material-overview': (
    call,
  ): R.MaterialAnswer<R.MaterialOverview> => {
    const rows = viewRows(call)
    // Renames the shared figures to the keys of the manager's panel. The chart points below need
    // the same renaming, with sharePeopleCount in place of saleCount.
    const {
      visitPv: pv,
      totalVisitors: uv,
      sharePv: shareCount,
      totalSharers: saleCount,
    } = visitFigures(rows)
    const lineChartDataList = trendOf(call, rows).map(one => ({
      subIndex: one.timeScale,
      pv: one.visitPv,
      uv: one.totalVisitors,
      shareCount: one.sharePv,
      sharePeopleCount: one.totalSharers,
    }))
    return { data: [{ pv, uv, shareCount, saleCount, lineChartDataList }] }
  },
  'POST /vazaviv-statistics/cdp/v1/sale-manager/material-pv-rank': (
    call,
  ): R.MaterialAnswer<R.MaterialRank> => ({
    data: byType(viewRows(call)).map(({ id, rows }) => ({
      cmeType: id,
      pv: rows.length,
      uv: visitFigures(rows).totalVisitors,
    })),
  }),
  'POST /vazaviv-statistics/cdp/v1/sale-manager/business-card-visit-detail': (
    call,
  ): R.MaterialAnswer<Record<string, number>> => {
    // Just one key is renamed, and the other click figures pass through under their own names.
    const { onlinSalerPv: pv, ...others } = cardClicks(viewRows(call))
    return { data: [{ pv, ...others }] }
  },
  'POST /vazaviv-statistics/cdp/v1/sale-manager/sand-table-average-stay-time': (
    call,
  ): R.MaterialAnswer<R.SandTableStay> => {
    // Same source as the 'vr' branch of the data route, but here the stay time is called
    // durationTime and no visit figures are added.
    const { stay, modules } = sandModules(viewRows(call))
    return {
      data: [
        {
          durationTime: stay,
          pageDetail: modules.map(one => ({ pageTitle: one.pageTitle, durationTime: one.stay })),
        },
      ],
    }
  },
})
