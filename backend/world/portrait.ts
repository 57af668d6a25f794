/** Where the values of a profile come from: sentences of recordings, follow-ups, reviews and people. */
import type { Customer } from './customers'
import { follows } from './follows'
import { profileFields } from './profile'
import { chance } from './random'
import { recordings, type Recording } from './recordings'
import type { TalkLine } from './talks'
import { later, minute, stamp } from './time'
import { virtualVisits } from './virtualVisits'
import { visits } from './visits'

export type Source = 'aivoice' | 'follow' | 'panke' | 'customer-edit' | 'visit'
export interface Known {
  id: string
  value: string
  trace: Source
  createTime: string
}

/** Values are noted in other words than they are spoken. */
const spoken: Record<string, RegExp> = {
  首次置业: /结婚|租房/,
  改善置换: /不够住|老房子|没有卖掉/,
  子女上学: /学校|上学/,
  父母养老: /妈妈|老人/,
  '89㎡': /八十九方/,
  '105㎡': /一百零五方/,
  '118㎡': /一百一十八方/,
  '260-320万': /二百六十/,
  '320-360万': /三百四|三百五|三百六/,
  组合贷款: /公积金|首付/,
  一次性: /一次性/,
  地铁口: /地铁/,
  采光: /朝南|采光/,
  交付时间: /交房/,
  总价偏高: /太多|贵/,
  等老房卖出: /没有卖掉/,
  首付压力: /首付/,
  三口之家: /孩子/,
  三代同堂: /妈妈/,
  朋友介绍: /朋友/,
  小红书: /网上/,
  安全性: /害怕|变黑/,
  恢复期: /休息几天/,
  医生资质: /医生/,
  担心副作用: /红怎么办|害怕/,
  '3000-8000元': /费用|五千/,
  光子嫩肤: /斑/,
}

export interface Spoken {
  recording: Recording
  line: TalkLine
}

/** The newest recording in which the customer says it. */
export function whereSaid(customer: Customer, value: string): Spoken | undefined {
  const words = spoken[value]
  for (const visit of visits.ofCustomer(customer.vorId).toReversed())
    for (const recording of recordings.ofVisit(visit.id)) {
      const says = ({ role, text }: TalkLine) =>
        role === 'customer' && (words ? words.test(text) : text.includes(value))
      const line = recordings.lines(recording).find(says)
      if (line) return { recording, line }
    }
  return undefined
}

/** The AI fills in what nobody has entered yet. */
virtualVisits.onAnalysed(customer => {
  for (const { code, values, many } of profileFields(customer.estateId)) {
    const said = values.filter(value => whereSaid(customer, value))
    if (said.length) customer.profile[code] ||= many ? said.join('、') : said[0]
  }
})

const partsOf = (value: string) => value.split('、').filter(Boolean)
const heard = (customer: Customer, value: string) =>
  partsOf(value)
    .map(part => whereSaid(customer, part))
    .find(Boolean)

/** What people have entered since the start. */
const entered = new Map<string, Known[]>()
const keyOf = (customer: Customer, code: string) => `${customer.vorId} ${code}`
let newest = 0

/** What was thought of a customer before. */
const earlier: Record<string, Record<string, string>> = {
  '10100001': { house_type: '两房', area: '89㎡', purpose: '子女上学' },
}

/** Caps a time at now: no value is known before it was said. */
const past = (time: string) => [time, stamp()].sort()[0]

function fromStory(customer: Customer, code: string, value: string): Known {
  const said = heard(customer, value)
  const id = `${customer.vorId}-${code}`
  if (said)
    return { id, value, trace: 'aivoice', createTime: past(later(said.recording.endTime, 3 * minute)) }
  const luck = chance(Number(customer.vorId) + code.length * 31)
  const follow = follows.ofCustomer(customer).at(-1)
  const trace = luck.pick<Source>(follow ? ['panke', 'customer-edit', 'follow'] : ['panke', 'customer-edit'])
  // Written down after a visit, not while one is running.
  const visit = visits.ofCustomer(customer.vorId).findLast(({ endTime }) => endTime)
  if (!visit) return { id, value, trace: 'visit', createTime: customer.createTime }
  return { id, value, trace, createTime: trace === 'follow' ? follow!.time : visit.endTime }
}

/** Newest first. */
export function knownValues(customer: Customer, code: string, value: string): Known[] {
  const list = entered.get(keyOf(customer, code)) ?? (value ? [fromStory(customer, code, value)] : [])
  const before = earlier[customer.vorId]?.[code]
  if (!before) return list
  const createTime = later(customer.createTime, 55 * minute)
  return [...list, { id: `${customer.vorId}-${code}-0`, value: before, trace: 'aivoice', createTime }]
}

export const sourceOf = (customer: Customer, code: string, value: string): Source | undefined =>
  value ? knownValues(customer, code, value)[0]?.trace : undefined

/** Somebody has changed a value; `before` stays in the record. */
export function noteChange(customer: Customer, code: string, value: string, before: string) {
  const key = keyOf(customer, code)
  const list = entered.get(key) ?? (before ? [fromStory(customer, code, before)] : [])
  entered.set(key, [{ id: `e${++newest}`, value, trace: 'customer-edit', createTime: stamp() }, ...list])
}
