/** The month report and its text. Any part, record or list of the report may be missing. */
import { listOf } from '@/qv-base/http/dataOf'

type Figures = Record<string, string | number | null | undefined> | null
type Rows = Record<string, string | number>[] | null

export interface MonthReport {
  business?: { deal?: Figures; visit?: Figures }
  customerManager?: { pointList?: Rows; intent?: Figures }
  teamManager?: Partial<
    Record<'tallCoverRateList' | 'lowCoverRateList' | 'tallPerfectRateList' | 'lowPerfectRateList', Rows>
  >
  saleManager?: { saleRate?: Figures; demandRate?: Figures; sellPointList?: Rows }
  riskManager?: { riskStat?: Figures; riskRank?: Rows; specialVisitStat?: Figures }
}

/**
 * Only `gt` reads as 上升; any other value, a missing one included, reads as 下降.
 */
const trendWord = (trend: unknown) => (trend === 'gt' ? '上升' : '下降')
/**
 * A missing or empty list gives an empty string, so the sentence around it still stands.
 */
const names = (rows?: Rows) =>
  listOf(rows)
    .map(row => row.speechName)
    .join('、')

/** Puts the record's figures in place of their names in braces. */
const fill = (template: string, figures?: Figures, missing = '0') =>
  template.replace(/\{(\w+)\}/g, (_, name) => String(figures?.[name] ?? missing))
/**
 * Drops the whole line when its record is missing, but prints `--` for a single missing figure:
 * `{userName}：{rate}%` with a null rate ends in `：--%`. A figure of 0 is printed as 0. `fill` used
 * directly gives a sentence even without a record, with 0 for each figure.
 */
const line = (template: string, figures?: Figures) => (figures ? fill(template, figures, '--') : '')
/**
 * Makes one paragraph of the heading and a line per row; without rows the heading goes too.
 */
const ranking = (heading: string, template: string, rows?: Rows) =>
  rows?.length ? [heading, ...rows.map(row => line(template, row))].join('\n') : ''

/** The five blocks in order, each its title followed by its paragraphs; a missing block is empty. */
export function reportBlocks(report: MonthReport, month: number): string[][] {
  const { business, customerManager, teamManager: team, saleManager: sale, riskManager: risk } = report
  const deal = business?.deal
  // Parts written `${…}` are put in when the template is built, while plain `{name}` parts stay in
  // the text for `fill`. A dropped or added `$` therefore changes which of the two supplies the
  // value.
  const M = `${month}月`
  const staff = (heading: string, rows?: Rows) => ranking(`${M}${heading}：`, '{userName}：{rate}%', rows)
  // Without figures, month 5 and 销讲执行率 give `5月销讲执行率：0%，相对上月上升0%，方差值0`: a missing trend counts as
  // `gt` here, unlike in the lines above the staff rankings.
  const speech = (name: string, figures?: Figures) =>
    fill(
      `${M}${name}：{rate}%，相对上月${trendWord(figures?.trend || 'gt')}{yoyRate}%，方差值{variance}`,
      figures,
    )
  // A missing part leaves its undefined value in the array, which the last step turns into an
  // empty block. The result thus has five entries whatever is missing, and a block can be found by
  // its position. Paragraphs inside a block may be empty strings for the same reason.
  return [
    business && [
      '业务',
      line(`${M}本月到访转认购率：{dealRate}%，相对上月${trendWord(deal?.trend)}{rate}%`, deal),
      line(
        `${M}累计到访{visitTotal}组，日均到访{dayVisit}组，相比上月 ${trendWord(deal?.dayTrend)}{dayRate}%；` +
          `复访率{againVisitRate}%，相比上月${trendWord(deal?.againTrend)}{againRate}%`,
        business.visit,
      ),
    ],
    customerManager && [
      '客户管理',
      ranking(`${M}客户抗性点 TOP3：`, '{pointName}：{rate}', customerManager.pointList),
      line(
        `${M}客户意向差异：\nAI提取到{aiIntent}位客户的意向等级，其中{checkIntentEq}个销售顾问复核意向等级一致，` +
          '{differenceIntentEq}个销售顾问复核意向等级有差异，差异率{rate}%',
        customerManager.intent,
      ),
    ],
    team && [
      '团队管理',
      staff('录音覆盖率前三', team.tallCoverRateList),
      staff('录音覆盖率后三', team.lowCoverRateList),
      staff('盘客完善率前三', team.tallPerfectRateList),
      staff('盘客完善率后三', team.lowPerfectRateList),
    ],
    sale && [
      '销讲管理',
      speech('销讲执行率', sale.saleRate),
      `${speech('挖需率', sale.demandRate)} （方差值超过1为异常，越大代表该项目顾问表现差异越大）`,
      `${M}卖点执行率后三：${names(sale.sellPointList)}`,
    ],
    risk && [
      '风控管理',
      fill(
        `${M}触发风控：共{allRisk}条，其中有效风控{effectiveRisk}条，待复核风控{invalidRisk}条`,
        risk.riskStat,
      ),
      `${M}触发最多的风控点：${names(risk.riskRank)}`,
      fill(
        `${M}特殊来访:共{num}组，其中有效客户{effectiveVisit}组，无效客户{invalidVisit}组`,
        risk.specialVisitStat,
      ),
    ],
  ].map(block => block ?? [])
}

/**
 * Paragraphs are separated by one line break and blocks by two, below a title that ends like
 * `2025年5月月报`.
 */
export const getText = (report: MonthReport, projectName: string, year: number, month: number) =>
  [
    `${projectName} ${year}年${month}月月报`,
    ...reportBlocks(report, month).map(block => block.join('\n')),
  ].join('\n\n')
