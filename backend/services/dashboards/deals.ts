/** The dashboards' deal figures, the consultants' ranking and the way into the finance system. */
import { randomUUID } from 'node:crypto'
import { escape, page, htmlResponse } from '#backend/assets/webPages'
import { customerRows } from '#backend/records/dashboards/customers'
import {
  type Body,
  byProject,
  estatesOf,
  idsOf,
  ofStaff,
  rowsOf,
  splitsByProject,
} from '#backend/records/dashboards/scope'
import { managesCustomers } from '#backend/records/sales/access'
import { allows } from '#backend/records/sales/customerQuery'
import type { Fact, FactKind } from '#backend/records/sales/statistics/facts'
import {
  areaOf,
  bySale,
  byTeam,
  countOf,
  newestFirst,
  round2,
  wanOf,
} from '#backend/records/sales/statistics/figures'
import { periodOf, within } from '#backend/records/sales/statistics/periods'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { estateOf } from '#backend/world/organisation'
import { people } from '#backend/world/people'
import type * as R from '@/qvapp-vrz/util/statisticsRecords'

/**
 * The order carries meaning: a drill-down's dataType 1 to 4 picks from here, and the statistics
 * route unpacks its four results by position.
 */
const kinds: FactKind[] = ['pre', 'sub', 'sign', 'payment']
/**
 * Also ordered: price, number, area. The same order serves searchType 1 to 3 in the drill-down.
 */
const measures = [wanOf, countOf, areaOf]

/**
 * Narrows by period, then by staff, then by building. A trade filter may name a building kind
 * alone or a kind with its stage, joined by a colon.
 */
function dealRows(call: Call, kind: FactKind, body: Body) {
  return ofStaff(call, within(rowsOf(call, kind, body), periodOf(body)), body).filter(({ deal }) => {
    const { kind: format, stage } = deal!.house.building
    return allows(idsOf(body.tradeIds), format, `${format}:${stage}`)
  })
}

/** A row's id is "projects-team-consultant"; a drill-down is scoped by it alone. */
function drillScope({ id, startTime, endTime, tradeIds, dataType }: Body) {
  // '12,13-7-' gives projects 12 and 13, team 7 and no consultant. Parts are found by the dash, so
  // the ids themselves must not contain one.
  const [estates, teamId, saleIds] = String(id ?? '').split('-')
  const body = { estateIds: estates.split(','), teamId, saleIds, startTime, endTime, tradeIds }
  // A missing or unknown dataType falls back to 'sub'.
  return { body, kind: kinds[Number(dataType) - 1] ?? 'sub' }
}

function breakdown(
  call: Call,
  rows: Fact[],
  body: Body,
  measure: (rows: Fact[]) => number,
  isByProject = false,
) {
  // Team and consultant rows carry the first project only in their ids, so a later drill-down from
  // them is scoped to that project.
  const estate = estateOf(estatesOf(call, body)[0])!.moduleId
  // The ids are made to be read back by drillScope. A project row '5--' returns with an empty team
  // and is split by team, giving rows like '5-8-'. That one returns with team 8 and is split by
  // consultant, giving '5-8-3'. Type 3 marks the consultant level.
  const groups = isByProject
    ? byProject(rows).map(one => ({ ...one, id: `${one.id}--`, type: 2 }))
    : body.teamId || body.customerId
      ? bySale(rows).map(one => ({ ...one, id: `${estate}-${body.teamId ?? ''}-${one.id}`, type: 3 }))
      : byTeam(rows).map(one => ({ ...one, id: `${estate}-${one.id}-`, type: 2 }))
  return groups
    .map(({ rows, ...group }) => ({ ...group, value: measure(rows) }))
    .sort((a, b) => b.value - a.value)
}

/** By the ranking's `dataType`: the kind of deal and its measure; without a measure it is a conversion rate. */
const rankMetrics: Record<number, [FactKind, ((rows: Fact[]) => number)?]> = {
  1: ['pre', countOf],
  2: ['sub', countOf],
  3: ['sub', wanOf],
  4: ['sign', countOf],
  5: ['sign', wanOf],
  9: ['pre'],
  10: ['sub'],
  11: ['sign'],
}

