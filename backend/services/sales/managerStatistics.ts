/** The sales manager's statistics. Every metric has the same kinds of request, so the routes come from a table. */
import type { StatRank } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/helpers/statAnswers'
import type { Fact, FactKind } from '#backend/records/sales/statistics/facts'
import * as figures from '#backend/records/sales/statistics/figures'
import { cyclesOf, isActiveClue, ordered, statRequest } from '#backend/records/sales/statistics/request'
import { clueRow, customerRow, dealRow, reportRow, unitRows } from '#backend/records/sales/statistics/rows'
import { sourceParts, summaries, summaryOf } from '#backend/records/sales/statistics/summaries'
import { type Call, defineService, modulePaged, type Services } from '#backend/server/service'

const { areaOf, byChannel, bySale, byTeam, countOf, groupsOf, moneyOf, teamIdOf, teamNameOf, wanOf } = figures

interface Metric {
  kind: FactKind
  /** The field of a ranking's answer that holds its rows. */
  ranks: string
  values(rows: Fact[]): StatRank
  row(one: Fact): object
  /** The name in `courtVisit` and `channelVisit`, where the split has a request of its own. */
  sources?: string
}

const trade = (kind: FactKind, sources: string): Metric => ({
  kind,
  sources,
  ranks: 'tradeRanks',
  row: dealRow,
  values: rows => ({ tradeNumber: rows.length, tradeMoney: moneyOf(rows), area: areaOf(rows) }),
})
const counted = (field: keyof StatRank) => (rows: Fact[]) => ({ [field]: rows.length })

const metrics: Record<string, Metric> = {
  clue: {
    kind: 'clue',
    ranks: 'saleRanks',
    row: clueRow,
    values: rows => ({
      clueNumber: rows.length,
      addClueNumber: rows.length,
      liveClueNumber: rows.filter(isActiveClue).length,
    }),
  },
  report: { kind: 'report', ranks: 'reportRanks', row: reportRow, values: counted('clueNumber') },
  'add-custom': {
    kind: 'newCustomer',
    ranks: 'customRanks',
    row: customerRow,
    values: counted('customNumber'),
  },
  visit: {
    kind: 'visit',
    ranks: 'visitRanks',
    row: customerRow,
    values: counted('visitNumber'),
    sources: 'Visit',
  },
  pre: trade('pre', 'Pre'),
  sub: trade('sub', 'Sub'),
  sign: trade('sign', 'Sign'),
  return: {
    kind: 'payment',
    ranks: 'returnRanks',
    row: dealRow,
    values: rows => ({ returnNumber: rows.length, returnMoney: wanOf(rows) }),
  },
}

function handlersOf(name: string, { kind, ranks, values, row, sources }: Metric) {
  const measure = kind === 'payment' ? wanOf : countOf
  const ranking = (call: Call, groups: figures.FactGroup[], fields: (group: figures.FactGroup) => StatRank) =>
    ordered(groups, call.body, group => measure(group.rows)).map(one => ({
      ...fields(one),
      ...values(one.rows),
    }))
  const rowsOf = (call: Call) => statRequest(call, kind).rows
  const list = (toRow: Metric['row']) => (call: Call) => {
    const page = modulePaged(figures.newestFirst(rowsOf(call)), call.body)
    return { ...page, data: page.data.map(toRow) }
  }

  const handlers: Record<string, (call: Call) => unknown> = {
    statistics: summaries[name],
    'cycle-statistics': call => ({
      unit: 'NUMBER',
      cycles: cyclesOf(statRequest(call, kind).allTimes, call.body, measure),
    }),
    // The chips show every team, whichever team or row is chosen.
    'team-rank-detail'(call) {
      const { rows } = statRequest(call, kind, { ...call.body, teamId: '', onlyId: '' })
      return { teamRanks: ranking(call, byTeam(rows), ({ id, name }) => ({ teamId: id, teamName: name })) }
    },
    'rank-detail'(call) {
      const rows = rowsOf(call)
      return {
        [ranks]:
          kind === 'report'
            ? ranking(
                call,
                groupsOf(rows, one => one.agent?.id),
                ({ id, rows }) => ({ onlyId: `agent|${id}`, name: rows[0].agent!.name }),
              )
            : ranking(call, byChannel(rows), ({ id, name }) => ({ onlyId: `source|${id}`, name })),
      }
    },
    'sale-rank-detail': call => ({
      [ranks]: ranking(call, bySale(rowsOf(call)), ({ id, name, rows }) => ({
        onlyId: `sale|${id}`,
        saleId: id,
        saleName: name,
        teamName: rows[0].teamId && teamNameOf(teamIdOf(rows[0])),
      })),
    }),
    list: list(row),
    'dimensional-analysis'(call) {
      const { estateId, rows } = statRequest(call, kind)
      return (rows.length ? figures.dimensionsOf(estateId, rows) : []).map(({ id, name, groups }) => ({
        id,
        title: name,
        items: groups.map(group => ({ name: group.name, value: group.rows.length })),
      }))
    },
  }
  if (sources) handlers['source-statistics'] = call => summaryOf(call, kind, sourceParts(sources))
  if (row === dealRow) handlers['customer-list'] = list(customerRow)
  if (row === dealRow && kind !== 'pre') {
    handlers['house-build-statistics'] = call =>
      groupsOf(rowsOf(call), one => one.deal!.house.building.id)
        .sort((a, b) => a.id.localeCompare(b.id))
        .map(({ id, rows }) => {
          const { name, stage, partition, kind } = rows[0].deal!.house.building
          return {
            buildId: id,
            buildName: name,
            estateStage: stage,
            buildPartition: partition,
            kind,
            ...values(rows),
          }
        })
    handlers['house-build-unit-statistics'] = call => {
      const { estateId, rows } = statRequest(call, kind)
      return unitRows(estateId, rows)
    }
  }
  return handlers
}

const base = '/vazaviv-doris-data/app/ground/v1/sale-manager'
const routes: Services = {}
for (const [name, metric] of Object.entries(metrics))
  for (const [ending, handler] of Object.entries(handlersOf(name, metric)))
    routes[`POST ${base}/${name}-${ending}`] = handler

export default defineService({
  ...routes,
  'POST /vazaviv-doris-data/app/ground/v1/sale-manager/estate-list': call => ({
    estateList: figures
      .statEstates(call)
      .sort((a, b) => Number(b.id === call.session.estateId) - Number(a.id === call.session.estateId))
      .map(({ moduleId, name, opId }) => ({ estateId: moduleId, estateName: name, opId })),
  }),
  // The smallest project keeps its channel figures from its manager.
  'GET /vazaviv-crm/crm/salesetting/v1/sales-manager/channel-report-stat-auth': ({ session }) =>
    session.estateId !== '1103',
})
