/** Work performance, work quality and use of the app by team, period and consultant. */
import type { QuantumAnswers as Answers } from '@/qvapp-quantum/api/answers'
import { activityRows, usageOf } from '#backend/records/board/activity'
import { byStaff, byTeam, mean, staffMeans, variance, type Valued } from '#backend/records/board/figures'
import { columnPage } from '#backend/records/board/periods'
import { benchmarkMinutes, durationRows, performanceRows, scoreRows } from '#backend/records/board/rows'
import { configOf, scopeOf, type Scope } from '#backend/records/board/scope'
import { defineService, type Call } from '#backend/server/service'

/**
 * Keeps "no data" apart from a real mean of zero, so a team or period without rows can be shown as
 * blank.
 */
const meanOrNull = (rows: Valued[]) => (rows.length ? mean(rows) : null)
/**
 * Any value other than 'panke', including a missing one, selects the audio rate.
 */
const rateOf = ({ body }: Call) => (body.rate === 'panke' ? 'panke' : 'audio')
const minuteRows = (scope: Scope, call: Call) =>
  durationRows(scope, { dimension: configOf(call).statDimension })

/**
 * Translates the names used in requests into the field names of usageOf. A new usage type needs an
 * entry here, otherwise usageValue answers 0 for it.
 */
const usageFields: Record<string, string> = {
  daily_time_avg: 'usage',
  review_audio: 'review',
  learning_times: 'learn',
  customer_comment: 'cusComment',
  share_audio: 'share',
  audio_comment: 'audioComment',
}
/**
 * The default for rows is evaluated only when the argument is left out, and it uses the scope
 * given just before. A caller that has already grouped the activity passes its own rows and avoids
 * fetching them again; those rows must belong to the same scope.
 */
function usageValue(call: Call, scope: Scope, rows = activityRows(scope)) {
  const figures: Record<string, number> = usageOf(scope, rows)[
    configOf(call).dimension === 'manage' ? 'manager' : 'user'
  ]
  return figures[usageFields[call.body.usageDataType]] ?? 0
}

export default defineService({
  'POST /quantum/data/job-performance/teams': call => {
    const [scope, { indicators }] = [scopeOf(call), configOf(call)]
    // byTeam gets an empty list because just the teams are wanted here; each team's rows are
    // fetched separately below.
    const teamRates = byTeam(scope, []).map(({ team }) => {
      // Narrowing the scope to the members makes both the rate and the variance describe this team
      // alone. The spread puts userIds last, so it replaces the wider selection.
      const own = { ...scope, userIds: team.userIds }
      const [audioRate, pankeRate] = (['audio', 'panke'] as const).map(rate => {
        // An indicator that isn't configured becomes undefined and vanishes from the JSON, which
        // differs from the null rate of a team without rows.
        if (indicators && !indicators.includes(rate)) return undefined
        const rows = performanceRows(own, rate)
        return { rate: meanOrNull(rows), variance: variance(own, rows) }
      })
      return { ...team, audioRate, pankeRate }
    })
    return { teamRates }
  },
  'POST /quantum/data/job-performance/time': call =>
    columnPage(call, scope => ({ value: meanOrNull(performanceRows(scope, rateOf(call))) })),
  'POST /quantum/data/job-performance/users': call => {
    const scope = scopeOf(call)
    const rows = performanceRows(scope, rateOf(call))
    // Consultants without rows are collected separately and appended with a null value. They stay
    // at the end whichever order is chosen, so a missing figure is not ranked as the lowest one.
    const idle = byStaff(scope, rows).filter(one => !one.rows.length)
    return {
      ranks: [
        ...staffMeans(scope, rows, configOf(call).dimension),
        ...idle.map(({ staff }) => ({ ...staff, value: null })),
      ],
    }
  },

  'POST /quantum/work/quality/team/stat': call => {
    const scope = scopeOf(call)
    // Groups rows that were fetched once for the whole scope, so the same helper serves scores and
    // durations.
    const teamsOf = (all: Valued[]) =>
      byTeam(scope, all).map(({ team, rows }) => ({
        ...team,
        statisticData: meanOrNull(rows),
        variance: variance(scope, rows),
      }))
    // For visit times the spread calculated in teamsOf is overwritten by the fixed benchmark. This
    // works because variance comes after the spread of team.
    return {
      serviceScoreList: teamsOf(scoreRows(scope, configOf(call))),
      visitTimer: teamsOf(minuteRows(scope, call)).map(team => ({ ...team, variance: benchmarkMinutes })),
    }
  },
  'POST /quantum/work/quality/date/stat': call =>
    columnPage(call, scope => ({
      serviceScoreRate: mean(scoreRows(scope, configOf(call))),
      visiTimerRate: mean(minuteRows(scope, call)),
    })),

  'POST /quantum/data/usage-data/stat': (call): Answers['geUseApi'] => usageOf(scopeOf(call)),
  'POST /quantum/data/usage-data/teams': call => {
    const scope = scopeOf(call)
    const teams = byTeam(scope, activityRows(scope)).map(({ team, rows }) => {
      // Reads the consultants' figures whatever dimension is configured. The rows are already
      // grouped by team, and the scope is narrowed to match them.
      const { usage, review, learn } = usageOf({ ...scope, userIds: team.userIds }, rows).user
      return { ...team, dailyTimeAvg: usage, reviewAudio: review, learningTimes: learn }
    })
    return { teams }
  },
  'POST /quantum/data/usage-data/time': call =>
    columnPage(call, scope => ({ value: usageValue(call, scope) })),
  'POST /quantum/data/usage-data/users': call => {
    const scope = scopeOf(call)
    // Consultants without activity remain in the list, since nothing filters them out. Each one is
    // evaluated with a scope of just that person, so that the figure is not spread over the whole
    // team.
    const ranks = byStaff(scope, activityRows(scope))
      .map(({ staff, rows }) => ({
        ...staff,
        value: usageValue(call, { ...scope, userIds: [staff.userId] }, rows),
      }))
      .sort((a, b) => b.value - a.value)
    return { ranks }
  },
})
