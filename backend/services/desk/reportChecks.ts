/** Agents' reports and similar customers, as the desk checks them. */
import type { AgentReportCheck, AgentReportRecord, MatchingReport } from '@/qvapp-vrz/util/api/visitRecords'
import {
  channelName,
  liveReports,
  openVisitOf,
  phoneOf,
  phoneRecord,
  reportedPhone,
  reportInfo,
  ruleJudgment,
  saleOf,
} from '#backend/records/desk/visits'
import { consultantIdOf } from '#backend/records/marketing/reports'
import { customerCard, tagListOf } from '#backend/records/sales/customerCard'
import { reportFields, reportProgress, reportRow } from '#backend/records/sales/reportProgress'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { maskPhone } from '#backend/world/names'
import { estateOf } from '#backend/world/organisation'
import { agents } from '#backend/world/sales/agents'
import { knowWays, pathText } from '#backend/world/sales/catalogue'
import { opportunities, type Opportunity } from '#backend/world/sales/opportunities'
import { type Report, reports, reportStatusNames } from '#backend/world/sales/reports'

/**
 * The report is looked up within the caller's own estate. refuse must not return, since the
 * callers use the result as a report without checking it.
 */
const requireReport = ({ session, body }: Call) =>
  reports.find(session.estateId, body.repId) ?? refuse('400', '报备记录不存在')
/**
 * The agent is looked up with a non-null assertion, so a report whose agentId is not found in its
 * estate throws here.
 */
const channelOf = (report: Report) => agents.find(report.estateId, report.agentId)!.channelId
/**
 * Compares the masked forms, so digits that maskPhone covers may differ. This lets a whole number
 * be matched against a hidden one.
 */
const hasSameEnds = (one: string, other: string) => maskPhone(one) === maskPhone(other)
const reportsOfPhone = (estateId: string, phone: string) =>
  liveReports(estateId).filter(one => reportedPhone(one) === phone)

/**
 * Builds the record that both the full report call and valid-rep return. A report without a
 * customer still gets a complete record, with an empty avatar and no parent tags.
 */
function reportRecord(report: Report): AgentReportRecord {
  const { customer } = report
  return {
    ...reportInfo(report),
    ...saleOf(consultantIdOf(report)),
    estateName: estateOf(report.estateId)!.name,
    repName: report.name,
    repPhone: reportedPhone(report),
    repAvatar: customer?.avatar.url ?? '',
    channelId: channelOf(report),
    channelName: channelName(channelOf(report)),
    sourceChannel: channelName(channelOf(report)),
    knowWay: '6253',
    knowWayDetail: pathText(knowWays, '6253'),
    repField: { parentTags: customer ? tagListOf(opportunities.of(customer)) : [] },
  }
}

/**
 * One row for the similar and hidden-phones lists. repId stays undefined for a customer who has no
 * report.
 */
function matchingCustomer(one: Opportunity): MatchingReport {
  const { oppId, oppType, name, saleId, saleName } = customerCard(one)
  const repId = reports.ofCustomer(one.customer)?.id
  return {
    oppId,
    oppType,
    repId,
    repName: name,
    repPhones: opportunities.phonesOf(one),
    saleId,
    saleName,
    channelName: channelName(one.channelId),
  }
}

/**
 * Settles the report's check status, and the first case that applies wins: an open visit gives 1,
 * an ended report 0, a number still needed 4 or 5, and after that the intercept status chooses
 * between 2 and 3. Moving a case changes the answer for reports that fit several of them.
 */
