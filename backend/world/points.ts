/** What matters to a customer and what speaks against buying, as the AI has heard it in the recordings. */
import type { SensitivePoint } from '../../src/api/customerPortraitApi'
import { type Customer, customers } from './customers'
import { follows } from './follows'
import { recordings } from './recordings'
import type { TalkName } from './talks'
import { visits } from './visits'

export type PointKind = 'focus' | 'point'
/**
 * The pattern is tested against what the customer says, while the text is the wording shown for
 * the point.
 */
type Row = [kind: PointKind, text: string, classification: string, said: RegExp]

/**
 * A row yields a point only if its pattern matches a customer's line. Its place in the list
 * becomes part of the point's id, so moving rows changes ids.
 */
const heard: Partial<Record<TalkName, Row[]>> = {
  'first-visit': [
    ['focus', '通勤四十分钟以内', '交通', /四十分钟以内/],
    ['focus', '以后有孩子，两房怕不够住', '户型', /不够住/],
    ['focus', '想要精装，省事', '交付标准', /带装修/],
    ['point', '怕买贵了，还想再比较', '价格', /买贵了/],
    ['point', '担心延期交付', '交付时间', /延期/],
    ['point', '五楼以下不考虑', '楼层', /五楼以下/],
  ],
  'second-visit': [
    ['focus', '主卧要朝南，老人怕冷', '采光', /朝南/],
    ['focus', '孩子明年上小学，学区要确定', '学区', /实验小学/],
    ['focus', '卫生间不能有台阶', '老人居住', /台阶/],
    ['focus', '先生坐地铁去未来科技城上班', '交通', /未来科技城/],
    ['point', '现住的房子还没有卖掉', '首付', /没有卖掉/],
    ['point', '湖畔云庐的三房更便宜', '竞品', /湖畔云庐/],
    ['point', '北面靠马路，担心噪音', '噪音', /马路/],
  ],
  'price-talk': [
    ['focus', '三百四十五万可以当天定', '价格', /三百四十五万/],
    ['point', '网上看到的成交价更低', '价格', /三百四十万/],
    ['point', '担心以后降价', '价格', /降价/],
  ],
  consultation: [
    ['focus', '不能请假，恢复期要短', '恢复期', /休息几天/],
    ['focus', '要由医生来做', '医生资质', /医生做/],
    ['point', '朋友做完以后反而变黑', '安全性', /变黑/],
    ['point', '禾颜门诊更便宜', '竞品', /禾颜/],
  ],
}

export interface Point extends SensitivePoint {
  kind: PointKind
  visitCount: number
}

/**
 * By customer, filled when points are first asked for. An id can be traced to its customer only
 * after that.
 */
const known = new Map<string, Point[]>()
const making = new Map<string, Promise<void>>()

/**
 * Keeps no state: the same recordings give the same points with the same ids, which lets `make`
 * draw again and swap in one kind.
 */
function draw(customer: Customer): Point[] {
  const points = visits.ofCustomer(customer.vorId).flatMap(visit =>
    recordings.ofVisit(visit.id).flatMap(recording => {
      const lines = recordings.lines(recording).filter(({ role }) => role === 'customer')
      // Recordings without a talk, or with a talk that has no rows above, give no points.
      const rows = (recording.talk && heard[recording.talk]) || []
      return rows.flatMap(([kind, valueStr, classification, said], index): Point[] => {
        // The first matching sentence is the evidence. A recording not yet transcribed has no
        // lines, so all its rows drop out here.
        const line = lines.find(({ text }) => said.test(text))
        if (!line) return []
        const fileId = { id: recording.fileId, url: `/file/storage/${recording.fileId}` }
        return [
          {
            id: `${recording.id}${index}`,
            type: 'aivoice',
            kind,
            valueStr,
            classification,
            textFragment: line.text,
            beginTime: String(line.beginTime),
            endTime: String(line.endTime),
            audios: [{ id: recording.id, fileId }],
            visitCount: visit.ordinal,
          },
        ]
      })
    }),
  )
  // A follow-up adds its point only where the recordings gave at least one.
  const follow = points.length ? follows.ofCustomer(customer).at(-1) : undefined
  if (follow)
    points.push({
      id: `f${follow.id}`,
      type: 'follow',
      kind: 'point',
      valueStr: '首付分期还没有结果，不敢交定金',
      classification: '首付',
      audios: [],
      visitCount: 0,
    })
  // Puts the follow-up's point first, then those of the last visit in the list.
  return points.reverse()
}

function ofCustomer(customer: Customer): Point[] {
  if (!known.has(customer.vorId)) known.set(customer.vorId, draw(customer))
  return known.get(customer.vorId)!
}

export const points = {
  of: (customer: Customer, kind: PointKind) => ofCustomer(customer).filter(point => point.kind === kind),
  customerIdOf: (id: string) => [...known].find(([, list]) => list.some(point => point.id === id))?.[0],
  // Lasts until the points are drawn again: `make` brings a removed point of its kind back but
  // leaves the other kind as it is.
  remove(id: string) {
    for (const [vorId, list] of known)
      known.set(
        vorId,
        list.filter(point => point.id !== id),
      )
  },
  isMaking: (customer: Customer, kind: PointKind) => making.has(`${customer.vorId} ${kind}`),
  /** Takes some seconds. */
  make(customer: Customer, kind: PointKind) {
    // The kind is in the key, so both kinds can be made at once, while a second request for the
    // same one does nothing.
    const key = `${customer.vorId} ${kind}`
    if (making.has(key)) return
    const others = ofCustomer(customer).filter(point => point.kind !== kind)
    const fresh = draw(customer).filter(point => point.kind === kind)
    // The old points stay readable for these six seconds. The new list is stored before the key
    // goes, so whoever sees `isMaking` turn false reads the new points.
    const done = new Promise<void>(resolve => setTimeout(resolve, 6000)).then(() => {
      known.set(customer.vorId, [...fresh, ...others])
      making.delete(key)
    })
    making.set(key, done)
  },
}

// The points are derived again from the recordings of both customers.
customers.onMerge((from, into) => {
  for (const { vorId } of [from, into]) known.delete(vorId)
})
