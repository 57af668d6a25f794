/** The cards of the clinic edition. */
import type { QuantumAnswers as Answers } from '@/qvapp-quantum/api/answers'
import { activityRows, totalOf } from '#backend/records/board/activity'
import { change, mean, percent, ranked } from '#backend/records/board/figures'
import {
  durationRows,
  hasDeal,
  performanceRows,
  profileRanking,
  specialRows,
  visitRows,
} from '#backend/records/board/rows'
import { configOf, customersIn, previousOf, scopeOf } from '#backend/records/board/scope'
import { hitRanking, riskRows } from '#backend/records/board/speech'
import { defineService, type Call } from '#backend/server/service'

/**
 * The ranking's order is kept as it comes, so the rank route, which cuts this list to its first 25
 * entries, relies on profileRanking for what comes first. The card route returns the same list
 * uncut. A name with four rows under it gets a hitCount of 4.
 */
const focusPoints = (call: Call) =>
  profileRanking(scopeOf(call), 'focus').map(({ name, rows }) => ({
    focusPoint: name,
    hitCount: rows.length,
  })) satisfies Answers['lunexFocusCard']

function untradedReasons(call: Call) {
  const scope = scopeOf(call)
  // Only customers without a deal go into the ranking. They are handed over as its third argument,
  // so leaving that out would leave the choice of customers to profileRanking itself.
  const undecided = customersIn(scope).filter(row => !hasDeal(row))
  return profileRanking(scope, 'resistance', undecided).map(({ name, rows }) => ({
    untradedReason: name,
    hitCount: rows.length,
  })) satisfies Answers['lunexUntradedReasonCard']
}

/**
 * Special visits are grouped by their visitLabel, and hitCount is the size of a group. Card and
 * rank share this function, and the rank route keeps the first 25 groups.
 */
const specialCategories = (call: Call) =>
  ranked(specialRows(scopeOf(call)), row => row.visitLabel).map(({ name, rows }) => ({
    specialCategory: name,
    hitCount: rows.length,
  })) satisfies Answers['lunexSpecialVisitCard']

function risks(call: Call) {
  // The hits are read once and used twice: their number is the total, and hitRanking condenses
  // them into one list. The rank route takes only riskList and cuts it to 25, so the total belongs
  // to the card alone.
  const hits = riskRows(scopeOf(call))
  const riskList = hitRanking(hits).map(({ speechName, num }) => ({ riskPoint: speechName, hitCount: num }))
  return { totalHitCount: hits.length, riskList } satisfies Answers['lunexRiskCard']
}

export default defineService({
  'POST /quantum/lunex/visit/card': (call): Answers['lunexVisitCustomerTotal'] => {
    // Of the configuration only the dimension is passed on. The current and the previous period
    // must get the same one, or the change would compare different units.
    const [scope, { dimension }] = [scopeOf(call), configOf(call)]
    const previous = previousOf(scope)
    const rows = visitRows(scope, { dimension })
    // Zero stands both for a missing previous period and for one without rows. Either way totalMom
    // becomes null below, so change is not asked to compare with zero.
    const before = previous ? visitRows(previous, { dimension }).length : 0
    const firstVisit = rows.filter(({ kind }) => kind === 'first').length
    const totalMom = before ? change(rows.length, before) : null
    // Whatever is not a first visit counts as a return visit: 10 rows with 4 of kind 'first' give
    // 6, whatever kinds those 6 have.
    return { total: rows.length, totalMom, firstVisit, returnVisit: rows.length - firstVisit }
  },

  'POST /quantum/lunex/deal/card': (call): Answers['lunexDealCustomerStats'] => {
    // The dimension is fixed here, so the request's own configuration has no influence on the deal
    // card.
    const rows = visitRows(scopeOf(call), { dimension: 'customer_num' })
    // The order true, false decides which list is which. Together the two lists hold each row
    // once, so firstDealCount and returnDealCount add up to dealTotal.
    const [first, returning] = [true, false].map(isFirst =>
      rows.filter(({ kind }) => (kind === 'first') === isFirst),
    )
    const [dealTotal, firstDealCount, returnDealCount] = [rows, first, returning].map(
      some => some.filter(hasDeal).length,
    )
    // Each rate has its own base. With 8 first and 12 returning rows and 3 deals in each,
    // dealTotal is 6 and untradedCount 14, and the rates are taken from 6 of 20, 3 of 8 and 3 of
    // 12.
    return {
      dealTotal,
      firstDealCount,
      returnDealCount,
      untradedCount: rows.length - dealTotal,
      dealRate: percent(dealTotal, rows.length),
      firstDealRate: percent(firstDealCount, first.length),
      returnDealRate: percent(returnDealCount, returning.length),
    }
  },

  'POST /quantum/lunex/focus/card': focusPoints,
  'POST /quantum/lunex/focus/rank': call => focusPoints(call).slice(0, 25),
  'POST /quantum/lunex/untraded-reason/card': untradedReasons,
  'POST /quantum/lunex/untraded-reason/rank': call => untradedReasons(call).slice(0, 25),
  'POST /quantum/lunex/special-visit/card': specialCategories,
  'POST /quantum/lunex/special-visit/rank': call => specialCategories(call).slice(0, 25),
  'POST /quantum/lunex/risk/card': risks,
  'POST /quantum/lunex/risk/rank': call => risks(call).riskList.slice(0, 25),

  'POST /quantum/lunex/recording/card': (call): Answers['lunexRecordingExecutionCard'] => {
    const scope = scopeOf(call)
    const rows = performanceRows(scope, 'audio')
    // A row counts as recorded when its value is truthy, while the recording rate is the mean over
    // the same rows, recorded or not.
    const recordedCount = rows.filter(({ value }) => value).length
    return {
      expectedCount: rows.length,
      recordedCount,
      missedCount: rows.length - recordedCount,
      recordingRate: mean(rows),
      avgMinutes: mean(durationRows(scope)),
    }
  },
  'POST /quantum/lunex/panke/card': (call): Answers['lunexPankeExecutionCard'] => {
    const rows = performanceRows(scopeOf(call), 'panke')
    // The two partial rates split the rows by hasDeal, so a row enters exactly one of them,
    // besides the overall rate.
    return {
      expectedPankeTotal: rows.length,
      completedPankeRate: mean(rows),
      untradedPankeRate: mean(rows.filter(row => !hasDeal(row))),
      tradedPankeRate: mean(rows.filter(hasDeal)),
    }
  },
  'POST /quantum/lunex/plan/card': (call): Answers['lunexPlanExecutionCard'] => {
    const scope = scopeOf(call)
    // The set finds customers by identity, so the activity rows have to carry the very objects
    // that the segment holds; an equal copy would be dropped.
    const segment = new Set(scope.segment)
    const rows = activityRows(scope).filter(({ customer }) => segment.has(customer))
    const planCount = totalOf(rows, 'plans')
    // This counts rows, not clicks: a row with 5 plan clicks adds 1 to openedCount and 5 to
    // clickCount.
    const openedCount = rows.filter(row => row.planClicks).length
    return {
      planCount,
      openedCount,
      clickCount: totalOf(rows, 'planClicks'),
      planRate: percent(planCount, rows.length),
      openRate: percent(openedCount, planCount),
    }
  },
  'POST /quantum/lunex/golden/card': (call): Answers['lunexGoldenUsageCard'] => {
    // Unlike on the plan card, the activity rows are taken as the scope gives them, without
    // narrowing them to the segment.
    const rows = activityRows(scopeOf(call))
    return { accessCount: totalOf(rows, 'quotes'), durationSeconds: totalOf(rows, 'quoteSeconds') }
  },
})
