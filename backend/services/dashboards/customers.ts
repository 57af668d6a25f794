/** The dashboards' customer figures, their pies and the lists behind them. */
import {
  customerRows,
  dimensionFields,
  dimensionReader,
  isNewVisitor,
  sourceIdOf,
  sourceSliceOf,
} from '#backend/records/dashboards/customers'
import { byProject, estatesOf, idsOf, splitsByProject, timelineOf } from '#backend/records/dashboards/scope'
import { customerPage, matchesKeyword } from '#backend/records/sales/customerQuery'
import type { Fact } from '#backend/records/sales/statistics/facts'
import {
  byChannel,
  bySale,
  byTeam,
  type FactGroup,
  groupsOf,
  statEstateId,
} from '#backend/records/sales/statistics/figures'
import { keep } from '#backend/server/kept'
import { defineService } from '#backend/server/service'
import { opportunities } from '#backend/world/sales/opportunities'
import type * as R from '@/qvapp-vrz/util/statisticsRecords'

/**
 * Returning customers are the remainder, so the two parts add up to value: 10 rows with 4 new ones
 * leave 6.
 */
function counts(rows: Fact[]) {
  const newCusValue = rows.filter(isNewVisitor).length
  return { value: rows.length, newCusValue, oldCusValue: rows.length - newCusValue }
}
/**
 * The type tells what a bar stands for: 1 a project, 2 a team, 3 a consultant.
 */
const bars = (groups: FactGroup[], type: number) =>
  groups.map(({ id, name, rows }) => ({ id, name, type, ...counts(rows) }))

/** The removable fields that a user has chosen, by user and project. */
const chosenFields = keep('statistics dimensions', () => new Map<string, string[]>())

export default defineService({
  'POST /vazaviv-statistics/cdp/v2/overview/vorane-customer-statistics': (call): R.CustomerStatistics => {
    const { body } = call
    // Keeps the function instead of its rows, because it is called once for the whole period and
    // again for each cycle of the timeline.
    const rowsIn = customerRows(call)
    const rows = rowsIn()
    const total = rows.length
    // A chosen team, or customerId when teamId is missing, switches the bars from teams to
    // consultants. The split by project takes precedence over both.
    const isOfTeam = idsOf(body.teamId ?? body.customerId).length > 0
    const data = splitsByProject(call)
      ? bars(byProject(rows), 1)
      : isOfTeam
        ? bars(bySale(rows), 3)
        : bars(byTeam(rows), 2)
    const sources = byChannel(rows).map(({ id, name, rows }) => ({
      id: sourceIdOf(id),
      name,
      value: rows.length,
      type: 2,
    }))
    return {
      barData: { total, data },
      timeline: {
        total,
        data: timelineOf(body).map(cycle => ({ name: cycle.name, ...counts(rowsIn(cycle)) })),
      },
      attribution: { total, data: sources },
    }
  },
  'POST /vazaviv-statistics/cdp/v2/overview/vorane-customer-statistics/conversion-rate': (
    call,
  ): R.Conversion => {
    const visitors = customerRows(call)()
    // Counts visitors whose deal time is not earlier than the visit in their row, compared as
    // text. A deal made before that visit doesn't count, nor does an empty time. With 50 of 200
    // visitors the rate is 0.25, and a total of 0 gives 0 without dividing, which also covers an
    // empty list.
    const stage = (time: 'reserveTime' | 'subscribeTime' | 'signTime') => {
      const total = visitors.filter(row => row.customer![time] >= row.time).length
      return { total, rate: total && total / visitors.length }
    }
    return {
      visitTotal: visitors.length,
      reservation: stage('reserveTime'),
      purchase: stage('subscribeTime'),
      signing: stage('signTime'),
    }
  },
  'POST /vazaviv-statistics/cdp/v2/overview/vorane-customer-statistics/dimensional-analysis': (
    call,
  ): R.DimensionAnalysis => {
    const rows = customerRows(call)()
    // The reader is made for the first project of the request, whose fields decide how the rows of
    // all chosen projects are grouped.
    const groups = groupsOf(rows, dimensionReader(estatesOf(call)[0], call.body.fieldId))
    return {
      total: rows.length,
      items: groups.map(({ id, name, rows }) => ({ name, extKeyId: id, total: rows.length })),
    }
  },
  'POST /vazaviv-statistics/cdp/v2/overview/attribution-source-analysis': (call): R.Split => {
    // The level goes back to the page as extKeyId. The customer list route receives it again as
    // source.extKeyId, and so can repeat the same split.
    const { channelId, repChannelLevel = 1 } = call.body
    const rows = customerRows(call)().filter(
      row => !channelId || sourceIdOf(row.channelId) === String(channelId),
    )
    const groups = groupsOf(rows, row => sourceSliceOf(row, repChannelLevel))
    return {
      total: rows.length,
      data: groups.map(({ id, name, rows }) => ({
        id,
        name,
        extKeyId: repChannelLevel,
        value: rows.length,
        type: 0,
      })),
    }
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/statistics-customers': call => {
    const { attribution: source, analysis, customerSearch, pageNo, pageSize = 20 } = call.body
    // Built even without an analysis, but used only when one is given.
    const valueOf = dimensionReader(estatesOf(call)[0], analysis?.fieldId)
    // Repeats the grouping of the charts to find the customers behind a slice. A source must match
    // in both its channel and its slice id, and the keyword is tested last, on the opportunity
    // made from each customer.
    const found = customerRows(call)()
      .filter(row => !analysis || valueOf(row) === analysis.extKeyId)
      .filter(
        row =>
          !source ||
          (sourceIdOf(row.channelId) === String(source.channelId) &&
            sourceSliceOf(row, source.extKeyId) === source.id),
      )
      .map(row => opportunities.of(row.customer!))
      .filter(one => matchesKeyword(one, customerSearch))
    const { data, totalPages, totalRecords } = customerPage(found, { pageNo, pageSize })
    return { data, totalPages, totalRecords }
  },

  'GET /vazaviv-crm/crm/field/v1/bind-fields/meta-for-statistics': (call): R.DimensionLists => {
    const estateId = statEstateId(call, call.query.estateId)
    // The first field of the project is set apart: it can't be removed and always heads the
    // selected list.
    const [fixed, ...others] = dimensionFields(estateId).map(({ fieldId, fieldName }, at) => ({
      fieldId,
      fieldName,
      level: 1,
      canRemove: at > 0,
    }))
    // Without a stored choice the first three removable fields apply. A stored empty list is
    // respected, since only a missing entry falls back.
    const chosen =
      chosenFields.get(`${call.user.id}:${estateId}`) ?? others.slice(0, 3).map(one => one.fieldId)
    // Keeps the order in which the user chose the fields. Ids the project doesn't have vanish, and
    // the fixed field isn't doubled if its id was stored too.
    return {
      selected: [fixed, ...chosen.flatMap(id => others.filter(one => one.fieldId === id))],
      notSelected: others.filter(one => !chosen.includes(one.fieldId)),
    }
  },
  'POST /vazaviv-crm/crm/field/v2/bind-fields/meta-for-statistics': call => {
    const fields: R.Dimension[] = call.body.fieldIds ?? []
    // Replaces the earlier choice as a whole. A request without fieldIds stores an empty list,
    // which is not the same as having no choice. The key has the form user:project, as the reading
    // route expects.
    chosenFields.set(
      `${call.user.id}:${estatesOf(call)[0]}`,
      fields.map(one => String(one.fieldId)),
    )
  },
})
