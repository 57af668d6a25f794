/** The manager's figures by agent channel: owners ("people"), agencies and the project's own channel staff. */
import type { StatFigure } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/helpers/statAnswers'
import type { Fact, FactKind } from '#backend/records/sales/statistics/facts'
import { comparison, countOf, funnelOf, groupsOf, percentOf } from '#backend/records/sales/statistics/figures'
import { within } from '#backend/records/sales/statistics/periods'
import { cyclesOf, ordered, statRequest } from '#backend/records/sales/statistics/request'
import { type Call, defineService, refuse, type Services } from '#backend/server/service'
import { type Agent, channelTeams } from '#backend/world/sales/agents'
import { channelIds } from '#backend/world/sales/catalogue'

/**
 * Answers the channel statistics requests, all of which pass through `read`. It resolves the
 * metric, matches facts against the agent filters in the body, and returns them twice: for all
 * times and cut to the requested period. `figure` measures the period and adds a comparison,
 * `ranking` groups the period's rows by an agent field, and `cycles` hands the facts of all times
 * to `cyclesOf`. The `handlers` table binds these builders to a scope, and the loop at the end
 * turns its keys into POST routes. No state is kept between requests.
 */
const visitRateOf = (rows: Fact[]) => percentOf(funnelOf(rows).visited, rows.length)

/**
 * `kind` picks which facts are loaded, and title and remark are shown with the total. VISIT_RATE
 * loads report facts, not visits, because its base is the number of reports.
 */
const metrics: Record<string, { kind: FactKind; title: string; remark: string } | undefined> = {
  REPORT_CUSTOMER: { kind: 'report', title: '报备客户(人)', remark: '统计周期内各渠道报备的客户数量' },
  VISIT_CUSTOMER: { kind: 'visit', title: '到访客户(组)', remark: '统计周期内渠道客户的到访组数' },
  SUB_CUSTOMER: { kind: 'sub', title: '认购客户(套)', remark: '统计周期内渠道客户认购的套数' },
  SIGN_CUSTOMER: { kind: 'sign', title: '签约客户(套)', remark: '统计周期内渠道客户签约的套数' },
  VISIT_RATE: { kind: 'report', title: '报备到访率(%)', remark: '统计周期内报备的客户中，当前已到访的比例' },
}

/**
 * 'TOTAL' is deliberately no key here: the lookup gives undefined, `read` drops that test, and
 * agents of all channels pass.
 */
const scopes: Record<string, string | undefined> = {
  PEOPLE: channelIds.owner,
  AGENCY: channelIds.broker,
  SELF: channelIds.staff,
}
/**
 * Goes the opposite way, from a channel id to the type shown in `rank`, whose rows mix the
 * channels.
 */
const dimensionTypes: Record<string, string> = {
  [channelIds.owner]: 'IDENTITY',
  [channelIds.broker]: 'AGENCY',
  [channelIds.staff]: 'SELF_TEAM',
}

/**
 * The defaults also apply when undefined is passed, which is how the funnels fix the metric but
 * keep the scope from the body.
 */
function read(call: Call, scope: string = call.body.channelScope, code: string = call.body.metricCode) {
  const { repChannelId, teamId, agentId, compPersonnelId } = call.body
  const metric = metrics[code] ?? refuse('400', '不支持的统计指标')
  const request = statRequest(call, metric.kind, {})
  // The keys must be names of `Agent` fields, since they are used to index the agent below. A team
  // arrives as `teamId` in the SELF scope and as `repChannelId` in the others.
  const wanted = {
    channelId: scopes[scope],
    teamId: scope === 'SELF' ? teamId : repChannelId,
    // The funnels name an agency's person by `agentId`, too.
    id: compPersonnelId || agentId,
  }
  // Criteria that are missing or empty are removed, so an absent filter lets everything through
  // instead of matching nothing.
  const tests = Object.entries(wanted).filter(([, value]) => value) as [keyof Agent, string][]
  // Facts without an agent are dropped even when no filter is set; `ranking` depends on this when
  // it asserts `row.agent!`. Only the wanted value is turned into a string, so ids sent as numbers
  // still match.
  const allTimes = request.allTimes.filter(
    ({ agent }) => agent && tests.every(([field, value]) => agent[field] === String(value)),
  )
  // `cycles` compares this very function with `countOf` to choose the unit, so wrapping it in a
  // lambda would turn counts into percentages.
  const measure = code === 'VISIT_RATE' ? visitRateOf : countOf
  // Both sets are needed: `comparison` and `cyclesOf` receive facts that may lie outside the
  // period, while totals, ranks and funnels use `rows`.
  return { metric, measure, allTimes, period: request.period, rows: within(allTimes, request.period) }
}

