/** A staff member's figures and capability scores, computed from visits, talks and deals. */
import { world } from '#backend/world'
import type { Person } from '#backend/world/people'
import type { TalkLine } from '#backend/world/talks'
import { day, msOf } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'
import { type Window, within } from './access'

export const round = (value: number) => Math.round(value * 10) / 10
/**
 * Null means "not known" and is left out rather than counted as 0: 10, null and 15 give 12.5. If
 * nothing is known, the mean is null as well.
 */
export function mean(values: (number | null)[]) {
  const known = values.filter(value => value !== null)
  return known.length ? round(known.reduce((sum, value) => sum + value, 0) / known.length) : null
}
/**
 * A percentage with one decimal, or null for an empty list, so that "no customers" differs from 0
 * %.
 */
const share = <T>(all: T[], test: (one: T) => unknown) =>
  all.length ? round((100 * all.filter(test).length) / all.length) : null

export const metricCatalogue = [
  { code: 'visits', label: '接待次数', unit: '次' },
  { code: 'customers', label: '接待客户', unit: '位' },
  { code: 'deals', label: '成交客户', unit: '位' },
  { code: 'hours', label: '录音时长', unit: 'h' },
  { code: 'revisitRate', label: '复访率', unit: '%' },
  { code: 'dealRate', label: '成交率', unit: '%' },
  { code: 'intentRate', label: '高意向占比', unit: '%' },
  { code: 'cycle', label: '成交周期', unit: '天', betterDirection: 'lower' },
]

/** The visits of the person's own customers, which are those that the data board counts too. */
export const visitsOf = (userId: string, estateId: string, window: Window) =>
  world.customers
    .ofEstate(estateId)
    .filter(customer => customer.valid && customer.consultantId === userId)
    .flatMap(customer => world.visits.ofCustomer(customer.vorId))
    .filter(visit => within(window, visit.startTime))

/**
 * Visits and hours come from the given visits, but the rates describe their customers as they
 * stand now: `revisitRate` reads the customer's own `visitCount`, so one visit in the window can
 * belong to a returning customer.
 */
export function figuresOf(visits: Visit[]): Record<string, number | null> {
  // Several visits by one customer count once, and ids without a customer record drop out.
  const customers = [...new Set(visits.map(visit => visit.vorId))].flatMap(
    id => world.customers.find(id) ?? [],
  )
  const buyers = customers.filter(customer => customer.dealStatus > 0)
  return {
    visits: visits.length,
    customers: customers.length,
    deals: buyers.length,
    hours: round(
      visits
        .flatMap(visit => world.recordings.ofVisit(visit.id))
        .reduce((sum, one) => sum + one.duration, 0) / 3_600_000,
    ),
    revisitRate: share(customers, customer => customer.visitCount > 1),
    dealRate: share(customers, customer => customer.dealStatus > 0),
    intentRate: share(customers, customer => ['A', 'B'].includes(customer.intentLevel)),
    cycle: mean(
      buyers
        .filter(one => one.subscribeTime)
        .map(one => Math.max(0, (msOf(one.subscribeTime) - msOf(one.createTime)) / day)),
    ),
  }
}

/** Each dimension is judged by the consultant's sentences that touch its subject. */
export const dimensions = [
  { code: 'needs', name: '需求挖掘', words: /您.*(吗|呢|？)/ },
  { code: 'location', name: '区位讲解', words: /地铁|通勤|学校|商业|公园/ },
  { code: 'product', name: '产品讲解', words: /户型|朝南|精装|采光|样板间/ },
  { code: 'price', name: '价格沟通', words: /首付|月供|总价|优惠|预算/ },
  { code: 'closing', name: '邀约与逼定', words: /周末|下次|认筹|再来|微信/ },
].map((dimension, index) => ({ ...dimension, dimensionId: String(5301 + index) }))
export type Dimension = (typeof dimensions)[number]
export const modelId = '430001'
/**
 * Five dimensions at 20 each bring the total of `scoresOf` to at most 100.
 */
export const dimensionMax = 20

/** The consultant's lines on each dimension's subject. Many sample recordings share a transcript. */
const found = new WeakMap<TalkLine[], Map<string, TalkLine[]>>()
/**
 * Results are cached by the identity of the transcript array and the dimension's code. The cache
 * therefore helps only when the same array comes back, and lines added to an array later would not
 * show up. Weak keys let unused transcripts be freed.
 */
function linesAbout(lines: TalkLine[], { code, words }: Dimension): TalkLine[] {
  if (!found.has(lines)) found.set(lines, new Map())
  const known = found.get(lines)!
  if (!known.has(code))
    known.set(
      code,
      lines.filter(line => line.role === 'sale' && words.test(line.text)),
    )
  return known.get(code)!
}

/**
 * Each line is copied before it gets its `audioId`, because the cached lines can be shared by
 * several recordings.
 */
export const passagesOf = (visit: Visit, dimension: Dimension) =>
  world.recordings.ofVisit(visit.id).flatMap(recording =>
    linesAbout(world.recordings.lines(recording), dimension).map(line => ({
      ...line,
      audioId: recording.id,
    })),
  )
const passageCount = (visit: Visit, dimension: Dimension) =>
  world.recordings
    .ofVisit(visit.id)
    .reduce((sum, one) => sum + linesAbout(world.recordings.lines(one), dimension).length, 0)

/**
 * Keeps visits with at least one transcribed line. Untranscribed visits would otherwise score 0
 * and pull the means down.
 */
export const analysed = (visits: Visit[]) =>
  visits.filter(visit => world.recordings.ofVisit(visit.id).some(one => world.recordings.lines(one).length))
/**
 * One passage gives 35, two give 70, and from the third on it is 100, as 105 is capped.
 */
export const percentOf = (hits: number) => Math.min(100, hits * 35)

/**
 * Each visit is scored per dimension first, then averaged, so a long visit weighs no more than a
 * short one. Two passages give 70 %, or 14 of 20 marks.
 */
export function scoresOf(visits: Visit[]) {
  const samples = analysed(visits)
  const values = dimensions.map(dimension =>
    mean(samples.map(visit => (percentOf(passageCount(visit, dimension)) * dimensionMax) / 100)),
  )
  // Without samples the values and the total are null. With samples no mean can be null, which is
  // what the `value!` relies on.
  return {
    count: samples.length,
    values,
    total: samples.length ? round(values.reduce<number>((sum, value) => sum + value!, 0)) : null,
  }
}

/** The visits of each member of the person's team. */
export function teamVisits(person: Person, estateId: string, window: Window) {
  // A person without a team gets the visits of all the estate's consultants. The result holds one
  // list per member, empty ones included, so members can be compared.
  const team = world.people.teamIn(person, estateId)
  return world.people
    .consultants(estateId)
    .filter(one => !team || world.people.teamIn(one, estateId) === team)
    .map(one => visitsOf(one.id, estateId, window))
}
