/** The desk's visits and the agents' reports, as the reception's requests return them. */
import type {
  AgentReportInfo,
  VisitDetail,
  VisitListItem,
  VisitPhoneRecord,
} from '@/qvapp-vrz/util/api/visitRecords'
import { type Call, refuse } from '../../server/service'
import { maskPhone } from '../../world/names'
import { people } from '../../world/people'
import { recordings } from '../../world/recordings'
import { agents, channelTeams } from '../../world/sales/agents'
import { channelIds, channels, knowWays, pathOf, pathText } from '../../world/sales/catalogue'
import { type DeskVisit, deskVisits } from '../../world/sales/deskVisits'
import { opportunities, type Opportunity } from '../../world/sales/opportunities'
import { type Report, reports } from '../../world/sales/reports'
import { hour, later, stamp, toMinute } from '../../world/time'
import { visits } from '../../world/visits'
import { tagListOf } from '../sales/customerCard'

/** In the small project the desk's submit starts the reception; elsewhere the consultant confirms it. */
export const hasSureRecep = (estateId: string) => estateId !== '1103'

/**
 * The id is looked up together with the session's estate, and a miss ends in the 400 refusal, so
 * callers can use the result without a check of their own.
 */
export const requireDeskVisit = ({ session }: Call, id: unknown) =>
  deskVisits.find(session.estateId, id) ?? refuse('400', '接访单不存在')

/**
 * Sorts the given array itself and returns it, so a caller that still needs the old order must
 * pass a copy. Equal times compare as 0, which leaves those records in the order they had.
 */
export const newestFirst = (list: DeskVisit[]) =>
  list.sort((a, b) => (a.registerTime < b.registerTime ? 1 : a.registerTime > b.registerTime ? -1 : 0))

export const channelName = (id: string) => pathOf(channels, id).at(-1)?.name ?? ''
export const reportedPhone = ({ hidden, phone }: Report) => (hidden ? maskPhone(phone) : phone)

/**
 * An unknown or missing id gives four empty strings, so the result can be spread into an answer
 * without a check.
 */
export function saleOf(userId?: string) {
  const person = people.find(userId)
  return {
    saleId: person?.saleId ?? '',
    saleName: person?.name ?? '',
    salePhone: person?.phone ?? '',
    saleAvatar: person?.avatar.url ?? '',
  }
}

/**
 * The customer linked to the record wins; the phone is searched, within the record's estate, only
 * when there is no link.
 */
export const opportunityOf = ({ customer, estateId, phone }: DeskVisit) =>
  customer ? opportunities.of(customer) : opportunities.byPhone(estateId, phone)

/** The visitor's number today; `record.phone` stays as the desk registered it. */
export function phoneOf({ phone, customer, visit }: DeskVisit) {
  // The registered number stands while no visit has begun, while no customer is linked, and when
  // it is masked, since a masked number can't be compared with full ones.
  if (!visit || !customer || phone.includes('*')) return phone
  const known = opportunities.phonesOf(opportunities.of(customer))
  const [main = phone] = known
  // With A registered and [B, C] known today the answer is B; with [B, A] it stays A. A masked
  // main number never replaces the registered one, and a customer without numbers falls back to it
  // through the default above.
  return known.includes(phone) || main.includes('*') ? phone : main
}

/** Reports that still count: not refused, not overdue, and the customer has not come yet. */
export const liveReports = (estateId: string) =>
  reports.ofEstate(estateId).filter(one => reports.statusOf(one) <= 2)

export function reportInfo(report: Report): AgentReportInfo {
  // The agent must exist in the report's estate; without one, the next line would throw on
  // `recruiterId`.
  const agent = agents.find(report.estateId, report.agentId)!
  const recruiter = people.find(agent.recruiterId)
  const delayTime = later(report.time, 4 * hour)
  // 0 for agents of the owner channel, 1 during the four hours after the report, 2 from then on. A
  // report of 10:00 has its `delayTime` at 14:00: at 13:00 the status is 1, at 14:00 it is 2.
  const interceptStatus = agent.channelId === channelIds.owner ? 0 : stamp() < delayTime ? 1 : 2
  // `judgeStatus` is 0 only for a report whose verdict is still 'open' and whose four hours are
  // over or don't apply; otherwise it is 1.
  return {
    repId: report.id,
    agentId: agent.id,
    agentName: agent.name,
    agentPhone: agent.phone,
    agentChannel: channelName(agent.channelId),
    agentSubChannel: channelTeams.find(team => team.id === agent.teamId)?.name,
    parentAgents: recruiter
      ? [{ parentAgentIden: '招募人', parentAgentName: recruiter.name, parentAgentPhone: recruiter.phone }]
      : [],
    repTime: toMinute(report.time),
    delayTime,
    interceptStatus,
    judgeStatus: Number(interceptStatus === 1 || report.verdict !== 'open'),
    repStatus: reports.statusOf(report),
  }
}

/**
 * The numbers run the other way from `judgeStatus`: here 1 means an open verdict, and the four
 * hours play no part.
 */
export const ruleJudgment = (report: Report) => Number(report.verdict === 'open')