function figure(call: Call, scope: string): StatFigure {
  const { measure, allTimes, period, rows } = read(call, scope)
  return { value: measure(rows), ...comparison(allTimes, period, measure) }
}

/**
 * The first row's agent labels the whole group, so `fields` should read only what the members of a
 * group share.
 */
const ranking = (scope: string, by: 'teamId' | 'id', fields: (agent: Agent) => object) => (call: Call) => {
  const { rows, measure } = read(call, scope)
  const ranks = groupsOf(rows, row => row.agent![by]).map(group => ({
    ...fields(group.rows[0].agent!),
    value: measure(group.rows),
  }))
  // Sorting comes before the cut, otherwise the top entries could be lost. Without a `pageSize`
  // the slice keeps the whole list.
  return { list: ordered(ranks, call.body, row => row.value).slice(0, call.body.pageSize) }
}

const cycles = (scope: string) => (call: Call) => {
  const { allTimes, measure } = read(call, scope)
  return { unit: measure === countOf ? 'NUMBER' : 'PERCENT', cycles: cyclesOf(allTimes, call.body, measure) }
}

const teamName = (agent: Agent) => channelTeams.find(team => team.id === agent.teamId)?.name

const handlers: Record<string, (call: Call) => unknown> = {
  statistics(call) {
    const { title, remark } = read(call).metric
    return {
      total: { title, remark, ...figure(call, 'TOTAL') },
      people: figure(call, 'PEOPLE'),
      agency: figure(call, 'AGENCY'),
      self: figure(call, 'SELF'),
    }
  },
  rank: ranking('TOTAL', 'teamId', agent => ({
    dimensionType: dimensionTypes[agent.channelId],
    dimensionId: agent.teamId,
    dimensionName: teamName(agent),
  })),
  'people-identity-rank': ranking('PEOPLE', 'teamId', one => ({
    repChannelId: one.teamId,
    identityName: teamName(one),
  })),
  'agency-rank': ranking('AGENCY', 'teamId', one => ({
    repChannelId: one.teamId,
    agencyName: teamName(one),
  })),
  'self-team-rank': ranking('SELF', 'teamId', one => ({ teamId: one.teamId, teamName: teamName(one) })),
  'people-agent-rank': ranking('PEOPLE', 'id', one => ({
    agentId: one.id,
    agentName: one.name,
    agentPhone: one.phone,
  })),
  'agency-personnel-rank': ranking('AGENCY', 'id', one => ({
    compPersonnelId: one.id,
    compId: one.teamId,
    compType: 1,
    personnelName: one.name,
    roleName: '经纪人',
  })),
  'self-agent-rank': ranking('SELF', 'id', one => ({
    agentId: one.id,
    agentName: one.name,
    roleName: '自渠专员',
  })),
  'cycle-statistics': cycles('TOTAL'),
  'people-cycle-statistics': cycles('PEOPLE'),
  'agency-cycle-statistics': cycles('AGENCY'),
  'self-cycle-statistics': cycles('SELF'),
  'report-funnel'(call) {
    // The metric is fixed whatever `metricCode` the body holds. With 40 reports, 10 visited and 4
    // dealt, the first rate is 10 of 40 and the second 4 of 10, not 4 of 40.
    const { rows } = read(call, undefined, 'REPORT_CUSTOMER')
    const { visited, dealt } = funnelOf(rows)
    return {
      reportNumber: rows.length,
      visitNumber: visited,
      dealNumber: dealt,
      reportVisitRate: percentOf(visited, rows.length),
      visitDealRate: percentOf(dealt, visited),
    }
  },
  'visit-funnel'(call) {
    // Here the rows are visit facts, so their number is itself the base of the deal rate.
    const { rows } = read(call, undefined, 'VISIT_CUSTOMER')
    const { dealt } = funnelOf(rows)
    return { visitNumber: rows.length, dealNumber: dealt, visitDealRate: percentOf(dealt, rows.length) }
  },
}

const routes: Services = {}
for (const [path, handler] of Object.entries(handlers))
  routes[`POST /vazaviv-doris-data/app/ground/v1/channel/${path}`] = handler

export default defineService(routes)
