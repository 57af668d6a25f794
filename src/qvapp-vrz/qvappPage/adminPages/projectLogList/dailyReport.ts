/** The wording of daily reports that the list's summary and the details share. */
import { decimalOf, withCommas } from '@/utils/money'
import type { ProjectDailyReport } from '@/qvapp-vrz/util/statisticsRecords'
import { numberOf } from '@/utils/looseFields'

/** Hundredths of a yuan as 万, with every digit. */
export const millionNum = (amount: unknown) =>
  `${withCommas(decimalOf(amount)?.times('0.000001').toFixed())}万`

/** The first of the fields that has a value, else 0. */
export const getDetailValue = (report: ProjectDailyReport, ...fields: string[]) =>
  fields.map(field => report[field]).find(value => value != null && value !== '') ?? 0

/**
 * Missing parts are left blank, so the brackets and the fixed ending remain even for an empty
 * report.
 */
export const titleOf = (report: ProjectDailyReport) =>
  `${report.showTimeStr ?? ''} 【${report.showTitle ?? ''}】案场日报`
export const timeRangeOf = (report: ProjectDailyReport) =>
  `${report.startTime ?? ''} - ${report.endTime ?? ''}`

/**
 * `money`, `count` and `area` are stems that `dealSentences` completes with a period, as in
 * `crmSubMoney` plus `Week`. `sources` is a whole field name already. `count` and `unit` belong
 * together: a count without a unit would print 'undefined'.
 */
export interface DealSection {
  key: 'pre' | 'sub' | 'sign' | 'return'
  word: string
  money: string
  count?: string
  unit?: string
  area?: string
  sources?: string
}

/**
 * Builds the field names for deals counted in houses: 'crmSub' gives `crmSubHouse`, `crmSubMoney`,
 * `crmSubBuildArea` and `crmSubSourceToday`.
 */
const houseFields = (stem: string) => ({
  count: `${stem}House`,
  unit: '套',
  money: `${stem}Money`,
  area: `${stem}BuildArea`,
  sources: `${stem}SourceToday`,
})

/**
 * The order counts twice: the details list the sections in it, and the summary takes the first one
 * that is on. Each `key` plus 'DataOn' must be the name of a switch in `sendContent`.
 */
export const dealSections: DealSection[] = [
  {
    key: 'pre',
    word: '认筹',
    count: 'crmPreGroup',
    unit: '组',
    money: 'crmPreMoney',
    sources: 'crmPreSourceToday',
  },
  { key: 'sub', word: '认购', ...houseFields('crmSub') },
  { key: 'sign', word: '签约', ...houseFields('crmSign') },
  { key: 'return', word: '回款', money: 'returnMoney' },
]

/**
 * The keys are the endings of the report's field names. Today has to stay first, because
 * `buildSections` splits the first sentence off to put the sources behind it.
 */
const periods = Object.entries({ Today: '今日', Week: '本周', Month: '本月', Year: '本年', All: '累计' })

/** One sentence for each period, today's first. */
export const dealSentences = (
  report: ProjectDailyReport,
  { word, count, unit, money, area }: DealSection,
  areaUnit: string,
) =>
  periods.map(([ending, period]) => {
    const value = (stem: string) => getDetailValue(report, stem + ending)
    // Without a count the amount follows the word directly. With one, 2 houses and no money give
    // '今日认购2套，金额0万元'.
    const counted = count ? `${value(count)}${unit}，金额` : ''
    // `millionNum` already ends in 万, so 元 alone is added here.
    return `${period}${word}${counted}${millionNum(value(money))}元${area ? `，面积${value(area)}${areaUnit}` : ''}`
  })

const sourceLabels = {
  thisDiskCusGroup: '本案场录入',
  outerDiskCusGroup: '外案场录入',
  nationalCusGroup: '全民',
  intermediariesCusGroup: '中介机构',
  internalCusGroup: '自渠',
  crmNaturalVisitCusGroup: '自然到访',
  customerReferralsCusGroup: '客户推荐',
  promotionCusGroup: '推广投放',
  autonomousAccessCusGroup: '自主访问',
  autonomousCallsCusGroup: '自主来电',
  tripartiteDockingCusGroup: '三方对接',
}

/**
 * Lists the sources by size and leaves out those with zero. The sort is stable, so equal counts
 * keep the order of `sourceLabels`: 3, 5 and 3 come out as 全民5组，本案场录入3组，自然到访3组. Without any source
 * the result is empty and the sentence before it simply ends.
 */
function getSourceInfo(report: ProjectDailyReport) {
  const sources = Object.entries(sourceLabels)
    .map(([field, label]) => ({ label, value: numberOf(report[field]) }))
    .filter(source => source.value)
    .sort((a, b) => b.value - a.value)
  return sources.length
    ? `，客户来源为：${sources.map(({ label, value }) => `${label}${value}组`).join('，')}`
    : ''
}

/** The first section that is switched on. */
export function summaryOf(report: ProjectDailyReport): string {
  // `sendContent` may be null, which then counts as everything switched off and gives an empty
  // summary.
  const on = report.sendContent ?? {}
  const groups = (field: string) => `${getDetailValue(report, `${field}CusGroupToday`)}组`
  if (on.cusDataOn)
    return (
      `案场客户数据：今日案场新获取客户${groups('crmNew')}；今日案场到访客户${groups('crmVisit')}，` +
      `其中新客${groups('crmNewVisit')}，老客${groups('crmOldVisit')}${getSourceInfo(report)}；`
    )
  if (on.repDataOn) return `渠道报备数据：今日项目报备客户${groups('estateRep')}；`
  // Reached when the customer and reporting switches are both off. The summary of a deal section
  // covers all the periods, not just today.
  const section = dealSections.find(({ key }) => on[`${key}DataOn`])
  return section ? `${section.word}数据：${dealSentences(report, section, '平方米').join('；')}；` : ''
}

export interface ProjectLogDateRange {
  startTime: string
  endTime: string
  dateRange: string[]
}

/**
 * A single day is named once, as '05-01', and a longer range as '05-01 至 05-10'. A date that is
 * not in the form YYYY-MM-DD leaves its place blank.
 */
export function rangeText(range?: ProjectLogDateRange) {
  if (!range) return '日期筛选'
  const day = (text: string) => /^\d{4}-(\d\d-\d\d)$/.exec(text)?.[1] ?? ''
  return day(range.startTime) + (range.endTime === range.startTime ? '' : ` 至 ${day(range.endTime)}`)
}