export function visitListItem(record: DeskVisit): VisitListItem {
  const { customer, visit } = record
  // Worked out once, because `phone`, the head of `phones` and `ifHidePhone` must all speak of the
  // same number.
  const phone = phoneOf(record)
  const { saleId, saleName } = saleOf(record.consultantId)
  return {
    visitId: record.id,
    phone,
    phones: [phone, ...(customer ? opportunities.of(customer).otherPhones : [])],
    status: deskVisits.statusOf(record),
    repId: record.reportId,
    tempRepId: record.fields.tempRepId ?? '',
    saleId,
    saleName,
    oppId: customer?.oppId ?? '',
    cusId: customer?.cusId ?? '',
    remarkName: customer?.name ?? record.name,
    ifHidePhone: phone.includes('*'),
    sameHiddenPhoneMatch: !!record.fields.sameHiddenPhoneMatch,
    registerAway: record.registerAway,
    visitTime: record.registerTime,
    receiveStart: visit?.startTime ?? '',
    recordStatus: Number(!!(record.recordName || visit?.recordingIds.length)),
  }
}

/** What is known of a visitor from their record, their customer, or both. */
function visitor(record?: DeskVisit, one?: Opportunity): VisitPhoneRecord {
  // What the desk typed counts only until the visit begins; after that the customer's own data is
  // shown. Without a record there is nothing typed either.
  const saved = record?.visit ? {} : (record?.fields ?? {})
  const earlier = one ? visits.ofCustomer(one.customer.vorId) : []
  // `||` rather than `??`, so that an empty text in the form also falls through to the customer's
  // channel and then to walk-in.
  const channelId = saved.channelId || one?.channelId || channelIds.walkIn
  const knowWay = saved.knowWay || one?.knowWayId || ''
  // One of the two arguments must be given, as the phone is read from `one` when there is no
  // record. `visitFollowCount` counts the coming visit too: after two earlier visits `visitCount`
  // is 2 and `visitFollowCount` is 3.
  return {
    ...saleOf(record?.consultantId || one?.customer.consultantId),
    oppId: one?.customer.oppId,
    remarkName: saved.name || one?.customer.name || record?.name,
    phone: record ? phoneOf(record) : opportunities.phonesOf(one!)[0],
    gender: Number(saved.gender) || one?.customer.gender,
    channelId,
    channelName: channelName(channelId),
    knowWay,
    knowWayDetail: pathText(knowWays, knowWay),
    registerAway: record?.registerAway,
    visitCount: earlier.length,
    visitFollowCount: earlier.length + 1,
    visitFollowSnapshots: earlier.map(({ startTime }) => ({ followTime: startTime })).reverse(),
  }
}

export const openVisitOf = (estateId: string, matches: (record: DeskVisit) => boolean) =>
  deskVisits.ofEstate(estateId).findLast(record => deskVisits.statusOf(record) < 3 && matches(record))

/** The phone's open visit, or else its last one: a customer whose visits are over may be registered again. */
export function phoneRecord(open?: DeskVisit, one = open && opportunityOf(open)): VisitPhoneRecord | null {
  if (!open && !one) return null
  const known = visitor(open, one)
  // An open record gives its own status. Without one, a customer with earlier visits gets 3, the
  // first status that `openVisitOf` no longer takes as open, and a customer without visits gets
  // null.
  return { ...known, status: open ? deskVisits.statusOf(open) : known.visitCount ? 3 : null }
}

export function visitDetail(record: DeskVisit): VisitDetail {
  const { visit } = record
  const one = opportunityOf(record)
  const known = visitor(record, one)
  const report = reports.find(record.estateId, record.reportId)
  // Without a report all of these are undefined, and `agentChannel` below becomes an empty text.
  const { agentId, agentName, agentPhone, agentChannel, agentSubChannel, parentAgents } = report
    ? reportInfo(report)
    : ({} as AgentReportInfo)
  // The snapshots run in reverse order of the customer's visits, so the last `ordinal` of them are
  // this visit and those before it: of five visits, ordinal 2 keeps the second and the first.
  // Before the visit begins, slice(0) keeps them all.
  const snapshots = known.visitFollowSnapshots!.slice(visit ? -visit.ordinal : 0)
  // `known` is spread first so that the lines after it can override it, as `visitFollowCount`
  // does. `saleId` prefers the record's consultant, while `svcSaleId` is the customer's. Tags from
  // the form are shown until the visit begins, then those of the customer.
  return {
    ...known,
    agentId,
    agentName,
    agentPhone,
    agentChannel: [agentChannel, agentSubChannel].filter(Boolean).join('-'),
    parentAgents,
    visitId: record.id,
    status: deskVisits.statusOf(record),
    cusId: one?.customer.cusId,
    visitPhone: record.phone,
    svcSaleId: saleOf(one?.customer.consultantId).saleId,
    registerTime: record.registerTime,
    allotTime: record.consultantId && (record.fields.allotTime ?? record.registerTime),
    receiveStart: visit?.startTime,
    receiveEnd: visit?.endTime,
    visitFollowCount: visit?.ordinal ?? known.visitFollowCount,
    visitFollowSnapshots: snapshots,
    followCreateTime: snapshots.map(({ followTime }) => followTime!).reverse(),
    recordList: recordings.ofVisit(visit?.id ?? '').map(({ id, startTime, endTime, name }) => ({
      recordId: id,
      recordDate: startTime,
      recordEnd: endTime,
      filePath: name,
    })),
    tagList:
      !visit && record.fields.tags
        ? tagListOf({ tags: tagSources(record.fields.tags) } as Opportunity)
        : one
          ? tagListOf(one)
          : [],
    ifDuty: record.fields.ifDuty ?? 0,
  }
}

/**
 * A tag without a source gets 0; if an id comes twice, the last one wins.
 */
export const tagSources = (tags: { tagId: string; tagSource?: number }[]) =>
  Object.fromEntries(tags.map(tag => [tag.tagId, tag.tagSource ?? 0]))
