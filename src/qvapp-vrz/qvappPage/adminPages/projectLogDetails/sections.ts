/*
 * Turns a daily report into titled sections of text lines, for the details page and for a text to
 * copy. `buildSections` puts the customer lines before the deal sections and takes in what
 * `sendContent` switches on. `buildDailyReportText` runs the same sections with a written-out area
 * unit and joins them under the title and the time range.
 */
import { listOf } from '@/qv-base/http/dataOf'
import type { DealSource, List, ProjectDailyReport } from '@/qvapp-vrz/util/statisticsRecords'
import {
  dealSections,
  dealSentences,
  getDetailValue,
  timeRangeOf,
  titleOf,
} from '../projectLogList/dailyReport'

export interface ReportSection {
  key: string
  title: string
  lines: string[]
}

/**
 * Rounds to `decimals` places and drops trailing zeros: 10.5 becomes '10.50' and then '10.5', 100
 * becomes '100.00' and then '100'. Empty values give '0', and text that is no number is returned
 * as it is.
 */
export function formatTrimmedNumber(value: unknown, decimals = 2): string {
  if (value == null || value === '') return '0'
  if (!Number.isFinite(Number(value))) return String(value)
  const text = Number(value).toFixed(decimals)
  // Without decimals there is no point to stop the pattern, and '10' would be cut to '1'.
  return decimals ? text.replace(/\.?0+$/, '') : text
}

/** Without `areaUnit` the lines leave the area out. */
const formatSourceLines = (sources: List<DealSource> | undefined, unit = '', areaUnit?: string) =>
  listOf(sources).map(
    ({ name, tradeNumber, tradeMoney, area }) =>
      `来源于${name ?? ''}${formatTrimmedNumber(tradeNumber, 0)}${unit}，金额${formatTrimmedNumber(tradeMoney)}万元` +
      (areaUnit ? `，面积${formatTrimmedNumber(area)}${areaUnit}` : ''),
  )

/**
 * Returns no lines when both switches are off, which `buildSections` relies on to leave the
 * section out.
 */
function customerLines(report: ProjectDailyReport) {
  const { cusDataOn, repDataOn } = report.sendContent ?? {}
  const people = (...fields: string[]) => `${getDetailValue(report, ...fields)}人`
  // Completes a field name: 'crmVisit' reads `crmVisitCusGroupToday`.
  const today = (stem: string) => people(`${stem}CusGroupToday`)
  return [
    cusDataOn &&
      `今日案场新增线索${people('crmNewClueToday', 'crmNewCusGroupToday')}，活跃线索${people('crmActiveClueToday')}`,
    repDataOn &&
      `今日报备客户${today('estateRep')}，其中全民报备${today('nationalRep')}，` +
        `自渠报备${today('internalRep')}，中介报备${today('intermediariesRep')}`,
    cusDataOn &&
      `今日到访客户${today('crmVisit')}，其中新客${today('crmNewVisit')}，老客${today('crmOldVisit')}；` +
        `客户来源于案场${today('crmCourtVisit')}，来源于渠道${today('crmChannelVisit')}`,
  ].filter((line): line is string => !!line)
}

export function buildSections(report: ProjectDailyReport, areaUnit = '㎡'): ReportSection[] {
  const deals = dealSections
    .filter(({ key }) => report.sendContent?.[`${key}DataOn`])
    .map(section => {
      const [today, ...longer] = dealSentences(report, section, areaUnit)
      // A section without an area field, such as 认筹, passes no unit, so its source lines have no
      // area either.
      const sources = formatSourceLines(report[section.sources ?? ''], section.unit, section.area && areaUnit)
      // The sources break down today's deals, so they stand right after today's sentence and
      // before those of the longer periods.
      return { key: section.key, title: `${section.word}数据`, lines: [today, ...sources, ...longer] }
    })
  const lines = customerLines(report)
  return lines.length ? [{ key: 'customer', title: '案场客户数据', lines }, ...deals] : deals
}

export const buildDailyReportText = (report: ProjectDailyReport) =>
  [
    titleOf(report),
    timeRangeOf(report),
    ...buildSections(report, '平方米').flatMap(({ title, lines }) => ['', title, ...lines]),
  ].join('\n')
