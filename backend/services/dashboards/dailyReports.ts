/** One report for each finished day of the last half year, of a project or of all the user's projects. */
import dayjs, { type Dayjs } from 'dayjs'
import { isNewVisitor } from '#backend/records/dashboards/customers'
import { oncePerCustomer } from '#backend/records/dashboards/scope'
import { estateRows } from '#backend/records/moduleSession'
import { managesCustomers } from '#backend/records/sales/access'
import { type Fact, type FactKind, factsOf, isFromChannel } from '#backend/records/sales/statistics/facts'
import { areaOf, byChannel, moneyOf, wanOf } from '#backend/records/sales/statistics/figures'
import { within } from '#backend/records/sales/statistics/periods'
import { isActiveClue } from '#backend/records/sales/statistics/request'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { estateOf, estateOfModule } from '#backend/world/organisation'
import { channelIds } from '#backend/world/sales/catalogue'
import type { ProjectDailyReport } from '@/qvapp-vrz/util/statisticsRecords'

const sendContent = {
  cusDataOn: true,
  repDataOn: true,
  preDataOn: true,
  subDataOn: true,
  signDataOn: true,
  returnDataOn: true,
}
/**
 * Each row gives a kind of fact, the stem of its keys and the word for its count. 'sub' yields
 * keys such as crmSubMoneyWeek, crmSubHouseWeek and crmSubBuildAreaWeek. 'pre' has no area per
 * period, and 'payment', with an empty word, has money only.
 */
const dealStems = [
  ['pre', 'crmPre', 'Group'],
  ['sub', 'crmSub', 'House'],
  ['sign', 'crmSign', 'House'],
  ['payment', 'return', ''],
] as const

/**
 * Takes the facts through a function, so the caller decides which projects they come from and can
 * keep them between days.
 */
function figuresOf(facts: (kind: FactKind) => Fact[], date: Dayjs) {
  // The end is always the close of the report's own day, so an old report doesn't take in what
  // happened later.
  const since = (kind: FactKind, start = date) =>
    within(facts(kind), { startTime: start.valueOf(), endTime: date.endOf('day').valueOf() })
  const from = (rows: Fact[], channel: keyof typeof channelIds) =>
    rows.filter(row => row.channelId === channelIds[channel]).length
  // Visits are put in time order before being reduced to one per customer. The visit figures below
  // therefore count customers of the day, not visits.
  const came = oncePerCustomer(since('visit').sort((a, b) => a.time.localeCompare(b.time)))
  const reported = since('report')
  const figures: ProjectDailyReport = {
    crmNewCusGroupToday: since('newCustomer').length,
    crmNewClueToday: since('clue').length,
    crmActiveClueToday: since('clue').filter(isActiveClue).length,
    crmVisitCusGroupToday: came.length,
    crmNewVisitCusGroupToday: came.filter(isNewVisitor).length,
    crmOldVisitCusGroupToday: came.filter(row => !isNewVisitor(row)).length,
    crmCourtVisitCusGroupToday: came.filter(row => !isFromChannel(row)).length,
    crmChannelVisitCusGroupToday: came.filter(isFromChannel).length,
    crmNaturalVisitCusGroup: from(came, 'walkIn'),
    internalCusGroup: from(came, 'staff'),
    intermediariesCusGroup: from(came, 'broker'),
    customerReferralsCusGroup: from(came, 'owner'),
    autonomousAccessCusGroup: from(came, 'online'),
    estateRepCusGroupToday: reported.length,
    nationalRepCusGroupToday: from(reported, 'owner'),
    internalRepCusGroupToday: from(reported, 'staff'),
    intermediariesRepCusGroupToday: from(reported, 'broker'),
  }
  // The week begins on Monday while day() starts with Sunday as 0. A Wednesday (3) goes back 2
  // days, a Sunday (0) goes back 6 and a Monday stays.
  const monday = date.subtract((date.day() + 6) % 7, 'day')
  // The keys become the endings of the figure names, so renaming one changes the report's fields.
  const starts = {
    Today: date,
    Week: monday,
    Month: date.startOf('month'),
    Year: date.startOf('year'),
    All: dayjs(0),
  }
  for (const [kind, stem, counted] of dealStems) {
    for (const [ending, start] of Object.entries(starts)) {
      const rows = since(kind, start)
      // Sent as text in hundredths: an amount of 1250.5 becomes '125050'.
      figures[`${stem}Money${ending}`] = String(Math.round(moneyOf(rows) * 100))
      if (counted) figures[`${stem}${counted}${ending}`] = rows.length
      if (counted === 'House') figures[`${stem}BuildArea${ending}`] = areaOf(rows)
    }
    // The split by channel covers only the report's day and is left out for payments.
    if (counted)
      figures[`${stem}SourceToday`] = byChannel(since(kind)).map(({ name, rows }) => ({
        name,
        tradeNumber: rows.length,
        tradeMoney: wanOf(rows),
        area: areaOf(rows),
      }))
  }
  return figures
}

