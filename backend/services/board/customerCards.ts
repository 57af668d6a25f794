/** The cards on visits, follow-ups and customers. */
import type { FollowFigures, QuantumAnswers as Answers, VisitFigures } from '@/qvapp-quantum/api/answers'
import { change, percent, ranked } from '#backend/records/board/figures'
import { resistancePoints } from '#backend/records/board/resistance'
import { followRows, levelOf, specialRows, visitRows } from '#backend/records/board/rows'
import {
  configOf,
  customersIn,
  followsIn,
  previousOf,
  scopeOf,
  type Scope,
} from '#backend/records/board/scope'
import { hasWechat } from '#backend/records/filters'
import { defineService, type Call } from '#backend/server/service'
import { toMinute } from '#backend/world/time'

/**
 * Looked up with the status minus one, so the order has to follow dealStatus 1, 2, 3.
 */
const stages = ['认筹', '认购', '签约']
/**
 * Only a filter on the field codes: the order of the portraits is that of the estate's profile
 * fields.
 */
const portraitFields = ['purpose', 'house_type', 'budget', 'know_way']

/** Each counter's figure, and its change against the previous period under the name ending in "MoM". */
const withChanges = (scope: Scope, count: (scope: Scope) => Record<string, number>) => {
  // The counter runs once per period, so it must build its figures from the scope it is handed and
  // not from the request's own. A previous figure that is missing or zero gives null. For example,
  // totalVisit 12 after 10 yields totalVisit 12 and totalVisitMoM from change(12, 10); after 0 it
  // yields null.
  const previous = previousOf(scope)
  const before = previous ? count(previous) : {}
  return Object.fromEntries(
    Object.entries(count(scope)).flatMap(([name, now]) => [
      [name, now],
      [`${name}MoM`, before[name] ? change(now, before[name]) : null],
    ]),
  )
}

/**
 * The latest time is found by comparing strings, which works only while the times are written so
 * that text order is time order. Without times both fields are left out, and the length check also
 * keeps reduce from throwing on an empty list.
 */
const lastSync = (times: string[]) =>
  times.length ? { lastSyncType: 0, lastSyncTime: toMinute(times.reduce((a, b) => (a > b ? a : b))) } : {}

/** How many of the scope's customers have each of the values. */
function distribution<T>(
  call: Call,
  values: T[],
  valueOf: (row: ReturnType<typeof customersIn>[number]) => unknown,
) {
  const rows = customersIn(scopeOf(call))
  const counts = values.map(value => rows.filter(row => valueOf(row) === value).length)
  // The total covers only the customers with one of the given values, whereas the rate is taken
  // from everyone in the scope. With 10 customers, of whom 2, 1 and 1 have the three values, the
  // total is 4 and the first rate is percent(2, 10). The same total is repeated in each entry.
  const total = counts.reduce((a, b) => a + b, 0)
  return values.map((value, index) => ({
    id: value,
    count: counts[index],
    rate: percent(counts[index], rows.length),
    total,
  }))
}

export default defineService({
  'POST /quantum/data/visit/stat': (call): Answers['dataVisit'] => {
    const [scope, config] = [scopeOf(call), configOf(call)]
    // The callback must read its rows from `period`, since it is also run for the previous one.
    // When people are counted instead of visits, specialVisit is a plain 0 and the special rows
    // are not read.
    const visitNumberDTO = withChanges(scope, period => {
      const rows = visitRows(period, config)
      const count = (kind: string) => rows.filter(row => row.kind === kind).length
      return {
        totalVisit: rows.length,
        firstVisit: count('first'),
        secondVisit: count('second'),
        manyVisit: count('third_more'),
        specialVisit: config.dimension === 'customer_num' ? 0 : specialRows(period).length,
      } satisfies VisitFigures
    })
    // Customers who have no last visit time are dropped first. If nobody has one, the answer
    // carries the figures alone.
    return { visitNumberDTO, ...lastSync(scope.segment.map(one => one.lastVisitTime).filter(Boolean)) }
  },

  'POST /quantum/data/follow/stat': (call): Answers['dataFollow'] => {
    const scope = scopeOf(call)
    const { followType } = call.body
    const followNumberDTO = withChanges(scope, period => {
      const rowsOf = followRows(period, configOf(call))
      // The method counts ignore the followType of the request, so the card shows them side by
      // side whichever type is chosen. Only the WeChat figures below follow that choice.
      const count = (method?: string) => rowsOf({ followType: method }).length
      // The set keeps one entry per customer, so somebody with three follow-ups weighs as much as
      // somebody with one. The added and not added figures therefore add up to customers.size.
      const customers = new Set(rowsOf({ followType }).map(row => row.customer))
      const added = [...customers].filter(hasWechat).length
      return {
        totalFollow: count(),
        phoneFollow: count('phone'),
        chatFollow: count('chat'),
        smsFollow: count('sms'),
        wxPhoneFollow: count('wxPhone'),
        addedWechatCustomer: added,
        addedWechatCustomerRate: percent(added, customers.size),
        notAddedWechatCustomer: customers.size - added,
        notAddedWechatCustomerRate: percent(customers.size - added, customers.size),
      } satisfies FollowFigures
    })
    return { followNumberDTO, ...lastSync(followsIn(scope).map(({ follow }) => follow.time)) }
  },

  'POST /quantum/data/deal/card': (call): Answers['dealCard'] => {
    // Going through the fixed list keeps the stages in order and ignores statuses outside 1 to 3.
    // Configured values may be strings, hence the conversion. Without a configured list all three
    // remain.
    const chosen = [1, 2, 3].filter(stage => configOf(call).dealStatus?.map(Number).includes(stage) ?? true)
    const deals = distribution(call, chosen, row => row.customer.dealStatus)
    // The id is still the status, so the name sits one position lower: id 3 takes the last of the
    // stages.
    return { deals: deals.map(deal => ({ ...deal, dealText: stages[deal.id - 1] })) }
  },

  'POST /quantum/data/intent/card': (call): Answers['intentCard'] => {
    const config = configOf(call)
    const chosen = [...'ABCDE'].filter(level => config.intentLevels?.includes(level) ?? true)
    // The configuration goes to levelOf as well, so the same customer may fall under another level
    // when it changes.
    const levels = distribution(call, chosen, row => levelOf(row, config))
    return { intentLevels: levels.map(level => ({ ...level, intentLevel: level.id })) }
  },

  'POST /quantum/data/resistance-point/stat': (call): Answers['dataResistancePoint'] => ({
    resistancePoints: resistancePoints(scopeOf(call)),
  }),

  'POST /quantum/portrait/insight/card': (call): Answers['portraitInsightCard'] => {
    const rows = customersIn(scopeOf(call))
    // The fields come from the estate of the session, so a portrait field the estate doesn't have
    // is missing from the answer instead of showing zero. A customer counts for a field as soon as
    // the profile holds a truthy value for it.
    const fields = call.world.customers.profileFields(call.session.estateId)
    const portraits = fields
      .filter(({ code }) => portraitFields.includes(code))
      .map(({ code, name }) => ({
        fieldCode: code,
        fieldName: name,
        count: rows.filter(row => row.customer.profile[code]).length,
      }))
    return { portraits }
  },

  'POST /quantum/special/visit/stat': (call): Answers['visitStat'] =>
    ranked(
      specialRows(scopeOf(call), call.body.dimension ?? configOf(call).dimension),
      row => row.visitLabel,
    ).map(({ name, rows }) => ({ visitLabel: name, num: rows.length })),
})
