/** The summary figures of each metric, under the names that the service gives them. */
import type { StatFigure } from '@/qvapp-vrz/qvappPage/managerpages/newStatistical/helpers/statAnswers'
import type { Call } from '../../../server/service'
import type { FactKind } from './facts'
import { areaOf, comparison, countOf, moneyOf, wanOf } from './figures'
import { within } from './periods'
import { type Drill, narrow, statRequest } from './request'

type Parts = Record<string, [title: string, drill: Drill]>

/**
 * Every figure starts from the all-time facts of one kind: its drill narrows them, the period cuts
 * out the rows to count, and the comparison gets the uncut set because it needs rows from before
 * the period too. The total runs with an empty drill and is not a sum of the parts, so parts may
 * overlap or leave rows out.
 */
export function summaryOf(
  call: Call,
  kind: FactKind,
  parts: Parts,
  total?: [key: string, ...texts: string[]],
) {
  const { allTimes, period } = statRequest(call, kind)
  const isTrade = ['pre', 'sub', 'sign'].includes(kind)
  // Payments are measured by `wanOf`; the other kinds count rows. The same function goes to
  // `comparison`, so a value and its change rest on the same measure.
  const measure = kind === 'payment' ? wanOf : countOf
  function figure(drill: Drill) {
    const narrowed = narrow(allTimes, drill)
    const rows = within(narrowed, period)
    return { rows, value: measure(rows), change: comparison(narrowed, period, measure) }
  }

  const answer: Record<string, StatFigure> = {}
  for (const [key, [titleName, drill]] of Object.entries(parts)) {
    const { rows, value, change } = figure(drill)
    // The service's field name depends on the kind and the drill: trades give `totalNumber` with
    // money and area, a part with `customStatus` gives `visitNumber`, and the rest give `total`.
    // So `newVisit` holds `visitNumber`, while `courtVisit` in the same answer holds `total`.
    const values = isTrade
      ? { totalNumber: value, totalMoney: moneyOf(rows), area: areaOf(rows) }
      : { [drill.customStatus ? 'visitNumber' : 'total']: value }
    answer[key] = { [kind === 'clue' ? 'groundTitleName' : 'titleName']: titleName, ...values, ...change }
  }
  if (total) {
    // The first text is the title; the rest become the lines of the remark, ahead of the
    // comparison line that every total gets.
    const [key, groundTitleName, ...lines] = total
    const { rows, value, change } = figure({})
    const remark = [...lines, '环比：与上一个等长周期相比的变化'].join('\n')
    // For other kinds this is `false`, which spreads to nothing, so `price` and `area` are absent
    // rather than zero.
    const amounts = isTrade && { price: moneyOf(rows), area: areaOf(rows) }
    answer[key] = { groundTitleName, total: value, remark, ...amounts, ...change }
  }
  return answer
}

/** The on-site and the channel part, such as `courtVisit` and `channelVisit`. */
export const sourceParts = (name: string, prefix = name.toUpperCase()): Parts => ({
  [`court${name}`]: ['案场客户', { type: `${prefix}_COURT` }],
  [`channel${name}`]: ['渠道客户', { type: `${prefix}_CHANNEL` }],
})

const sourceRemark = '渠道客户：由自渠、中介或老业主带来的客户，其余为案场客户'

export const summaries: Record<string, (call: Call) => unknown> = {
  clue: call =>
    summaryOf(call, 'clue', { addClue: ['新增线索', {}], liveClue: ['活跃线索', { type: 'CLUE_LIVE' }] }, [
      'total',
      '客户线索(人)',
      '客户线索：统计周期内获得的线上线索',
      '活跃线索：其中再次访问过项目内容的线索',
    ]),
  report: call =>
    summaryOf(
      call,
      'report',
      {
        peopleReport: ['全民报备', { type: 'REP_PEOPLE' }],
        selfReport: ['自渠报备', { type: 'REP_SELF' }],
        agencyReport: ['中介报备', { type: 'REP_AGENCY' }],
      },
      ['totalReport', '报备客户(人)', '报备客户：统计周期内经纪人和自渠人员报备的客户数量'],
    ),
  'add-custom': call =>
    summaryOf(call, 'newCustomer', sourceParts('AddCustom', 'CUSTOM'), [
      'totalAddCustom',
      '新增客户(组)',
      '新增客户：统计周期内录入的客户数量',
      sourceRemark,
    ]),
  // The same visits are split twice, by new or returning and by source, so adding up all four
  // parts would count visits double.
  visit: call =>
    summaryOf(
      call,
      'visit',
      {
        newVisit: ['新客', { customStatus: 'NEW' }],
        oldVisit: ['老客', { customStatus: 'OLD' }],
        ...sourceParts('Visit'),
      },
      [
        'totalVisit',
        '到访客户(组)',
        '到访客户：统计周期内接待的组数，首次到访为新客，再次到访为老客',
        sourceRemark,
      ],
    ),
  pre: call =>
    summaryOf(
      call,
      'pre',
      {
        normalPre: ['正常认筹', { status: 1 }],
        preToSub: ['认筹转认购', { status: 2 }],
        preToSign: ['认筹转签约', { status: 3 }],
      },
      ['totalPre', '认筹客户(笔)', '认筹客户：统计周期内的认筹笔数，按当前进度区分，金额为认筹金'],
    ),
  sub: call =>
    summaryOf(
      call,
      'sub',
      { normalSub: ['正常认购', { status: 1 }], subToSign: ['认购转签约', { status: 2 }] },
      ['totalSub', '认购客户(套)', '认购客户：统计周期内认购的套数，按当前进度区分，金额为成交总价'],
    ),
  // With no parts, the answer holds just the total, which still carries price and area because
  // `sign` is a trade.
  sign: call =>
    summaryOf(call, 'sign', {}, [
      'totalSign',
      '签约客户(套)',
      '签约客户：统计周期内签约的套数',
      sourceRemark,
    ]),
  // Unlike the other entries, this one unwraps the figure stored under the key `total`, so the key
  // text and the property read here must stay the same.
  return: call =>
    summaryOf(call, 'payment', {}, ['total', '已回款(万元)', '已回款：统计周期内到账的定金和房款']).total,
}
