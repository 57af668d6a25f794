/** The channel staff's customer lists, their filters and one customer's details. */
import type { FollowGroup, ReportFields } from '@/qvapp-marketing/util/records'
import type { CustomField } from '@/qvapp-vrz/components/customFromItem/fields'
import { reportedPhone } from '#backend/records/desk/visits'
import {
  followerIdOf,
  isWithin,
  matchesKeyword,
  progressOf,
  reporterOf,
  reportExtras,
  reportRow,
  reportsOfList,
  requireReport,
  requireStaff,
  staffOf,
} from '#backend/records/marketing/reports'
import { tagListOf } from '#backend/records/sales/customerCard'
import { customerForm, fieldsOf } from '#backend/records/sales/customerForm'
import { type Call, defineService, modulePaged } from '#backend/server/service'
import type { FollowUp } from '#backend/world/follows'
import { people } from '#backend/world/people'
import { type Agent, agents, channelTeams } from '#backend/world/sales/agents'
import { opportunities } from '#backend/world/sales/opportunities'
import { type Report, reports } from '#backend/world/sales/reports'
import { day, msOf, toMinute } from '#backend/world/time'
import { visits } from '#backend/world/visits'

/**
 * Channel staff get their customer lists, the choices for filtering them and the details of one
 * customer. A list starts with the reports that the query type selects, is filtered and sorted,
 * and is cut to a page before rows are built. Requests about one customer first pass requireReport
 * and then turn the report into progress, follow-ups or profile fields. Allocation writes the
 * follower onto the report itself, which later filters read. An empty or absent list of ids
 * filters nothing out.
 */
const isAmong = (chosen: unknown[] | undefined, ...values: unknown[]) =>
  !chosen?.length || chosen.some(id => values.includes(String(id)))

/**
 * Both conditions must hold: a report of status 2 made 24 days ago counts, while one of status 3
 * does not, however old it is.
 */
const isLapsing = (report: Report) =>
  reports.statusOf(report) <= 2 && Date.now() - msOf(report.time) > 23 * day

function filteredReports(call: Call) {
  const { body } = call
  // Without reportAgents this stays undefined, which isAmong takes as no restriction.
  const reporters = body.reportAgents?.map((agent: { agentId: string }) => agent.agentId)
  /** The members whose figure led to this list. */
  const staffIds = [body.repAgentIds ?? []].flat().map(String)
  // Sort 21 orders by the last entry of followUps, so that list has to be kept in time order.
  // Reports without follow-ups get an empty text and land at the end. Sort 12 turns the order
  // round to oldest first.
  const timeOf = (report: Report) => (body.sort === 21 ? (report.followUps.at(-1)?.time ?? '') : report.time)
  // A report must pass all conditions. Chosen ids are compared as text, which is why the status
  // becomes a string: a chosen 3 and status 3 both read '3'. A subordinate matches as reporter or
  // as follower, and customerTypes asks for lapsing reports whatever values it holds.
  return reportsOfList(call, Number(body.queryType))
    .filter(
      report =>
        matchesKeyword({ name: report.name, phone: reportedPhone(report) }, body.keyword) &&
        isWithin(report.time, body.startTime, body.endTime) &&
        isAmong(body.repShowStatus, String(reports.statusOf(report))) &&
        isAmong(body.followAgentIdList, followerIdOf(report)) &&
        isAmong(body.subordinateAgentIdList, report.agentId, followerIdOf(report)) &&
        isAmong(reporters, report.agentId) &&
        isAmong(staffIds, followerIdOf(report)) &&
        (!body.customerTypes?.length || isLapsing(report)),
    )
    .sort((a, b) => timeOf(b).localeCompare(timeOf(a)) * (body.sort === 12 ? -1 : 1))
}

/**
 * Members are placed by teamId, so one whose team is not in channelTeams appears nowhere, and
 * teams left without members are dropped.
 */
const teamTree = (members: Agent[]) => ({
  showGroup: true,
  list: channelTeams
    .map(team => ({
      id: team.id,
      name: team.name,
      children: members.filter(agent => agent.teamId === team.id).map(({ id, name }) => ({ id, name })),
    }))
    .filter(team => team.children.length),
})

/**
 * The recommendation tree and allMap must build their ids alike, since allMap leads from a chosen
 * tree id back to the agent's own: 'staff-12' gives oldId '12'.
 */
const treeIdOf = (agent: Agent) => `${agent.kind}-${agent.id}`

function follow({ followType, userId, time, content, images }: FollowUp) {
  const followFile = { followImgs: images.map(imgUrl => ({ imgUrl })) }
  return {
    followType,
    agentName: people.find(userId)?.name,
    followTime: toMinute(time),
    remark: content,
    followFile,
  }
}

/**
 * The first group holds the report's own follow-ups, the second the sales contacts and visits of
 * the linked customer. Visits are given the shape of follow-ups so that one function renders both:
 * a first visit gets type 31, a second or later one 32. Without a linked customer the second group
 * is empty.
 */
