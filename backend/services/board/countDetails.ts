/** Deals, intent levels, visits, follow-ups and reception times by team, period and consultant. */
import type { QuantumAnswers as Answers } from '@/qvapp-quantum/api/answers'
import { byStaff, byTeam, percent } from '#backend/records/board/figures'
import { columnPage } from '#backend/records/board/periods'
import {
  durationRows,
  followRows,
  inInterval,
  levelOf,
  specialRows,
  visitRows,
} from '#backend/records/board/rows'
import { configOf, customersIn, scopeOf, type Row, type Scope } from '#backend/records/board/scope'
import { defineService, type Call } from '#backend/server/service'

/** Which rows a request looks at, and which of them it counts. */
type Count<T> = (call: Call) => { rowsOf(scope: Scope): T[]; counts(row: T): boolean }

/** The three splits of one count. `name` gives the count and its share the service's field names. */
function splits<T extends Row>(count: Count<T>, name: (count: number, rate: number) => object) {
  // Runs once per request, so the choices made in the body or the configuration are worked out
  // once and then shared by rowsOf and counts. The share is taken from the rows that were looked
  // at, not from those counted: 3 of 12 rows call name with 3 and percent(3, 12).
  function read(call: Call) {
    const { rowsOf, counts } = count(call)
    const sizeOf = (rows: T[]) => rows.filter(counts).length
    return { rowsOf, sizeOf, figures: (rows: T[]) => name(sizeOf(rows), percent(sizeOf(rows), rows.length)) }
  }
  // None of these methods uses `this`, which is why the services below can hand them over directly
  // as route handlers.
  return {
    teams(call: Call) {
      const [scope, { rowsOf, figures }] = [scopeOf(call), read(call)]
      // The scope's rows are read once and then divided, so a team's share is measured against its
      // own rows. The figures are spread last and win over a team field of the same name.
      return byTeam(scope, rowsOf(scope)).map(({ team, rows }) => ({ ...team, ...figures(rows) }))
    },
    periods(call: Call) {
      const { rowsOf, figures } = read(call)
      // Here the rows can't be read beforehand: columnPage calls back with a scope for the column
      // it is filling, and rowsOf must use that scope and not the request's.
      return columnPage(call, scope => figures(rowsOf(scope)))
    },
    staff(call: Call) {
      const [scope, { rowsOf, sizeOf, figures }] = [scopeOf(call), read(call)]
      // Sorting comes before mapping because it needs the rows, which the mapped result no longer
      // has. The largest count comes first, and staff with equal counts stay in the order byStaff
      // gave them.
      return byStaff(scope, rowsOf(scope))
        .sort((a, b) => sizeOf(b.rows) - sizeOf(a.rows))
        .map(({ staff, rows }) => ({ ...staff, ...figures(rows) }))
    },
  }
}

/**
 * The position gives the status: index 0 belongs to dealStatus 1, index 2 to dealStatus 3.
 * Reordering the names would put them on the wrong figures.
 */
const stages = ['认筹', '认购', '签约']
/**
 * Statuses may arrive as strings, and includes compares strictly, so they are turned into numbers
 * first. A missing list means all three stages, whereas an empty one stays empty and counts
 * nobody.
 */
const stagesOf = (call: Call): number[] => (call.body.dealStatus ?? [1, 2, 3]).map(Number)
const countAndRate = (count: number, rate: number) => ({ count, rate })
/**
 * The rate is the share among all given rows, including those that match nothing.
 */
const shareOf = (rows: Row[], counts: (row: Row) => boolean) =>
  countAndRate(rows.filter(counts).length, percent(rows.filter(counts).length, rows.length))
/**
 * Takes avatar out of the entry and puts it back as userAvatar; the other fields pass through
 * unchanged.
 */
const asConsultants = (staff: { avatar: unknown }[]) => ({
  consultants: staff.map(({ avatar, ...one }) => ({ ...one, userAvatar: avatar })),
})

/**
 * Customers without a chosen status are not filtered out in rowsOf. They have to stay in the base,
 * or the rate would always be that of a full count.
 */
