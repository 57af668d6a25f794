/** Use of the app. The sample project logs no sessions, so each visit stands for the work that was done around it. */
import { world } from '#backend/world'
import { comments } from '#backend/world/comments'
import { chance } from '#backend/world/random'
import { day, msOf } from '#backend/world/time'
import { round, sum } from './figures'
import { visitsIn, type Scope } from './scope'

/** Only the period and the staff narrow these rows; the segment does not. */
export function activityRows(scope: Scope) {
  // Overriding both fields makes visitsIn select by visit time from all the project's customers.
  // The spread keeps the scope's period and userIds, which still filter the visits.
  const whole = { ...scope, timeType: 'last_event_time', segment: world.customers.ofEstate(scope.estateId) }
  return visitsIn(whole).map(({ userId, customer, visit }) => {
    // The seed depends on the visit alone, so it is the same whichever period or staff selects the
    // visit.
    const luck = chance(Number(visit.id) + 11)
    // Converts milliseconds to hours: 5,400,000 become 1.5. A visit without recordings gets 0,
    // which also zeroes its replayed hours, checked hours and shares.
    const recorded = visit.recordingIds.length ? world.visits.duration(visit) / 3_600_000 : 0
    const quotes = luck.between(0, 3)
    const rounds = luck.between(0, 6)
    // -1 stands for no plan, while 0 is a plan without clicks. So -1 gives 0 plans and 0 clicks,
    // and 0 gives 1 plan and 0 clicks. Customer comments count only on a first visit, or they
    // would be added again for each return visit.
    const planClicks = luck.between(-1, 4)
    return {
      userId,
      customer,
      visit,
      minutes: luck.between(45, 130),
      replayedHours: recorded * luck.between(0, 2),
      lessons: luck.between(0, 2),
      checkedHours: luck.is(0.4) ? recorded : 0,
      shares: recorded && luck.is(0.15) ? 1 : 0,
      customerComments: visit.ordinal === 1 ? comments.ofCustomer(customer).length : 0,
      audioComments: sum(visit.recordingIds.map(id => world.remarks.of(id).length)),
      quotes,
      quoteSeconds: quotes * luck.between(20, 150),
      rounds,
      workspaceVisits: Math.ceil(rounds / 3),
      credits: rounds * luck.between(4, 18),
      plans: planClicks < 0 ? 0 : 1,
      planClicks: Math.max(0, planClicks),
      planSeconds: Math.max(0, planClicks) * luck.between(15, 120),
    }
  })
}

export type ActivityRow = ReturnType<typeof activityRows>[number]
/**
 * The excluded fields are the ones that are not numbers. Rounding to one decimal comes after the
 * sum, so small amounts are not lost row by row.
 */
export const totalOf = (
  rows: ActivityRow[],
  field: Exclude<keyof ActivityRow, 'userId' | 'customer' | 'visit'>,
) => round(sum(rows.map(row => row[field])))

/**
 * Rows passed in must come from the same scope, because its period and staff are the divisors.
 */
export function usageOf(scope: Scope, rows = activityRows(scope)) {
  // Rounding up makes a period that ends at 23:59:59 count its last day in full, so a week gives
  // 7. An empty period counts as 1 day, which avoids dividing by zero.
  const days = Math.min(365, Math.ceil((msOf(scope.endTime) - msOf(scope.startTime)) / day)) || 1
  // Consultants without visits count in the divisor too: 1,400 minutes over 7 days and 4
  // consultants give 50 a day, and the manager's figure is then 30.
  const daily = totalOf(rows, 'minutes') / days / (scope.userIds.length || 1)
  return {
    user: { usage: round(daily), review: totalOf(rows, 'replayedHours'), learn: totalOf(rows, 'lessons') },
    manager: {
      usage: round(daily * 0.6),
      review: totalOf(rows, 'checkedHours'),
      share: totalOf(rows, 'shares'),
      cusComment: totalOf(rows, 'customerComments'),
      audioComment: totalOf(rows, 'audioComments'),
    },
  }
}