function followGroups({ customer, followUps }: Report): FollowGroup[] {
  const contacts = customer ? opportunities.of(customer).followUps : []
  const stays = (customer ? visits.ofCustomer(customer.vorId) : []).map(({ ordinal, userId, startTime }) => ({
    followType: ordinal > 1 ? 32 : 31,
    userId,
    time: startTime,
    content: `第${ordinal}次到访`,
    images: [],
  }))
  // Sorting uses the time already cut to the minute. Entries of the same minute keep their
  // incoming order, so contacts stand before visits.
  const rows = (list: FollowUp[]) => list.map(follow).sort((a, b) => b.followTime.localeCompare(a.followTime))
  return [
    { type: 0, followCount: followUps.length, visitCount: 0, follows: rows(followUps) },
    {
      type: 1,
      followCount: contacts.length,
      visitCount: stays.length,
      follows: rows([...contacts, ...stays]),
    },
  ]
}

/**
 * Without a card number the result is empty, and profileOf then drops the field instead of showing
 * a bare card type.
 */
const certificateOf = ({ fieldValue, cardNo }: CustomField) => cardNo && `${fieldValue} ${cardNo}`

/**
 * The form comes from the customer's opportunity if there is a linked customer, otherwise from
 * what was stored with the report. If neither exists, the gender is all that is shown.
 */
function profileOf({ id, estateId, customer, gender }: Report): ReportFields {
  const opportunity = customer && opportunities.of(customer)
  const form = opportunity ? customerForm(estateId, opportunity) : reportExtras.get(id)?.form
  // The gender is an index into this list: 0 reads 未知, 1 reads 男 and 2 reads 女.
  if (!form) return { repBaseFields: [{ fieldName: '性别', fieldValue: ['未知', '男', '女'][gender] }] }
  // The groups are taken by position, so the form must keep the order basic, intent, business. The
  // certificate text is put in before empty values are filtered out, so that a missing number
  // removes the field. Tags and phone are left out; tags are returned separately as parentTags,
  // and the phone has its own request.
  const [repBaseFields, repIntentFields, repBusinessFields] = form.map(group =>
    fieldsOf([group])
      .map(field => (field.colName === 'cardType' ? { ...field, fieldValue: certificateOf(field) } : field))
      .filter(({ colName, fieldValue }) => fieldValue?.length && !['tag', 'phone'].includes(colName ?? ''))
      .map(({ fieldName, fieldValue, fieldFormat, colName }) => ({
        fieldName,
        fieldValue,
        fieldFormat,
        colName,
      })),
  )
  return {
    repBaseFields,
    repIntentFields,
    repBusinessFields,
    parentTags: opportunity ? tagListOf(opportunity) : [],
  }
}

export default defineService({
  'GET /vazaviv-report/self-agent/rep/v1/rep-view': call => {
    // The numbers are the query types that rep-page passes to reportsOfList, so each count belongs
    // to the unfiltered list of that type.
    const [allCount, myCount, offlineCount] = [0, 1, 2].map(list => reportsOfList(call, list).length)
    return { allCount, myCount, offlineCount }
  },
  'POST /vazaviv-report/self-agent/rep/v1/rep-page': call => {
    // Paging comes first so that rows are built just for the reports on the requested page.
    const page = modulePaged(filteredReports(call), call.body)
    return { ...page, data: page.data.map(report => reportRow(call, report)) }
  },
  'GET /vazaviv-report/self-agent/rep/v1/rep-item': call =>
    reportRow(call, requireReport(call, call.query.repId)),
  'POST /vazaviv-report/self-agent/rep/details': call => {
    const report = requireReport(call, call.body.repId)
    return { ...reportRow(call, report), repProgressResps: progressOf(report), repField: profileOf(report) }
  },
  'GET /vazaviv-report/self-agent/rep/v1/rep-follows': call =>
    followGroups(requireReport(call, call.query.repId)),
  'GET /vazaviv-report/self-agent/rep/v1/rep-fields': call =>
    profileOf(requireReport(call, call.query.repId)),
  'GET /vazaviv-report/self-agent/rep/v1/real-phone': call =>
    reportedPhone(requireReport(call, call.query.repId)),
  'POST /vazaviv-report/self-agent/rep/v1/allocation': call => {
    const { userId } = requireStaff(call, call.body.targetAgentId)
    // The map looks up all reports before the loop assigns anything, so an id that is refused
    // leaves the other customers with their followers.
    for (const report of ((call.body.repIds ?? []) as string[]).map(id => requireReport(call, id)))
      report.followerId = userId
  },

  'POST /report/getRepTem': call => teamTree(staffOf(call)),
  'POST /report/getRepOfflineTem': call => teamTree([...new Set(reportsOfList(call, 2).map(reporterOf))]),
  'GET /report/getRecommendTypeTree': ({ session }) => ({
    showGroup: true,
    list: Object.entries({ staff: '自渠推荐', broker: '外渠推荐' }).map(([id, name]) => ({
      id,
      name,
      children: agents
        .ofEstate(session.estateId)
        .filter(agent => agent.kind === id)
        .map(agent => ({ id: treeIdOf(agent), name: agent.name })),
    })),
  }),
  'GET /report/getAllRecommendType': ({ session }) => ({
    allMap: Object.fromEntries(
      agents
        .ofEstate(session.estateId)
        .map(agent => [treeIdOf(agent), { sourceType: agent.kind === 'staff' ? 1 : 2, oldId: agent.id }]),
    ),
  }),
})