const deals = splits(call => {
  const chosen = stagesOf(call)
  return { rowsOf: customersIn, counts: row => chosen.includes(row.customer.dealStatus) }
}, countAndRate)

const intents = splits(call => {
  const config = configOf(call)
  return { rowsOf: customersIn, counts: row => levelOf(row, config) === call.body.intentLevel }
}, countAndRate)

/**
 * Rows without a kind are counted whatever type was asked for, and without a visitType so is
 * everything else. Asking for 'second' leaves out rows of kind 'first'. Only the count is passed
 * on, as the naming function ignores the share.
 */
const visits = splits<Row & { kind?: string }>(
  call => {
    const { visitType } = call.body
    return {
      rowsOf: scope => (visitType === 'special' ? specialRows(scope) : visitRows(scope, configOf(call))),
      counts: ({ kind }) => !kind || !visitType || kind === visitType,
    }
  },
  value => ({ value }),
)

/**
 * followRows returns a function that applies the request body as its filter. The selection is
 * therefore done before counting, and counts can accept every row.
 */
const follows = splits<Row>(
  call => ({ rowsOf: scope => followRows(scope, configOf(call))(call.body), counts: () => true }),
  value => ({ value }),
)

const durations = splits<Row & { value: number }>(
  call => ({
    // Receptions of any length are read and the interval is applied only in counts, so visitRate
    // is the interval's share of all receptions.
    rowsOf: scope => durationRows(scope, configOf(call)),
    counts: ({ value }) => inInterval(value, call.body),
  }),
  (visitNum, visitRate) => ({ visitNum, visitRate }),
)

export default defineService({
  'POST /quantum/data/deal/stat': (call): Answers['getDealApi'] => {
    // The chosen statuses affect only the summary in `deal`. With dealStatus ['3'] it counts
    // status 3 alone, while `deals` still lists all three stages.
    const [rows, chosen] = [customersIn(scopeOf(call)), stagesOf(call)]
    return {
      deal: shareOf(rows, row => chosen.includes(row.customer.dealStatus)),
      deals: stages.map((dealText, index) => ({
        deal: index + 1,
        dealText,
        ...shareOf(rows, row => row.customer.dealStatus === index + 1),
      })),
    }
  },
  'POST /quantum/data/deal/teams': call => ({ teams: deals.teams(call) }),
  'POST /quantum/data/deal/periods': deals.periods,
  'POST /quantum/data/deal/users': call => asConsultants(deals.staff(call)),

  'POST /quantum/data/intent/levels': (call): Answers['getIntentLevelApi'] => {
    const [rows, config] = [customersIn(scopeOf(call)), configOf(call)]
    // Filtering the fixed letters keeps them in order: a configuration of ['B', 'A'] answers A,
    // then B. Without a configured list all five appear. The rates refer to all customers of the
    // scope, also when levels are left out.
    const intentLevels = [...'ABCDE']
      .filter(level => config.intentLevels?.includes(level) ?? true)
      .map(intentLevel => ({ intentLevel, ...shareOf(rows, row => levelOf(row, config) === intentLevel) }))
    return { intentLevels }
  },
  'POST /quantum/data/intent/teams': call => ({ teams: intents.teams(call) }),
  'POST /quantum/data/intent/periods': intents.periods,
  'POST /quantum/data/intent/users': call => asConsultants(intents.staff(call)),

  'POST /quantum/data/visit/teams': call => ({ teams: visits.teams(call) }),
  'POST /quantum/data/visit/time': visits.periods,
  'POST /quantum/data/visit/users': call => ({ ranks: visits.staff(call) }),

  'POST /quantum/data/follow/teams': call => ({ teams: follows.teams(call) }),
  'POST /quantum/data/follow/time': follows.periods,
  'POST /quantum/data/follow/users': call => ({ ranks: follows.staff(call) }),

  'POST /quantum/visit/timer/team/stat': durations.teams,
  'POST /quantum/visit/timer/date/stat': durations.periods,
  'POST /quantum/visit/timer/user/stat': durations.staff,
})