/** Returns a function that writes the report of a day. */
function reporter(call: Call, estateIds: string[], type: number, showTitle: string) {
  // Checked when the writer is made, so a user without the right is refused before any day is
  // looked up or written.
  if (!managesCustomers(call)) refuse('403', '暂无日报查看权限')
  // Holds the facts of each kind for as long as the returned function lives. One report asks for
  // the same kind many times and a page holds several reports, and without this each request would
  // gather the facts again.
  const known: Partial<Record<FactKind, Fact[]>> = {}
  const facts = (kind: FactKind) => (known[kind] ??= estateIds.flatMap(id => factsOf(id, kind)))
  // Expects the start of a day, as reportDays delivers it. A later hour would cut the morning out
  // of the day's figures.
  return (date: Dayjs): ProjectDailyReport => ({
    reportId: date.format('YYYYMMDD'),
    type,
    showTitle,
    showTimeStr: date.format('M月D日'),
    startTime: date.format('YYYY-MM-DD 00:00'),
    endTime: date.format('YYYY-MM-DD 23:59'),
    sendContent,
    ...figuresOf(facts, date),
  })
}

const tenantOf = ({ world, session }: Call) => world.tenantOf(session.tenantId)!
const groupOf = (call: Call) => estateRows(call, tenantOf(call)).map(one => estateOfModule(one.estateId)!.id)
/**
 * Type 2 marks a single project's report, against 1 for the report over all projects. The id
 * defaults to the session's project and is given explicitly for the list by project.
 */
const ofProject = (call: Call, id = call.session.estateId) =>
  reporter(call, [id], 2, estateOf(id)?.name ?? '')

/**
 * Starts with yesterday and goes back 183 days. Today is left out because it isn't finished.
 */
const reportDays = () =>
  Array.from({ length: 183 }, (_, back) =>
    dayjs()
      .startOf('day')
      .subtract(back + 1, 'day'),
  )
/**
 * An id outside these days, today's included, is refused, so figures are never worked out for an
 * arbitrary date.
 */
const requireDay = ({ query }: Call) =>
  reportDays().find(date => date.format('YYYYMMDD') === query.reportId) ?? refuse('400', '日报不存在')

function pageOf(asked: Record<string, any>, write: ReturnType<typeof reporter>) {
  // Dates in this form compare correctly as text. A missing bound is replaced by the day itself,
  // which makes that side of the test true.
  const days = reportDays().filter(date => {
    const text = date.format('YYYY-MM-DD')
    return text >= (asked.startTime || text) && text <= (asked.endTime || text)
  })
  const page = modulePaged(days, asked)
  // Written after paging, so figures are calculated only for the days on the page.
  return { ...page, data: page.data.map(write) }
}

export default defineService({
  'GET /vazaviv-statistics/estate/daily/v1/estate/daily': call => pageOf(call.query, ofProject(call)),
  'POST /vazaviv-statistics/estate/daily/v1/clique/daily': call =>
    pageOf(call.body, reporter(call, groupOf(call), 1, tenantOf(call).showName)),
  'GET /vazaviv-statistics/estate/daily/v1/estate/daily/detail': call => ofProject(call)(requireDay(call)),
  'GET /vazaviv-statistics/estate/daily/v1/clique/daily/detail': call =>
    groupOf(call).map(id => ofProject(call, id)(requireDay(call))),
})
