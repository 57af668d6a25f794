/** The channel staff's teams, their downline and the figures of both. */
import type { AgentStat, AgentTeam, PersonRow } from '@/qvapp-marketing/util/records'
import {
  isWithin,
  matchesKeyword,
  requireStaff,
  sourceTypeOf,
  staffOf,
} from '#backend/records/marketing/reports'
import { moduleRoleOf } from '#backend/records/moduleSession'
import { type Call, defineService, refuse } from '#backend/server/service'
import { moduleRoleNames, people } from '#backend/world/people'
import { type Agent, agents, channelTeams } from '#backend/world/sales/agents'
import { reports } from '#backend/world/sales/reports'
import { toMinute } from '#backend/world/time'

/**
 * Requests about the channel staff's teams are answered here, with figures for their customers and
 * recruited brokers. Staff are first narrowed by team and then handed to one of two figure
 * functions, either for one person or through ofTeam, which adds a ranking. Customers count for
 * the staff member who follows them, brokers for the one who recruited them. Reallocating a broker
 * rewrites both links on the shared records, so figures asked for afterwards count them for the
 * new owner.
 */
type Period = { startTime?: string; endTime?: string }

/**
 * Recruiters are identified by user id, not by agent id. The period limits when a broker joined,
 * not when the broker's customers were reported.
 */
const downlineOf = (staff: Agent, { startTime, endTime }: Period = {}) =>
  agents
    .recruitedBy(staff.estateId, staff.userId)
    .filter(broker => isWithin(broker.bindTime, startTime, endTime))

/**
 * This counts by who reported a customer, while customerFigures counts by who follows them, so the
 * two can differ for the same person.
 */
const reportCount = (agent: Agent, { startTime, endTime }: Period = {}) =>
  reports
    .ofEstate(agent.estateId)
    .filter(report => report.agentId === agent.id && isWithin(report.time, startTime, endTime)).length

/**
 * Agents with an account show role, status and downline, the others the time they were bound. The
 * period narrows repCount, but subordinateCount takes in the whole downline.
 */
function personRow(agent: Agent, period?: Period): PersonRow {
  const person = people.find(agent.userId)
  return {
    agentId: agent.id,
    agentName: agent.name,
    agentPhone: agent.phone,
    avatar: person?.avatar.url ?? '',
    channelTeamName: channelTeams.find(team => team.id === agent.teamId)?.name,
    repCount: reportCount(agent, period),
    ...(person
      ? {
          channelRoleName: moduleRoleNames[person.moduleRoles[0]],
          status: person.enable,
          subordinateCount: downlineOf(agent).length,
        }
      : { bindTime: toMinute(agent.bindTime) }),
  }
}

/**
 * The request body doubles as the period: its startTime and endTime limit the report count in each
 * row, not which agents are listed.
 */
const rowsOf = (list: Agent[], { body }: Call) =>
  list.filter(agent => matchesKeyword(agent, body.keyword)).map(agent => personRow(agent, body))

/** A team and the groups below it; without an id, every team. */
const teamsUnder = (teamId?: string) =>
  channelTeams.filter(team => !teamId || [team.id, team.parentId].includes(teamId))

/**
 * A subTeamId matches that team alone and overrides teamId, which also takes in the groups below
 * it. The command-teams request passes its ids as subTeamId, so members of a group are not listed
 * again under its parent.
 */
const membersOf = (call: Call, teamId?: string, subTeamId?: string) =>
  staffOf(call).filter(agent =>
    subTeamId ? agent.teamId === subTeamId : teamsUnder(teamId).some(team => team.id === agent.teamId),
  )

/**
 * The period comes from repStartTime and repEndTime here, unlike the startTime and endTime that
 * the recruiting figures read.
 */
function customerFigures({ session, body }: Call, staff: Agent[]): AgentStat {
  const states = reports
    .ofEstate(session.estateId)
    .filter(
      report =>
        staff.some(agent => agent.userId === report.followerId) &&
        isWithin(report.time, body.repStartTime, body.repEndTime) &&
        (!body.sourceType || sourceTypeOf(report) === Number(body.sourceType)),
    )
    .map(reports.statusOf)
  // The deal states 4 to 7 are all among the visited ones, so deals never exceed visits. States 2,
  // 3, 5 and 9 give three visits and one deal, rates of 0.75 and 0.25.
  const visitCount = states.filter(state => [3, 4, 5, 6, 7, 9].includes(state)).length
  const dealCount = states.filter(state => state >= 4 && state <= 7).length
  // With no customers the divisor becomes 1, so the rate is 0 instead of NaN.
  const rate = (count: number) => count / (states.length || 1)
  return {
    followRepCount: states.length,
    visitCount,
    visitPercent: rate(visitCount),
    dealCount,
    dealPercent: rate(dealCount),
  }
}

