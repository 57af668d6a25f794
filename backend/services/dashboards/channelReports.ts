/** Agents' reports: totals, the channels' ranking and the reports of one channel. */
import { shopOf } from '#backend/records/dashboards/customers'
import { rowsOf, stepsOf } from '#backend/records/dashboards/scope'
import { reportRow } from '#backend/records/sales/reportProgress'
import { allows } from '#backend/records/sales/customerQuery'
import type { Fact } from '#backend/records/sales/statistics/facts'
import { groupsOf, newestFirst } from '#backend/records/sales/statistics/figures'
import { byCycle, periodOf, within } from '#backend/records/sales/statistics/periods'
import { type Call, defineService, modulePaged } from '#backend/server/service'
import type * as R from '@/qvapp-vrz/util/statisticsRecords'

/**
 * The period defaults to the one in the request body. The record page passes its own, since its
 * bounds arrive under other names.
 */
const reported = (call: Call, period = periodOf(call.body)) => within(rowsOf(call, 'report'), period)
/**
 * Looks at the customer's visit count and not at a date, so a report counts as visited whenever
 * the visit took place. Rows without a customer drop out.
 */
const visited = (rows: Fact[]) => rows.filter(row => row.customer?.visitCount)
/**
 * Reports whose agent is missing or has no team share the group '0'.
 */
const channelOf = (row: Fact) => row.agent?.teamId || '0'

export default defineService({
  'POST /vazaviv-statistics/cdp/v2/channel-report/reports-visits': (call): R.ReportTotals => {
    const rows = reported(call)
    const steps = stepsOf(periodOf(call.body))
    const groups = byCycle(rows, steps)
    // Names and groups are joined by position, so byCycle must return one group per step in the
    // same order.
    return {
      totalReports: rows.length,
      totalVisits: visited(rows).length,
      groupReports: groups.map((group, at) => ({ times: steps[at].name, num: group.length })),
      groupVisits: groups.map(group => ({ num: visited(group).length })),
    }
  },
  'POST /vazaviv-statistics/cdp/v2/channel-report/ranking': (call): R.ChannelRank[] => {
    // Any other orderBy, or none, ranks by visit rate.
    const order = (['reports', 'visits'] as const).find(key => key === call.body.orderBy) ?? 'per'
    return groupsOf(reported(call), channelOf)
      .map(({ id, rows }) => {
        // With 3 visited out of 12 reports, per is 0.25. A group holds at least one row, which
        // keeps the division and rows[0] valid.
        const visits = visited(rows).length
        return {
          repChannelId: id,
          compName: shopOf(rows[0]),
          reports: rows.length,
          visits,
          per: visits / rows.length,
        }
      })
      .sort((a, b) => b[order] - a[order])
  },
  'POST /vazaviv-report/report/estate-rep-record-page': call => {
    const { repChannelId, repShowStatus, repStatus, keyWord = '', repStartTime, repEndTime } = call.body
    const all = reported(call, periodOf({ startTime: repStartTime, endTime: repEndTime }))
    // Only the number 20 narrows the list to visited reports. Sorting happens here, while the rows
    // are still facts, before reportRow turns them into the page's shape.
    const rows = newestFirst(repStatus === 20 ? visited(all) : all)
      .filter(row => !repChannelId || channelOf(row) === repChannelId)
      .map(row => reportRow(row.report!))
      .filter(
        row =>
          allows(repShowStatus, row.repShowStatus) &&
          [row.repName, row.repPhone, row.estateName].some(text => text.includes(keyWord)),
      )
    // Paging comes last, so the page counts reflect the filters and the keyword.
    return modulePaged(rows, call.body)
  },
})
