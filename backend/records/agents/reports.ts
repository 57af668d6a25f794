/** AI project reports. Their text and charts are computed from the visits of the period. */
import type { ReportStatus } from '../../../src/qvapp-report/report/api'
import { dimensionMax, dimensions, figuresOf, scoresOf } from '#backend/records/staff/figures'
import { keep } from '#backend/server/kept'
import { world } from '#backend/world'
import { dayAt } from '#backend/world/time'
import { tally } from './customerAgent'
import { reportCategories } from './reportCategories'

/**
 * category holds a dictCode of reportCategories. The period bounds are compared with visit times
 * as plain strings, so they must share their format.
 */
export interface Report {
  id: string
  threadId: string
  estateId: string
  category: string
  startTime: string
  endTime: string
  generateTime: string
  status: ReportStatus
}

/**
 * Week 0 covers days -7 to -1 and week 1 days -14 to -8, so the periods adjoin without
 * overlapping. Ids fall from 560013 to 560001, which keeps the list newest first.
 */
const weeklyReports = () =>
  Array.from({ length: 13 }, (_, week): Report => ({
    id: String(560013 - week),
    threadId: `thread_${560013 - week}`,
    estateId: '1101',
    category: week < 8 ? 'CONTINUOUS' : 'OPENING',
    startTime: dayAt(-7 * week - 7, '00:00'),
    endTime: dayAt(-7 * week - 1, '23:59'),
    generateTime: dayAt(-7 * week - 1, '21:30'),
    status: week === 2 ? 'FAILED' : 'COMPLETED',
  }))

/** Newest first. */
export const reports = keep('ai reports', weeklyReports)

/**
 * An unknown category just leaves the stage out of the title, but the estate must exist.
 */
export function reportTitle({ estateId, category }: Report) {
  const stage = reportCategories.find(({ dictCode }) => dictCode === category)?.dictName ?? ''
  return `${world.estateOf(estateId)!.name}${stage}分析报告`
}

/**
 * Takes the leading entries as they come, so the counts must already be sorted, as those from
 * tally are.
 */
const top = (counts: Record<string, number>, most: number) =>
  Object.fromEntries(Object.entries(counts).slice(0, most))

/**
 * Depends on the estate and the period alone; both bounds are inclusive.
 */
export function reportContent({ estateId, startTime, endTime }: Report) {
  // Like the staff pages and the data board: visits of valid customers, counted for the customer's consultant.
  const rows = world.customers
    .ofEstate(estateId)
    .filter(({ valid }) => valid)
    .flatMap(customer => world.visits.ofCustomer(customer.vorId).map(visit => ({ customer, visit })))
    .filter(({ visit }) => visit.startTime >= startTime && visit.startTime <= endTime)
  const visits = rows.map(({ visit }) => visit)
  // An empty period ends here, with no chart markers in the text and no charts to go with them.
  if (!visits.length) return { markdown: '## 接待概况\n\n所选时间内没有来访记录。\n', chartData: {} }

  // Each customer object is repeated for every visit, and the Set reduces it to one. Focus and
  // intent grades below thus count people, while byStaff counts visits.
  const customers = [...new Set(rows.map(({ customer }) => customer))]
  const figures = figuresOf(visits)
  const { values, count } = scoresOf(visits)
  const byStaff = tally(rows.map(({ customer }) => world.people.find(customer.consultantId)?.name ?? ''))
  // One customer can name several concerns: '采光、学区' adds one to each.
  const focus = top(tally(customers.flatMap(({ profile }) => (profile.focus ?? '').split(/[,、|]/))), 5)
  // Rescales to a percentage, so a score of half dimensionMax becomes 50.
  const skills = dimensions.map(
    ({ name }, at) => [name, Math.round(((values[at] ?? 0) * 100) / dimensionMax)] as const,
  )
  // Sorts a copy, because sorting in place would also reorder the radar chart. On a tie the
  // earlier dimension is named.
  const weakest = [...skills].sort((one, other) => one[1] - other[1])[0][0]
  const concerns = Object.keys(focus).slice(0, 3).join('、') || '户型与价格'
  // tally puts the highest count first. The fallback covers visits whose consultants cannot be
  // found, as their empty names are dropped.
  const [busiest, busiestCount] = Object.entries(byStaff)[0] ?? ['-', 0]

  // The markers and the keys of chartData must change together: staff, skills, and customers_0 and
  // customers_1 for the two entries of customers.charts. The skills marker is left out when no
  // reception was scored.
  const markdown = [
    '## 一、接待概况',
    `本期共接待 **${figures.visits}** 次、客户 **${figures.customers}** 位，其中 ${figures.deals} 位已成交，复访率 ${figures.revisitRate}%。${busiest}接待最多，共 ${busiestCount} 次。`,
    '[CHART:staff]',
    '## 二、客户意向与关注点',
    `高意向客户占 **${figures.intentRate}%**，客户最关心的是${concerns}。`,
    '[CHART:customers_0]',
    '[CHART:customers_1]',
    '## 三、接待质量',
    count
      ? `${count} 次接待有可分析的录音，其中${weakest}得分最低。\n\n[CHART:skills]`
      : '本期没有可分析的录音。',
    '## 四、下一步建议',
    `1. 围绕${concerns}更新统一说辞。\n2. 晨会安排${weakest}的专项演练。\n3. 高意向客户在到访后三天内完成回访。\n`,
  ].join('\n\n')
  const levels = tally(customers.map(({ intentLevel }) => intentLevel && `${intentLevel}级`))
  const chartData = {
    staff: { chart_type: 'bar', title: '顾问接待次数', ylabel: '次', data: byStaff },
    customers: {
      charts: [
        { chart_type: 'pie', title: '意向等级分布', data: levels },
        { chart_type: 'horizontal_bar', title: '客户关注点', xlabel: '客户数', data: focus },
      ],
    },
    skills: { chart: { chart_type: 'radar', title: '接待能力评分', data: Object.fromEntries(skills) } },
  }
  return { markdown, chartData }
}