/**
 * The period applies twice: a broker must have joined within it, and their reports must fall
 * within it too. New reports of a broker who joined earlier are not counted.
 */
function recruitFigures({ body }: Call, staff: Agent[]): AgentStat {
  const brokers = staff.flatMap(agent => downlineOf(agent, body))
  return {
    subordinateCount: brokers.length,
    subordinateRepCount: brokers.reduce((sum, broker) => sum + reportCount(broker, body), 0),
  }
}

/** The director's rows are teams until one is chosen; everybody else's are members. */
const ofTeam =
  (figures: typeof customerFigures) =>
  (call: Call): AgentStat => {
    requireStaff(call)
    const { teamId, subTeamId } = call.body
    const members = membersOf(call, teamId, subTeamId)
    // Both branches give a row together with the staff it stands for, so the figures below need
    // not know which kind it is. A director who has chosen nothing gets the top teams, each
    // including the groups below it; otherwise each row stands for one member.
    const rows =
      moduleRoleOf(call) === 'chief-inspector' && !teamId && !subTeamId
        ? channelTeams
            .filter(team => team.parentId === '0')
            .map(team => ({
              row: { teamId: team.id, agentName: team.name },
              staff: membersOf(call, team.id),
            }))
        : members.map(agent => ({
            row: { teamId: agent.teamId, agentId: agent.id, agentName: agent.name },
            staff: [agent],
          }))
    // Teams without staff are left out. The agent ids go along so that the client can ask rep-page
    // for the very customers behind a figure.
    const teammateRankStat = rows
      .filter(({ staff }) => staff.length)
      .map(({ row, staff }) => ({
        ...row,
        teamAgentIds: staff.map(agent => agent.id),
        ...figures(call, staff),
      }))
    // The totals are worked out afresh from all members, since the percentages of the rows cannot
    // be added up.
    return { ...figures(call, members), teammateRankStat }
  }

export default defineService({
  'POST /vazaviv-report/self-agent/team/v1/c/command-teams': (call): AgentTeam[] =>
    teamsUnder(call.body.teamId)
      .map(({ id, name, parentId }) => ({
        channelTeamId: id,
        channelTeamName: name,
        parentId,
        agents: membersOf(call, '', id).map(agent => ({ agentId: agent.id })),
      }))
      .filter(team => team.agents.length),
  'POST /vazaviv-report/self-agent/team/v1/c/team-persons': call => rowsOf(staffOf(call), call),
  'POST /vazaviv-report/self-agent/team/v1/c/allocation-agents': call =>
    rowsOf(membersOf(call, '', call.body.teamId), call),
  'POST /vazaviv-report/self-agent/team/v1/c/subordinates': call =>
    rowsOf(downlineOf(requireStaff(call, call.body.targetAgentId || undefined), call.body), call),
  'POST /vazaviv-report/self-agent/team/v1/c/get-team-person-and-offline': call => ({
    teamPersonStats: rowsOf(staffOf(call), call),
    selfAgentSubordinates: rowsOf(
      staffOf(call).flatMap(agent => downlineOf(agent)),
      call,
    ),
  }),
  'POST /vazaviv-report/self-agent/team/v1/c/allocation-subordinate': call => {
    const { estateId } = requireStaff(call)
    const { userId } = requireStaff(call, call.body.targetAgentId)
    // All brokers are looked up before the first change, so an unknown id refuses the request with
    // nothing moved.
    for (const broker of ((call.body.subordinateIds ?? []) as string[]).map(
      id => agents.find(estateId, id) ?? refuse('400', '下线不存在'),
    )) {
      // Customers whom somebody else has taken over stay there.
      for (const report of reports.ofEstate(estateId))
        if (report.agentId === broker.id && ['', broker.recruiterId].includes(report.followerId))
          report.followerId = userId
      // This must follow the loop, which compares followers with the old recruiter. When a broker
      // moves from u1 to u2, customers followed by u1 go along and those of u3 stay; with the new
      // recruiter set first, u1's customers would look taken over and be left behind.
      broker.recruiterId = userId
    }
  },
  'POST /vazaviv-report/self-agent/rep-stat/v1/c/my-follow': call =>
    customerFigures(call, [requireStaff(call)]),
  'POST /vazaviv-report/self-agent/rep-stat/v1/c/team-follow': ofTeam(customerFigures),
  'POST /vazaviv-report/self-agent/recruit-stat/v1/c/my-recruit': call =>
    recruitFigures(call, [requireStaff(call)]),
  'POST /vazaviv-report/self-agent/recruit-stat/v1/c/team-recruit': ofTeam(recruitFigures),
})
