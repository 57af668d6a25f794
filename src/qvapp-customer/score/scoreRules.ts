/*
 * Holds the labels and rules shared by the views of the service score: how scores read as text and
 * bars, which visit a choice refers to, and what a manager may type. Apart from the tables, these
 * are pure functions on the server's records. Most of their care goes to missing values and to -1,
 * which as a score means unrated, as a trend below the standard, and as an ordinal the overall
 * record.
 */
import type { ReachPoint, ScoredVisit, ScoreItem, ServiceScoreCard } from '@/api/visitScoreApi'
import type { SliceVoiceParam } from '@/components/recording/slices/hitClips'
import { listOf } from '@/qv-base/http/dataOf'
import { sameId } from '@/utils/ids'

declare module '@/platform/events' {
  interface Events {
    /** A manager has changed a score. */
    sellingPointReach: void
    hideTag: void
  }
}

export const scoringTypes: Record<number, string> = {
  1: '销讲',
  2: '挖需',
  3: '接访时长',
  4: '互动',
  5: '标签数量',
}
/**
 * Type 5 has no entry, so looking up its unit gives undefined.
 */
export const scoringUnits: Record<number, string> = { 1: '%', 2: '%', 3: '分钟', 4: '%' }
/**
 * There is no entry for 0, which `ordinalLabel` uses for a missing ordinal, so such a visit gets
 * no label.
 */
export const ordinalLabels: Record<number, string> = {
  [-1]: '综合',
  1: '首访',
  2: '复访',
  3: '三访',
  4: '四访',
  5: '五访及以上',
}

/** Opens a view of the score popup: "-1" overview, "0" history, "1" to "5" a scoring type. */
export interface ScoreOpenRequest extends ServiceScoreCard {
  title?: string
  targetType: string
  obj?: Partial<ScoreItem>
  hideScoreWeight?: boolean
  useRealtimeData?: boolean
  realtimePoints?: ReachPoint[] | null
  scoreData?: Partial<ScoreItem>
}

/**
 * For the listed types the fixed name wins over the item's own title; the title serves types
 * outside the table.
 */
export const itemLabel = (item: ScoreItem) => scoringTypes[item.scoringType] ?? item.title ?? ''
export const overviewRequest = (card?: ServiceScoreCard): ScoreOpenRequest => ({
  ...card,
  title: '服务分',
  targetType: '-1',
})
export const itemRequest = (obj: ScoreItem): ScoreOpenRequest => ({
  title: itemLabel(obj),
  targetType: String(obj.scoringType),
  obj,
})

/**
 * Null and the empty text are sorted out first because `Number` would turn both into 0, a valid
 * score. Numeric text such as '12' is accepted.
 */
export function numberOrNone(value: unknown): number | undefined {
  if (value === null || value === '') return undefined
  return Number.isFinite(Number(value)) ? Number(value) : undefined
}

/**
 * A missing score reads '--' and -1 reads 无评分. Others get at most two decimals without trailing
 * zeros, so 85.50 becomes '85.5'.
 */
export function scoreText(value: unknown): string {
  const score = numberOrNone(value)
  if (score === undefined) return '--'
  return score === -1 ? '无评分' : String(Number(score.toFixed(2)))
}

/**
 * Missing figures count as 0. The total is checked before dividing, and a score above it fills the
 * bar but does not overflow it.
 */
export function scoreBarWidth({ score, totalScore }: Partial<ScoreItem>): string {
  const [got, full] = [numberOrNone(score) ?? 0, numberOrNone(totalScore) ?? 0]
  return got < 0 || full <= 0 ? '0%' : `${Math.min(100, (got * 100) / full)}%`
}

export function visitScoreStatusText(card?: ServiceScoreCard): string {
  // Without a card or with an unrated one there is no verdict, rather than a favourable one.
  if (!card || Number(card.serviceScore) === -1) return ''
  const below = listOf(card.visitScoreDetailList)
    .filter(item => Number(item.trend) === -1)
    .map(itemLabel)
  if (!below.length) return '均高于标准'
  // Five is the number of entries in `scoringTypes`, so that many below means all of them.
  if (below.length >= 5) return '均低于标准'
  return `${below.slice(0, 2).join('/')}${below.length > 2 ? '...' : ''}低于标准`
}

/**
 * `visitCount` steps in when `visitTimes` is null or undefined, but not when it is 0.
 */
export const ordinalOf = ({ visitTimes, visitCount }: ScoredVisit) => visitTimes ?? visitCount
/**
 * Ordinals above 5 share the last label, so 7 reads 五访及以上, while -1 passes the cap and reads 综合.
 */
const ordinalLabel = (count?: number) => ordinalLabels[Math.min(count ?? 0, 5)]
/**
 * The second attempt helps a visit whose `visitTimes` is present but has no label, such as 0.
 */
export const ordinalText = (visit: ScoredVisit) =>
  ordinalLabel(ordinalOf(visit)) ?? ordinalLabel(visit.visitCount)

export const isOverall = (visit: ScoredVisit) => ordinalOf(visit) === -1
/** By id, as all visits from the fifth on have the same ordinal. */
export const isSameVisit = (one: ScoredVisit, other: ScoredVisit) =>
  isOverall(one) === isOverall(other) &&
  (one.visitId || other.visitId ? sameId(one.visitId, other.visitId) : ordinalOf(one) === ordinalOf(other))

/** The chosen visit as the list has it now. Undefined stands for all visits together. */
export const findVisit = (visits: readonly ScoredVisit[], chosen?: ScoredVisit) =>
  chosen && !isOverall(chosen) ? visits.find(visit => isSameVisit(visit, chosen)) : undefined

/** Without an overall record the first visit's stands for all of them. */
export const overallOf = (visits: readonly ScoredVisit[]) => visits.findLast(isOverall) ?? visits.at(0)

/**
 * Runs on the raw text, so '1e3' counts as 1000 and becomes '100'. Text that is no number just
 * loses every character but digits and dots: '8a5' becomes '85'.
 */
export function cleanScoreInput(typed: string): string {
  return Number(typed) > 100 ? '100' : typed.replace(/[^\d.]/g, '')
}

/**
 * Accepts half-typed forms such as '85.' and '.5'. Empty text, a lone dot, a second dot or a value
 * above 100 gives undefined, which is distinct from a typed 0.
 */
export const parseManualScore = (text: string) =>
  /^(\d+\.?\d*|\.\d+)$/.test(text) && Number(text) <= 100 ? Number(text) : undefined

/**
 * Missing parts are left out of `targetName`: 学区 in 项目介绍 gives '学区:项目介绍', and without a dimension
 * just '学区'.
 */
export function hitRequest(
  speech: { speechId?: string; speechName?: string; audioIds?: string[] | null },
  dimensionName?: string,
): SliceVoiceParam {
  return {
    targetType: 'maidian',
    targetId: speech.speechId,
    text: speech.speechName,
    audioIds: speech.audioIds ?? [],
    targetName: [speech.speechName, dimensionName].filter(Boolean).join(':'),
  }
}
