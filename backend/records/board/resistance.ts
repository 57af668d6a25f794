/** Resistance points, the passages in which customers raised them, and the analysis of each. */
import { world } from '#backend/world'
import { recordingsById } from '#backend/world/recordingStore'
import type { ResistanceText } from '../../../src/api/resistance'
import { percent } from './figures'
import { profileRanking } from './rows'
import { customersIn, type Scope } from './scope'

/**
 * The keys must equal the names in the customers' "resistance" profile field, because the
 * ranking's names are looked up here. A name without an entry is still ranked, but has an empty
 * category, no passages and the general advice.
 */
const points: Record<string, [category: string, cue: RegExp, advice: string]> = {
  总价偏高: ['价格因素', /买贵了|太多了|总价最好|多少钱/, '用得房率和装修标准折算实际单价，再与竞品逐项对比'],
  首付压力: ['价格因素', /首付|月供/, '当场测算公积金组合贷款，并说明首付分期的条件'],
  离单位远: ['区位因素', /上班|地铁/, '按客户的单位实测通勤时间，带看时走一遍地铁口'],
  楼层偏低: ['产品因素', /太低|楼层/, '在采光最好的时段带看，并准备一套中高楼层的备选房源'],
  临街噪音: ['产品因素', /吵|马路/, '在样板间演示关窗前后的差别，优先推荐后排楼栋'],
  交付较晚: ['交付因素', /延期|等不了/, '邀请客户参加工地开放日，出示最新的工程进度'],
  等老房卖出: ['', /卖掉/, '介绍置换方案和付款宽限期，每周同步一次卖房进展'],
  担心副作用: ['安全因素', /害怕|更红/, '请医生当面说明风险和术后护理'],
  价格偏高: ['价格因素', /费用|五千多/, '说明设备差异，并提供按次付费的方案'],
  恢复期太长: ['效果因素', /休息几天/, '把治疗安排在周末前，给出逐日的恢复说明'],
}

export function resistancePoints(scope: Scope) {
  // The same customers are ranked and serve as the base of the rate: 3 of 12 give 25. A customer
  // with several points counts under each of them, so the rates can add up to more than 100.
  const customers = customersIn(scope)
  return profileRanking(scope, 'resistance', customers).map(({ name, rows }) => ({
    id: name,
    className: name,
    category: points[name]?.[0] ?? '',
    cusNumber: rows.length,
    rate: percent(rows.length, customers.length),
  }))
}

/** One passage per recording of the customers who raised the point. */
export function resistanceTexts(scope: Scope, className: string): ResistanceText[] {
  // An unknown point leaves the cue undefined; then no line matches and the result is empty.
  const cue = points[className]?.[1]
  const rows = profileRanking(scope, 'resistance').find(({ name }) => name === className)?.rows ?? []
  return rows.flatMap(({ customer }) =>
    world.visits.ofCustomer(customer.vorId).flatMap(visit => {
      // Only a visit's first recording is searched, and only if its status is 4. The visits are
      // not limited to the period, which merely selects the customers.
      const recording = recordingsById.get(visit.recordingIds[0])
      if (recording?.status !== 4) return []
      // Takes the first customer line that matches the cue, so words of the staff never appear as
      // the customer's resistance.
      const line = world.recordings
        .lines(recording)
        .find(one => one.role === 'customer' && cue?.test(one.text))
      // Keeps the first three digits and whatever follows the seventh: 13800001234 becomes
      // 138****1234.
      const cusPhone = customer.phone.replace(/^(\d{3})\d{4}/, '$1****')
      return line ? { audioId: recording.id, cusName: customer.name, cusPhone, text: line.text } : []
    }),
  )
}

export function resistanceAnalysis(scope: Scope, className: string) {
  const ranking = resistancePoints(scope)
  // The place counts from 0, hence the + 1 in the text. A point that nobody in the scope raised is
  // not in the ranking, and the analysis is then an empty string.
  const place = ranking.findIndex(point => point.className === className)
  if (place < 0) return ''
  const { cusNumber, rate } = ranking[place]
  const advice = points[className]?.[2] ?? '在回访中问清具体顾虑，再给出对应的方案'
  return `本期有 ${cusNumber} 位客户提到“${className}”，占来访客户的 ${rate}%，在 ${ranking.length} 个抗性点中排第 ${place + 1} 位。\n建议：${advice}。`
}
