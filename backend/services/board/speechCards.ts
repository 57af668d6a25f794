/** The cards on what the models hear in the recordings. */
import type { QuantumAnswers as Answers } from '@/qvapp-quantum/api/answers'
import { mean, ranked, variance, type Valued } from '#backend/records/board/figures'
import { ordinalOf } from '#backend/records/board/rows'
import { configOf, namedScopeOf, scopeOf, type Scope } from '#backend/records/board/scope'
import {
  communicationModels,
  communicationRows,
  executionRows,
  hitRanking,
  hitRows,
  itemRates,
  itemsOf,
  modelItems,
  modelsOf,
  riskRows,
  speechRows,
} from '#backend/records/board/speech'
import { defineService, paged, type Call } from '#backend/server/service'
import { rhetoricsOf } from '#backend/world/rhetorics'
import { dayAt, toMinute } from '#backend/world/time'

/**
 * Derived from the clock, not from a stored run: at 05:30 it gives yesterday's 06:00, and from
 * 06:00 onwards today's.
 */
const lastRun = () => dayAt(new Date().getHours() < 6 ? -1 : 0, '06:00')

/** The second figure is the industry's benchmark or the spread between the consultants. */
const scoreOf = (scope: Scope, rows: Valued[], label: string, benchmark: number) => ({
  rate: mean(rows),
  variance: label === 'standard' ? benchmark : variance(scope, rows),
})

/**
 * Takes the benchmark once, when the routes are defined, and returns the handler that runs for
 * each call. The sale and demand cards thus share all their logic and differ in this number and in
 * the modelId that the request sends.
 */
const execution = (benchmark: number) => (call: Call) => {
  const [scope, config] = [scopeOf(call), configOf(call)]
  const rows = executionRows(speechRows(scope, config), modelItems(call.body.modelId, config.showDimension))
  // The benchmark reaches the answer only when the configured label is 'standard'; with another
  // label scoreOf puts the spread between consultants in the same field.
  return scoreOf(scope, rows, config.label, benchmark) satisfies Answers['cardStat']
}

const itemRanking = (category: number) => (call: Call) => {
  // The configured dimension is the fallback for a request that names none. It is passed to
  // itemRates as the order of the ranking.
  const { visitType, dimension = configOf(call).dimension } = call.body
  // Both a missing visitType and 'all' become an empty list of visit types; any other value
  // becomes a list of one.
  const rows = speechRows(namedScopeOf(call), {
    visitTypes: visitType && visitType !== 'all' ? [visitType] : [],
  })
  // The complete ranking is built before the page is cut from it, so positions carry on correctly
  // from one page to the next.
  return paged(itemRates(rows, itemsOf(category), dimension), call.body) satisfies Answers['projectSaleStat']
}

export default defineService({
  'POST /quantum/model/pin/list': ({ body }): Answers['pinModelList'] =>
    modelsOf(Number(body.modelCategory)).map(({ id, modelName }) => ({ modelId: id, modelName })),
  'POST /quantum/speech/sale/card/stat': execution(65),
  'POST /quantum/demand/card/stat': execution(55),
  'POST /quantum/speech/sale/last-sync-time': () => toMinute(lastRun()),
  'POST /quantum/demand/last-sync-time': () => toMinute(lastRun()),
  'POST /quantum/speech/sale/stat': itemRanking(1),
  'POST /quantum/demand/stat': itemRanking(2),

  'POST /quantum/communication/model/list': (): Answers['communicationModelList'] => communicationModels,
  'POST /quantum/communication/card/stat': (call): Answers['communicationCardStat'] => {
    const [scope, config] = [scopeOf(call), configOf(call)]
    const { visitType = 'all' } = call.body
    // A row passes if the requested type is 'all' or equals the ordinal of its visit. With 'all'
    // the first entry of the array matches for every row, so no separate branch is needed.
    const rows = communicationRows(speechRows(scope, config)).filter(({ visit }) =>
      ['all', ordinalOf(visit)].includes(visitType),
    )
    // Without rows the answer is an empty object, which keeps "nothing measured" apart from a mean
    // of zero. The update time gets a T in place of the space between date and time.
    return rows.length
      ? { ...scoreOf(scope, rows, config.label, 75), updateTime: lastRun().replace(' ', 'T') }
      : {}
  },

  'POST /quantum/sale/hot/words/dimensions': (): Answers['hotWordsDimensionList'] =>
    [...new Set(itemsOf(1).map(item => item.group))].map(group => ({
      dimensionId: group,
      dimensionName: group,
    })),
  'POST /quantum/sale/hot/words/stat': (call): Answers['hotWordsStatList'] => {
    // dimensionId is a group name, as handed out by the dimensions route above; leaving it out
    // covers the items of all groups.
    const items = itemsOf(1).filter(item => !call.body.dimensionId || item.group === call.body.dimensionId)
    // matches is a list, so one hit containing two hot words can count under both, and the totals
    // of the words may add up to more than the number of hits.
    const words = ranked(hitRows(speechRows(scopeOf(call)), items), hit => hit.matches)
    // speechId is taken from the first hit of the word. If several items share a word, the row
    // carries the id of just one of them.
    return paged(
      words.map(({ name, rows }) => ({ speechId: rows[0].item.id, ruleName: name, num: rows.length })),
      call.body,
    )
  },

  'POST /quantum/rhetoric/card/stat': ({ session }): Answers['rhetoricCardStat'] => {
    const sets = rhetoricsOf(session.estateId)
    // titleCount includes each title and its direct children: two titles with three children each
    // give 8.
    return {
      rhetoricCount: sets.length,
      titleCount: sets.flatMap(({ titles }) => titles.flatMap(title => [title, ...title.children])).length,
      exampleCount: sets.flatMap(({ examples }) => examples).length,
    }
  },

  'POST /quantum/risk/all/stat': (call): Answers['riskAllStat'] => ({
    num: riskRows(scopeOf(call), call.body.dimension).length,
  }),
  'POST /quantum/risk/stat': (call): Answers['riskStat'] =>
    paged(hitRanking(riskRows(scopeOf(call), call.body.dimension)), call.body),
})
