/** The rows behind the figures that the speech models find in the recordings. */
import { world } from '#backend/world'
import { analysisModels } from '#backend/world/models'
import type { Recording } from '#backend/world/recordings'
import type { SpeechItem } from '#backend/world/speechItems'
import { recordingsById } from '#backend/world/recordingStore'
import { habits } from '../scoreRecords'
import { percent, ranked, sum } from './figures'
import { ordinalOf } from './rows'
import { perCustomer, visitsIn, type Scope, type VisitRow } from './scope'

type Config = Record<string, any>
export interface SpeechRow extends VisitRow {
  recording: Recording
}

/** Categories: 1 sales talk, 2 needs, 3 risks, 4 customer labels. */
export const modelsOf = (category: number) =>
  analysisModels.available().filter(model => model.modelCategory === category)
export const itemsOf = (category: number) => modelsOf(category).flatMap(world.speechItems.ofModel)

const transcriptOf = ({ talk, cutFrom, duration, hasCrosstalk }: Recording) =>
  `${talk} ${cutFrom} ${duration} ${hasCrosstalk}`

/** Memoises by transcript, which many sample recordings share. Make one per request: the models' words can change. */
function perTranscript<T>(measure: (recording: Recording) => T) {
  const known = new Map<string, T>()
  return (recording: Recording) => {
    const key = transcriptOf(recording)
    if (!known.has(key)) known.set(key, measure(recording))
    return known.get(key)!
  }
}

/** The analysed visits of `visitTypes`; with the dimension "customer" the latest of each customer. */
export function speechRows(scope: Scope, { dimension, visitTypes }: Config = {}): SpeechRow[] {
  const rows = visitsIn(scope).flatMap(row => {
    if (visitTypes?.length && !visitTypes.includes(ordinalOf(row.visit))) return []
    const recording = recordingsById.get(row.visit.recordingIds[0])
    return recording?.status === 4 && recording.talk ? { ...row, recording } : []
  })
  return dimension === 'customer' ? perCustomer(scope, rows) : rows
}

/** `value` is the percentage of the items that came up in the visit. */
export function executionRows(rows: SpeechRow[], items: SpeechItem[]) {
  const share = perTranscript(
    recording =>
      (100 * items.filter(item => world.speechItems.hits(recording, item).length).length) /
      (items.length || 1),
  )
  return rows.map(row => ({ userId: row.userId, visit: row.visit, value: share(row.recording) }))
}

/** The items of a model; "sell_point" leaves out those on the location. */
export const modelItems = (modelId: unknown, showDimension = 'all') =>
  world.speechItems.all.filter(
    item =>
      item.modelIds.includes(String(modelId)) &&
      (showDimension !== 'sell_point' || item.group !== '区位交通'),
  )

/** One row per hit of the items. `state` is how a manager has judged it. */
export function hitRows(rows: SpeechRow[], items: SpeechItem[]) {
  const hitsOf = perTranscript(recording =>
    items.flatMap(item => world.speechItems.hits(recording, item).map(hit => ({ item, ...hit }))),
  )
  // Visitors who came together share a recording.
  const heard = new Map(rows.map(row => [row.recording, row]))
  return [...heard.values()].flatMap(({ userId, recording }) =>
    hitsOf(recording).map(({ item, beginTime, matches }) => {
      const hitId = `${item.id}-${recording.id}-${beginTime}`
      const feedback = world.speechItems.checkOf(hitId) ?? world.speechItems.feedbackOf(hitId)
      const state = !feedback ? 'review' : feedback > 0 ? 'effective' : 'invalid'
      return { userId, recording, item, hitId, matches, state }
    }),
  )
}

export const riskRows = (scope: Scope, dimension = 'all') =>
  hitRows(speechRows(scope), itemsOf(3)).filter(({ state }) => dimension === 'all' || state === dimension)

export const hitRanking = (hits: ReturnType<typeof hitRows>) =>
  ranked(hits, hit => hit.item.id).map(({ name, rows }) => ({
    speechId: name,
    speechName: rows[0].item.name,
    num: rows.length,
  }))

export const communicationModels = [{ modelId: '430006', modelName: '顾问沟通表现' }]

/** `value` is the score out of 100: four sentences that show a habit earn its full share. */
export function communicationRows(rows: SpeechRow[], judged = habits) {
  const score = perTranscript(recording => {
    const lines = world.recordings.lines(recording).filter(({ role }) => role === 'sale')
    const shares = judged.map(({ cue }) => Math.min(1, lines.filter(({ text }) => cue.test(text)).length / 4))
    return (100 * sum(shares)) / judged.length
  })
  return rows.map(row => ({ userId: row.userId, visit: row.visit, value: score(row.recording) }))
}

/** Each item with the percentage of the visits in which it came up; `order` "worst" puts the lowest first. */
export function itemRates(rows: SpeechRow[], items: SpeechItem[], order = 'best') {
  const groups = ranked(rows, row => transcriptOf(row.recording)).map(group => group.rows)
  const visitsWith = (item: SpeechItem) =>
    sum(groups.map(same => (world.speechItems.hits(same[0].recording, item).length ? same.length : 0)))
  return (rows.length ? items : [])
    .map(item => ({ speechId: item.id, speechName: item.name, rate: percent(visitsWith(item), rows.length) }))
    .sort((a, b) => (order === 'worst' ? a.rate - b.rate : b.rate - a.rate))
}
