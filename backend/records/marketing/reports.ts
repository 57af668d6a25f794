/** Agents' reports as the channel staff see them. */
import type { AgentCustomerReport, ProgressEntry } from '@/qvapp-marketing/util/records'
import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { keep } from '../../server/kept'
import { type Call, refuse } from '../../server/service'
import { people } from '../../world/people'
import { type Agent, agents } from '../../world/sales/agents'
import { type Report, reports, reportStatusNames } from '../../world/sales/reports'
import { channelName, reportedPhone } from '../desk/visits'
import { moduleRoleOf } from '../moduleSession'
import { toMinute } from '#backend/world/time'

/** What the agent entered beyond name and number. */
export const reportExtras = keep(
  'report extras',
  () => new Map<string, { form: CustomFieldGroup[]; saleId: string }>(),
)

/** The customer's consultant, or else the one whom the agent asked for. */
export const consultantIdOf = ({ id, customer }: Report) =>
  customer?.consultantId || people.bySale(reportExtras.get(id)?.saleId)?.id

/**
 * Agents of another kind, such as brokers, are left out, so requireStaff turns them away too.
 */
export const staffOf = ({ session }: Call) =>
  agents.ofEstate(session.estateId).filter(agent => agent.kind === 'staff')

/**
 * Without an id this checks the caller; with one it checks that agent instead, not the caller. Ids
 * are compared as text, so a number from a request matches as well.
 */
export const requireStaff = (call: Call, agentId: unknown = call.user.moduleUserId): Agent =>
  staffOf(call).find(agent => agent.id === String(agentId)) ?? refuse('403', '不是本项目的自渠人员')

/**
 * Relies on a report's agent being registered in the report's own project. sourceTypeOf, reportRow
 * and progressOf read the result without a check and would throw otherwise.
 */
export const reporterOf = (report: Report) => agents.find(report.estateId, report.agentId)!
export const sourceTypeOf = (report: Report) => (reporterOf(report).kind === 'staff' ? 1 : 2)
/**
 * Reports keep the follower's person id, while the module knows people by `moduleUserId`; hence
 * the lookup. It gives an empty text when nobody follows.
 */
export const followerIdOf = (report: Report) => people.find(report.followerId)?.moduleUserId ?? ''

/** List 0 holds what the team follows, 1 what the user follows, 2 the brokers' share of that. */
export function reportsOfList(call: Call, queryType: number) {
  requireStaff(call)
  // Only list 0 can widen to the team, and not for `personnel`, who get their own reports there as
  // in list 1.
  const seesTeam = queryType === 0 && moduleRoleOf(call) !== 'personnel'
  // In the team's view a report needs some follower, so unfollowed ones stay out. List 2 applies
  // both tests: followed by the caller and not reported by staff.
  return reports
    .ofEstate(call.session.estateId)
    .filter(
      report =>
        (seesTeam ? report.followerId : report.followerId === call.user.id) &&
        (queryType !== 2 || sourceTypeOf(report) === 2),
    )
}

export function requireReport(call: Call, repId: unknown) {
  requireStaff(call)
  return reports.find(call.session.estateId, repId) ?? refuse('400', '报备记录不存在')
}

/**
 * Compares text, so times and bounds must share one sortable format. Both bounds are inclusive,
 * and an absent or empty one leaves that side open.
 */
export const isWithin = (time: string, start?: string, end?: string) =>
  (!start || time >= start) && (!end || time <= end)

export const matchesKeyword = ({ name, phone }: { name: string; phone: string }, keyword?: string) =>
  !keyword || name.includes(keyword) || phone.includes(keyword)

export function reportRow({ user }: Call, report: Report): AgentCustomerReport {
  const { customer, hidden } = report
  const agent = reporterOf(report)
  const status = reports.statusOf(report)
  // Hidden reports count as own here so that their number goes through reportedPhone rather than
  // the masking below, which turns 10020003000 into 100####3000.
  const isOwn = hidden || report.followerId === user.id
  return {
    repId: report.id,
    repName: report.name,
    repPhone: isOwn ? reportedPhone(report) : report.phone.replace(/\d{4}(?=\d{4}$)/, '####'),
    repAvatar: customer?.avatar.url ?? '',
    hasCompletePhone: !hidden,
    repChannelId: agent.channelId,
    agentId: agent.id,
    agentName: agent.name,
    agentPhone: agent.phone,
    agentChannel: channelName(agent.channelId),
    followAgentId: followerIdOf(report),
    followAgentName: people.find(report.followerId)?.name ?? '',
    saleName: people.find(consultantIdOf(report))?.name ?? '',
    repShowStatus: status,
    repShowStatusDesc: reportStatusNames[status],
    dealStatus: customer?.dealStatus ?? 0,
    showConfirmCodeFlag: status <= 2,
    createTime: toMinute(report.time),
  }
}

/** Newest first. */
export function progressOf(report: Report): ProgressEntry[] {
  // A verdict without a time of its own is dated to the report itself, so it still appears in the
  // progress.
  const { customer, time, verdict, judgedTime = time } = report
  // Listed from the latest stage to the earliest, because the sort below is stable: when a verdict
  // and the submission share a time, the verdict stays on top. Only the last visit is listed,
  // named by the count, so three visits give one entry for a repeat visit.
  const entries: [eventDesc: string, eventTime?: string, appRemark?: string][] = [
    ['客户签约', customer?.signTime],
    ['客户认购', customer?.subscribeTime],
    ['客户认筹', customer?.reserveTime],
    [Number(customer?.visitCount) > 1 ? '客户复访' : '客户到访', customer?.lastVisitTime],
    ['报备无效', verdict === 'invalid' ? judgedTime : '', report.reason],
    ['报备有效', verdict === 'valid' ? judgedTime : '', '带看保护期 30 天'],
    ['提交推荐', time, `推荐人：${reporterOf(report).name}`],
  ]
  // Entries without a time are dropped. Sorting uses the full times and comes before the cut to
  // minutes, which would make events within one minute look simultaneous.
  return entries
    .flatMap(([eventDesc, eventTime, appRemark]) => (eventTime ? [{ eventDesc, eventTime, appRemark }] : []))
    .sort((a, b) => b.eventTime.localeCompare(a.eventTime))
    .map(entry => ({ ...entry, eventTime: toMinute(entry.eventTime) }))
}
