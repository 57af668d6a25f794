/** The full rankings of staff behind the clinic edition's cards. */
import { activityRows, totalOf } from '#backend/records/board/activity'
import { byStaff, mean, percent } from '#backend/records/board/figures'
import { hasDeal, performanceRows, visitRows } from '#backend/records/board/rows'
import { scopeOf, type Scope } from '#backend/records/board/scope'
import { defineService, type Call } from '#backend/server/service'
import { world } from '#backend/world'
import { hour, msOf, stamp } from '#backend/world/time'

/** The first 25 consultants who have rows, ordered by their first figure. */
const ranking =
  <T extends { userId: string }>(
    rowsOf: (scope: Scope) => T[],
    figuresOf: (rows: T[]) => Record<string, number>,
  ) =>
  (call: Call) => {
    // The scope is read inside the inner function because ranking itself runs once, when the
    // routes are defined, while each request brings its own period and staff.
    const scope = scopeOf(call)
    // The order of the steps matters: empty consultants go before the figures are calculated, and
    // the cut to 25 comes after sorting, otherwise it would keep arbitrary people instead of the
    // top ones.
    return byStaff(scope, rowsOf(scope))
      .filter(({ rows }) => rows.length)
      .map(({ staff, rows }) => ({ staff, figures: figuresOf(rows) }))
      .sort((a, b) => Object.values(b.figures)[0] - Object.values(a.figures)[0])
      .slice(0, 25)
      .map(({ staff, figures }) => ({ ...staff, ...figures }))
  }

/**
 * The order of the keys in each figures object decides the ranking, because ranking sorts by the
 * first value. Deals are ranked by count, so 4 deals in 10 visits (rate 40) stand above 3 in 3
 * (rate 100). Moving dealRate to the front would reverse that. In the same way the panke list
 * follows the customers without a deal, and recordings follow the mean rate, not the number
 * recorded.
 */
export default defineService({
  'POST /quantum/lunex/deal/user/rank': ranking(
    scope => visitRows(scope, { dimension: 'customer_num' }),
    rows => ({
      dealCount: rows.filter(hasDeal).length,
      dealRate: percent(rows.filter(hasDeal).length, rows.length),
    }),
  ),
  'POST /quantum/lunex/panke/rank': ranking(
    scope => performanceRows(scope, 'panke'),
    rows => ({
      untradedPankeRate: mean(rows.filter(row => !hasDeal(row))),
      tradedPankeRate: mean(rows.filter(hasDeal)),
    }),
  ),
  'POST /quantum/lunex/recording/rank': ranking(
    scope => performanceRows(scope, 'audio'),
    rows => ({ recordingRate: mean(rows), recordedCount: rows.filter(({ value }) => value).length }),
  ),
  'POST /quantum/lunex/golden/rank': ranking(activityRows, rows => ({
    accessCount: totalOf(rows, 'quotes'),
    durationSeconds: totalOf(rows, 'quoteSeconds'),
    favoriteCount: rows.filter(({ quotes }) => quotes > 2).length,
  })),
  'POST /quantum/vorclaw/usage/rank': ranking(activityRows, rows => ({
    creditSpent: totalOf(rows, 'credits'),
    accessCount: totalOf(rows, 'workspaceVisits'),
    conversationRounds: totalOf(rows, 'rounds'),
  })),

  'POST /quantum/lunex/plan/detail': call => {
    const scope = scopeOf(call)
    // The Set compares customers by object identity, so the scope's segment and the activity rows
    // must refer to the same customer objects; copies would match nothing.
    const segment = new Set(scope.segment)
    // Rows without plan clicks are left out. The latest click is derived from the visit: five
    // hours per click after its start, but no later than now. Two clicks on a visit that began at
    // 10:00 give 20:00 once that moment has passed. Sorting compares these stamps as text, newest
    // first, before the list is cut to 25.
    return activityRows(scope)
      .filter(row => row.planClicks && segment.has(row.customer))
      .map(({ userId, customer, visit, planClicks, planSeconds }) => ({
        customerName: customer.name,
        // A visitor who looks only once has not yet shared the WeChat profile.
        clickNickname: planClicks > 1 ? `小${customer.name[0]}` : '',
        clickAvatar: '',
        clickCount: planClicks,
        stayDurationSeconds: planSeconds,
        latestClickTime: stamp(Math.min(Date.now(), msOf(visit.startTime) + planClicks * 5 * hour)),
        shareUserName: world.people.get(userId).name,
      }))
      .sort((a, b) => b.latestClickTime.localeCompare(a.latestClickTime))
      .slice(0, 25)
  },
})
