/** The cards on the staff's work and their use of the app. */
import type { QuantumAnswers as Answers, StaffFigure, StaffFigureRow } from '@/qvapp-quantum/api/answers'
import { activityRows, totalOf, usageOf } from '#backend/records/board/activity'
import { mean, percent, staffMeans, variance, type Valued } from '#backend/records/board/figures'
import {
  benchmarkMinutes,
  durationRows,
  inInterval,
  performanceRows,
  scoreRows,
} from '#backend/records/board/rows'
import { configOf, previousOf, scopeOf } from '#backend/records/board/scope'
import { defineService, type Call } from '#backend/server/service'

/**
 * Shared by the total and the ranking, so both work from the same rows. Scores are selected with
 * the whole configuration, durations with statDimension alone.
 */
function qualityOf(call: Call) {
  const [scope, config] = [scopeOf(call), configOf(call)]
  const scores = scoreRows(scope, config)
  return { scope, config, scores, minutes: durationRows(scope, { dimension: config.statDimension }) }
}

/** A figure that has fallen since the previous period carries a minus sign. */
const signed = (now: Record<string, number>, before: Record<string, number>) =>
  Object.fromEntries(
    Object.entries(now).map(([name, value]) => [name, value < before[name] ? -value : value]),
  )

export default defineService({
  'POST /quantum/visit/timer/stat': (call): Answers['visitTimerStat'] => {
    const config = configOf(call)
    const rows = durationRows(scopeOf(call), config)
    // Each interval is returned with its own fields plus its count and share. A configuration
    // without intervals gives an empty list.
    return (config.intervals ?? []).map((interval: object) => {
      const visitNum = rows.filter(({ value }) => inInterval(value, interval)).length
      // The share is taken over all visits with a duration, not over those that fall into some
      // interval, so the rates add up to 100 only if the intervals cover every visit once.
      return { ...interval, visitNum, visitRate: percent(visitNum, rows.length) }
    })
  },
  'POST /quantum/visit/timer/avg/stat': (call): Answers['avgStat'] => ({
    avgVisitTimer: mean(durationRows(scopeOf(call), configOf(call))),
    variance: benchmarkMinutes,
  }),

  'POST /quantum/data/job-performance/stat': (call): Answers['dataJobPerformance'] => {
    const [scope, { dimension, indicators }] = [scopeOf(call), configOf(call)]
    // Returns the overall figure and the list per consultant as a pair, which lets the caller
    // unpack both in one step for each indicator.
    function figuresOf(indicator: 'audio' | 'panke'): [StaffFigure?, StaffFigureRow[]?] {
      // An indicator that the configuration leaves out returns an empty pair. Both of its fields
      // then unpack as undefined and drop out of the JSON answer. Without a configured list, both
      // indicators are calculated.
      if (indicators && !indicators.includes(indicator)) return []
      const rows = performanceRows(scope, indicator)
      // staffMeans names its figure value; this card expects rate, so the field is renamed and the
      // rest of the row is kept.
      const staff = staffMeans(scope, rows, dimension).map(({ value, ...one }) => ({ ...one, rate: value }))
      return [{ rate: mean(rows), variance: variance(scope, rows) }, staff]
    }
    const [audioRate, userAudioRates] = figuresOf('audio')
    const [pankeRate, userPankeRates] = figuresOf('panke')
    return { audioRate, userAudioRates, pankeRate, userPankeRates }
  },

  'POST /quantum/work/quality/total/stat': (call): Answers['workQualityStat'] => {
    const { scope, scores, minutes } = qualityOf(call)
    // The two variance fields differ in meaning: for the score it is the spread between
    // consultants, for the visit time it is the fixed benchmark in minutes.
    return {
      serviceScore: { statisticData: mean(scores), variance: variance(scope, scores) },
      visitTimer: { statisticData: mean(minutes), variance: benchmarkMinutes },
    }
  },
  'POST /quantum/work/quality/user/rank': (call): Answers['workQualityuserStat'] => {
    const { scope, config, scores, minutes } = qualityOf(call)
    // An order sent with the request wins over the configured one, and it applies to both lists
    // alike.
    const listOf = (rows: Valued[]) =>
      staffMeans(scope, rows, call.body.sort ?? config.dimension).map(({ value, ...staff }) => ({
        ...staff,
        statisticData: value,
      }))
    return { serviceScoreList: listOf(scores), visitTimerList: listOf(minutes) }
  },

  'POST /quantum/data/usage-data/card': (call): Answers['dataUsageData'] => {
    const scope = scopeOf(call)
    const now = usageOf(scope)
    const previous = previousOf(scope)
    // With no earlier period to compare with, the figures go out as they are, without any signs.
    if (!previous) return now
    const before = usageOf(previous)
    // The sign marks the direction and the number stays the current figure, not the difference: 5
    // after 8 is sent as -5, while 8 after 5 stays 8. The screen has to strip the sign before
    // showing the value.
    return { user: signed(now.user, before.user), manager: signed(now.manager, before.manager) }
  },
  'POST /quantum/vorclaw/usage/card': (call): Answers['vorclawUsageCard'] => {
    // The rows are fetched once and summed three times, so the three totals describe the same
    // activity.
    const rows = activityRows(scopeOf(call))
    return {
      creditSpent: totalOf(rows, 'credits'),
      accessCount: totalOf(rows, 'workspaceVisits'),
      conversationRounds: totalOf(rows, 'rounds'),
    }
  },
})
