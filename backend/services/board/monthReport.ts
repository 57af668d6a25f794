/** The report on the month that yesterday belongs to, compared with the month before. */
import dayjs from 'dayjs'
import { change, mean, percent, round, staffMeans, variance } from '#backend/records/board/figures'
import { performanceRows, profileRanking, specialRows } from '#backend/records/board/rows'
import { customersIn, scopeOf, visitsIn, type Scope } from '#backend/records/board/scope'
import {
  executionRows,
  hitRanking,
  itemRates,
  itemsOf,
  modelItems,
  modelsOf,
  riskRows,
  speechRows,
} from '#backend/records/board/speech'
import { defineService } from '#backend/server/service'
import { stamp } from '#backend/world/time'
import type { MonthReport } from '../../../src/qvapp-quantum/dataQuantum/monthReport'

/**
 * Equal figures count as 'gt', so a month without change is shown as a rise.
 */
const trendOf = (now: number, before: number) => (now >= before ? 'gt' : 'lt')
/**
 * Gives the size of the difference without its direction, which trendOf reports separately: 42
 * after 45 gives 3 here and 'lt' there.
 */
const gap = (now: number, before: number) => round(Math.abs(now - before))

function businessOf(scope: Scope) {
  const [visits, customers] = [visitsIn(scope), customersIn(scope)]
  // The daily average divides by the day of the month on which the scope ends, so it is right only
  // for scopes that start on the first. With 60 visits and an end on the 15th it gives 4; for a
  // complete month the divisor is that month's length.
  return {
    visitTotal: visits.length,
    dayVisit: round(visits.length / dayjs(scope.endTime).date()),
    againVisitRate: percent(visits.filter(({ visit }) => visit.ordinal > 1).length, visits.length),
    dealRate: percent(customers.filter(({ customer }) => customer.dealStatus > 0).length, customers.length),
  }
}

function reportOf(scope: Scope, previous: Scope): MonthReport {
  // dealRate is taken out of the current figures because the visit section spreads what is left in
  // now, while the deal section reports dealRate itself.
  const [{ dealRate, ...now }, before] = [businessOf(scope), businessOf(previous)]
  const customers = customersIn(scope)
  // The intent figures cover just the customers to whom the AI has given a level; the others are
  // in neither the counts nor the rate.
  const judged = customers.map(row => row.customer).filter(one => one.aiIntentLevel)
  const agreed = judged.filter(one => one.intentLevel === one.aiIntentLevel).length
  // Customers without a level from the staff count neither as agreeing nor as differing. With 10
  // judged, 8 of them also rated by staff and 5 equal, differing is 3 and its rate is taken over
  // all 10. The subtraction can't go below zero, since an equal level is by definition a filled
  // one.
  const differing = judged.filter(one => one.intentLevel).length - agreed
  const risks = riskRows(scope)
  // Returns at most three consultants from the chosen end of the ranking. In a small team the best
  // and worst lists can name the same people: with four consultants, two would be in both.
  const staff = (indicator: 'audio' | 'panke', order: string) =>
    staffMeans(scope, performanceRows(scope, indicator), order)
      .slice(0, 3)
      .map(({ userName, value }) => ({ userName, rate: value }))
  function speech(category: number) {
    // Uses the first model of the category. The optional chaining lets a category without models
    // pass an undefined id on to modelItems instead of throwing here.
    const items = modelItems(modelsOf(category)[0]?.id)
    // Both periods are measured against the same items, so a difference in the rate comes from the
    // recordings and not from a changed list of items.
    const [rows, earlier] = [scope, previous].map(period => executionRows(speechRows(period), items))
    const [rate, lastRate] = [mean(rows), mean(earlier)]
    // yoyRate holds the distance to the previous scope, which here is the month before. The
    // variance describes the current month alone.
    return {
      rate,
      yoyRate: gap(rate, lastRate),
      trend: trendOf(rate, lastRate),
      variance: variance(scope, rows),
    }
  }

  // Both rates under customerManager are shares, but of different totals: pointList divides by all
  // customers in the scope, intent by the judged ones. allRisk counts risks in every state, so it
  // can exceed the sum of the effective and invalid figures.
  return {
    business: {
      deal: {
        dealRate,
        trend: trendOf(dealRate, before.dealRate),
        rate: gap(dealRate, before.dealRate),
        dayTrend: trendOf(now.dayVisit, before.dayVisit),
        againTrend: trendOf(now.againVisitRate, before.againVisitRate),
      },
      visit: {
        ...now,
        dayRate: Math.abs(change(now.dayVisit, before.dayVisit)),
        againRate: gap(now.againVisitRate, before.againVisitRate),
      },
    },
    customerManager: {
      pointList: profileRanking(scope, 'resistance', customers)
        .slice(0, 3)
        .map(({ name, rows }) => ({ pointName: name, rate: `${percent(rows.length, customers.length)}%` })),
      intent: {
        aiIntent: judged.length,
        checkIntentEq: agreed,
        differenceIntentEq: differing,
        rate: percent(differing, judged.length),
      },
    },
    teamManager: {
      tallCoverRateList: staff('audio', 'best'),
      lowCoverRateList: staff('audio', 'worst'),
      tallPerfectRateList: staff('panke', 'best'),
      lowPerfectRateList: staff('panke', 'worst'),
    },
    saleManager: {
      saleRate: speech(1),
      demandRate: speech(2),
      sellPointList: itemRates(speechRows(scope), itemsOf(1), 'worst').slice(0, 3),
    },
    riskManager: {
      riskStat: {
        allRisk: risks.length,
        effectiveRisk: risks.filter(({ state }) => state === 'effective').length,
        invalidRisk: risks.filter(({ state }) => state === 'review').length,
      },
      riskRank: hitRanking(risks).slice(0, 3),
      specialVisitStat: {
        num: specialRows(scope).length,
        effectiveVisit: specialRows(scope, 'effective').length,
        invalidVisit: specialRows(scope, 'invalid').length,
      },
    },
  }
}

export default defineService({
  'POST /quantum/report/user/stat': call => {
    // Counting from yesterday means that on the first of a month the report still covers the whole
    // month just finished, not an empty new one.
    const yesterday = dayjs().subtract(1, 'day')
    // The two times come after the spread, so they replace whatever period the request's own scope
    // carried while its other limits stay in force.
    const monthUpTo = (last: dayjs.Dayjs): Scope => ({
      ...scopeOf(call),
      startTime: stamp(last.startOf('month').toDate()),
      endTime: stamp(last.endOf('day').toDate()),
    })
    // The day before the first of the month is the last day of the month before, so the comparison
    // scope is that complete month. On the 16th, days 1 to 15 are set against all of the previous
    // month.
    return reportOf(monthUpTo(yesterday), monthUpTo(yesterday.startOf('month').subtract(1, 'day')))
  },
})