export default defineService({
  'POST /vazaviv-statistics/cdp/v2/scene-customer/done-statistics': (call): R.DealStatistics => {
    const { body } = call
    // The same rows serve all three breakdowns of a kind, so price, number and area describe the
    // same deals and differ only in measure and sorting.
    const [reservation, purchase, signing, investmentYield] = kinds.map(kind => {
      const rows = dealRows(call, kind, body)
      const [groupPrice, groupNumber, groupArea] = measures.map(measure =>
        breakdown(call, rows, body, measure, splitsByProject(call)),
      )
      return {
        price: wanOf(rows),
        number: rows.length,
        area: areaOf(rows),
        groupPrice,
        groupNumber,
        groupArea,
      }
    })
    // Search type 2 fetches the added customers and 3 the visitors, both within the request's
    // other filters.
    const [added, visitors] = [2, 3].map(searchType => customerRows(call, { ...body, searchType })())
    // The share of added customers who have visited: 5 of 20 give 0.25. With nobody added it is 0,
    // not a division by zero.
    const totalRate = added.length && added.filter(row => row.customer!.visitCount).length / added.length
    return {
      reservation,
      purchase,
      signing,
      investmentYield,
      totalRate,
      totalVisitValue: visitors.length,
      totalAddValue: added.length,
    }
  },
  'POST /vazaviv-statistics/cdp/v2/scene-customer/done-statistics/deep': (call): R.BarResponse => {
    const { body, kind } = drillScope(call.body)
    const rows = dealRows(call, kind, body)
    // Without a valid searchType the money in 万 is shown.
    const measure = measures[Number(call.body.searchType) - 1] ?? wanOf
    const total = measure(rows)
    return {
      barData: { total, data: breakdown(call, rows, body, measure) },
      total,
      totalNum: rows.length,
      totalArea: areaOf(rows),
    }
  },
  'POST /vazaviv-statistics/cdp/v3/scene-customer/done-statistics/cus-data': (call): R.DealTable => {
    const { body, kind } = drillScope(call.body)
    const rows = newestFirst(dealRows(call, kind, body))
    const { data, totalPages } = modulePaged(rows, call.body)
    // The totals cover all matching deals and only data is limited to the page. Reservations
    // report an area of 0. The stage prefix is taken off the house name, and 1,500,000 is shown as
    // 150万.
    return {
      totalPages,
      totalNum: rows.length,
      totalPrice: wanOf(rows),
      totalArea: kind === 'pre' ? 0 : areaOf(rows),
      data: data.map(({ customer, deal, money, time }) => ({
        name: customer!.name,
        houseNo: deal!.house.fullName.replace(`${deal!.house.building.stage}-`, ''),
        price: `${round2(money / 10_000)}万`,
        area: deal!.house.buildArea,
        time: time.slice(0, 10),
      })),
    }
  },
  'POST /vazaviv-statistics/cdp/v2/sale/rank': (call): R.SaleRank[] => {
    const { body } = call
    const [kind, measure] = rankMetrics[body.dataType] ?? refuse('400', '不支持的排名指标')
    // Not limited to the period on purpose of the rate below: a visitor of the period counts as
    // converted whenever the deal was made.
    const ever = rowsOf(call, kind)
    const buyers = new Set(ever.map(row => row.customer))
    // A metric with a measure ranks the deals of the period. A rate needs the visitors as its base
    // instead.
    const rows = measure ? within(ever, periodOf(body)) : customerRows(call, { ...body, searchType: 3 })()
    // In hundredths of a percent, so 3 buyers among 8 visitors give 3750. A consultant without
    // visitors gets 0.
    const rate = (own: Fact[]) =>
      own.length && Math.round((own.filter(row => buyers.has(row.customer)).length / own.length) * 10_000)
    // Starts from the project's consultants and not from the rows, so those without a deal are
    // listed too, with 0 for counts and rates.
    const ranked = people
      .consultants(estatesOf(call)[0])
      .filter(
        one =>
          allows(body.saleIdList, one.saleId) &&
          [one.name, one.phone].some(text => text.includes(body.keyword ?? '')),
      )
      .map(({ id, saleId, name, phone }) => ({
        saleId,
        name,
        phone,
        value: (measure ?? rate)(rows.filter(row => row.consultantId === id)),
      }))
    // Sorted before paging, otherwise each page would be ranked only within itself. The answer is
    // the bare list, without page totals.
    return modulePaged(
      ranked.sort((a, b) => b.value - a.value),
      body,
    ).data
  },

  'GET /vazaviv-crm/crm/customer-center/app/v1/client-access-token': call => {
    // Needs the same right as the daily reports. The token is a new random one on every call.
    if (!managesCustomers(call)) refuse('403', '暂无财务系统权限')
    return {
      thirdDomain: `${call.origin}/web/finance`,
      indexUrl: '/index.html',
      accessToken: randomUUID(),
      thirdTenantId: call.session.tenantId,
      accountId: call.user.moduleUserId,
    }
  },
  'GET /web/finance/accessTokenLogin.do': ({ query }) => {
    // The values come from the query and are put into HTML, so they are escaped first. A missing
    // one shows as empty text.
    const lines = ['accountId', 'redirect'].map(key => `<p>${key}：${escape(query[key] ?? '')}</p>`).join('')
    const state = query.access_token ? '已登录' : '缺少登录凭证'
    return htmlResponse(page('财务系统', `<section><h1>财务系统 · ${state}</h1>${lines}</section>`))
  },
})