function checkCode(call: Call): AgentReportCheck {
  const report = requireReport(call)
  const { estateId } = report
  const given: string = call.body.phone ?? ''
  // A number with an asterisk is itself masked, so it cannot complete a hidden report and is
  // passed over without an error.
  if (report.hidden && given && !given.includes('*')) {
    if (!hasSameEnds(given, report.phone)) refuse('400', '号码与报备的号码不符')
    // Writes to the report itself, and must come before phone and known are computed below, so
    // that the rest of the check sees a report whose number is no longer hidden. The customer gets
    // the same number, and the opportunity loses its hidden mark.
    Object.assign(report, { phone: given, hidden: false })
    if (report.customer) {
      report.customer.phone = given
      opportunities.of(report.customer).hiddenPhone = false
    }
  }
  const phone = reportedPhone(report)
  const known = { phone, reportInfo: reportInfo(report), ruleJudgment: ruleJudgment(report) }
  // A visit belongs to this report by its id, or by an equal phone once the report's number is no
  // longer hidden. A report that is still hidden matches by id alone.
  const open = openVisitOf(
    estateId,
    one => one.reportId === report.id || (!report.hidden && phoneOf(one) === phone),
  )
  // Comes before the state check, so a visit that is already open is returned even when its report
  // has ended since.
  if (open) return { ...known, status: 1, crmData: phoneRecord(open) }
  // States above 2 end the check. The report's own reason is shown if it has one. Otherwise the
  // text is built from the state name, with 客户 before it for states 3 to 7 and without it from 8
  // on.
  const state = reports.statusOf(report)
  if (state > 2)
    return {
      ...known,
      status: 0,
      title: '报备已失效',
      desc: report.reason || `该报备${state < 8 ? '客户' : ''}${reportStatusNames[state]}，不能确客`,
    }
  // Project 1101 insists on the whole number.
  if (report.hidden && (!given || estateId === '1101'))
    return { ...known, status: estateId === '1101' ? 4 : 5 }
  // A report that is still hidden gets this far only outside project 1101 and with a masked number
  // given. A missing number was answered above with 5, and a whole one has already lifted the
  // mark.
  return known.reportInfo.interceptStatus === 1
    ? { ...known, status: 2, isCreatedReceive: true }
    : { ...known, status: 3 }
}

export default defineService({
  'POST /crm/v2/get-agent-rep-record': checkCode,
  'POST /vazaviv-report/report/c/agent-rep-record': call => {
    const report = requireReport(call)
    const record = reportRecord(report)
    // Spread last in the answer, so that the base fields join the parent tags instead of one set
    // replacing the other.
    const repField = { ...record.repField, repBaseFields: reportFields(report) }
    return { ...reportRow(report), ...record, repField, repProgressResps: reportProgress(report) }
  },
  'GET /vazaviv-report/report/c/valid-rep': ({ query, session }) => {
    // The phone must equal the reported one exactly. The first report with a valid verdict is
    // used, and without one the call answers undefined rather than refusing.
    const report = reportsOfPhone(session.estateId, query.repPhone).find(one => one.verdict === 'valid')
    return report && reportRecord(report)
  },
  'POST /report/get-rep-info-to-agent': ({ body, session }) =>
    modulePaged(
      reportsOfPhone(session.estateId, body.phone).map(one => ({
        reportInfo: reportInfo(one),
        ruleJudgment: ruleJudgment(one),
      })),
      body,
    ),
  'POST /vazaviv-report/report/v1/rep-info-phone': ({ body, session }) => {
    // Looks among hidden reports only, by the visible part of the number. A missing phone counts
    // as an empty string.
    const rows = liveReports(session.estateId)
      .filter(one => one.hidden && hasSameEnds(one.phone, body.phone ?? ''))
      .map((one): MatchingReport => {
        const { saleId, saleName } = saleOf(consultantIdOf(one))
        return {
          oppId: one.customer?.oppId,
          repId: one.id,
          repName: one.name,
          repPhone: reportedPhone(one),
          saleId,
          saleName,
          channelName: channelName(channelOf(one)),
        }
      })
    return modulePaged(rows, body, 0)
  },
  'POST /vazaviv-crm/crm/customer/v1/similar': ({ body, session }) => {
    // Area code 86 becomes the prefix 1, with which mainland mobile numbers begin. Another code,
    // such as 852, is itself the prefix, and without a code every number passes. The same number
    // must satisfy both the prefix and the typed digits.
    const prefix = body.areaCode === '86' ? '1' : (body.areaCode ?? '')
    const found = opportunities
      .ofEstate(session.estateId)
      .filter(one =>
        opportunities
          .phonesOf(one)
          .some(phone => phone.startsWith(prefix) && phone.includes(body.phoneContent)),
      )
    // Pages first and builds the cards afterwards, so cards are made just for the rows on the
    // page.
    const page = modulePaged(found, body, 0)
    return { ...page, data: page.data.map(matchingCustomer) }
  },
  'GET /vazaviv-crm/crm/customer/v1/hidden-phones': ({ query, session: { estateId } }) => {
    // The report's own customer is left out of the matches. If the report or its customer is not
    // found, own is undefined and nobody is left out. query.phone has to arrive already masked, as
    // it is compared with masked numbers.
    const own = reports.find(estateId, query.repId)?.customer
    return opportunities
      .ofEstate(estateId)
      .filter(({ customer }) => customer !== own && maskPhone(customer.phone) === query.phone)
      .map(matchingCustomer)
  },
})
