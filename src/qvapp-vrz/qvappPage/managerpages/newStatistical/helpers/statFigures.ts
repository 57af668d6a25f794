/** What the statistics' widgets show, and the mappings that all metrics share. */
import dayjs from 'dayjs'
import {
  isRecord,
  type LooseRecord,
  recordOf,
  textOf,
  isEmpty,
  recordsOf,
  numberOf,
} from '@/utils/looseFields'
import type { StatFigure, StatRank } from './statAnswers'
import { formatAreaText, formatDetailMoney, formatWanYuan, normalizeRatio, normalizeTrend } from './statText'

export interface MetricCardData {
  id?: string
  title: string
  value: number | string
  /** Percent; null when there is no comparison. */
  ratio: number | null
  /**
   * In upper case, as `normalizeTrend` leaves it.
   */
  trend: string
  remark: string
  amount?: string
  area?: string
}

export interface MetricSummary extends MetricCardData {
  metrics: MetricCardData[]
}

export interface TeamChip {
  id: string
  name: string
  count: number | string
  amount?: string
  area?: string
}

export interface RankRow {
  /** Sent back as the row's filter. */
  id: string
  /**
   * Set by `sortRankRows` from 1 in the order shown, so in ascending order rank 1 is the lowest
   * value.
   */
  rank?: number
  name: string
  teamName?: string
  value: number | string
  /** Orders the rows in place of `value`. */
  sortValue?: number | string
  /** The labelled figures below the name. A row without them shows `value` beside it. */
  figures?: [label: string, text: number | string][]
}

export interface StatChartPoint {
  label: string
  value: number | string
  /**
   * '' when the cycle's time is missing or can't be read.
   */
  startTime: number | ''
  endTime: number | ''
  displayValue?: string
  drillable?: boolean
}

/**
 * Only null and undefined become 0 here; an empty text stays as it came.
 */
export function figureCard(title: unknown, value: unknown, figure: StatFigure): MetricCardData {
  return {
    title: textOf(title),
    value: (value as number | string | null) ?? 0,
    ratio: normalizeRatio(figure.ratio),
    trend: normalizeTrend(figure.trend),
    remark: figure.remark ?? '',
  }
}

export function buildMetricCard(source: unknown, title?: string): MetricCardData | null {
  // Null tells callers that there is no figure at all, while a record without a `total` still
  // gives a card with 0.
  if (!isRecord(source)) return null
  const figure: StatFigure = source
  return {
    ...figureCard(title || figure.groundTitleName, figure.total, figure),
    amount: formatWanYuan(figure.price),
    area: formatAreaText(figure.area),
  }
}

export function buildMetricChild(
  source: unknown,
  { id, title, valueKey = 'totalNumber' }: { id?: string; title?: string; valueKey?: keyof StatFigure },
): MetricCardData | null {
  if (!isRecord(source)) return null
  const figure: StatFigure = source
  // The first field that is present wins, and a 0 counts as present: with `totalNumber` 0 and
  // `total` 8 the card shows 0.
  const value = figure[valueKey] ?? figure.total ?? figure.visitNumber
  return {
    ...figureCard(title || figure.titleName || figure.title, value, figure),
    id: id ?? textOf(figure.title),
    amount: formatDetailMoney(figure.totalMoney),
    area: formatAreaText(figure.area),
  }
}

/** The head of a summary. */
export function totalCard(source: unknown, defaultTitle: string) {
  // The server's title wins over the default, the reverse of `buildMetricCard`, where the caller's
  // title comes first.
  const figure: StatFigure = recordOf(source)
  return figureCard(figure.groundTitleName || defaultTitle, figure.total, figure)
}

function millisecondsOf(time: unknown): number | '' {
  if (isEmpty(time)) return ''
  // Digits sent as text count as milliseconds too; other text is parsed as a date. A date that
  // can't be read gives NaN, which becomes '' so that labels and comparisons see one form of "no
  // time".
  const ms = Number.isFinite(Number(time)) ? Number(time) : dayjs(String(time)).valueOf()
  return Number.isNaN(ms) ? '' : ms
}

function cycleLabel(startTime: number | '', endTime: number | '', at: number) {
  // Without a start the label is the point's position counted from 1, after dropped cycles have
  // been left out.
  if (!startTime) return String(at + 1)
  const monthDay = (date: Date) => `${date.getMonth() + 1}/${date.getDate()}`
  const start = new Date(startTime)
  // A cycle may end in the last millisecond of its last day, so rounding turns 6.99 days into 7.
  // The limits below leave room for short periods: a February of 28 days passes 27 and reads as a
  // month, a year of 365 passes 360.
  const span = endTime ? Math.round((endTime - startTime) / 86_400_000) : 0
  if (span >= 360) return `${start.getFullYear()}年`
  if (span >= 27) return `${start.getFullYear()}/${start.getMonth() + 1}`
  return span > 1 ? `${monthDay(start)}-${monthDay(new Date(endTime))}` : monthDay(start)
}

type TimeRange = { startTime?: unknown; endTime?: unknown }

/** Times that come as text have no milliseconds. */
const isSameRequestRange = (point: TimeRange, range: TimeRange) =>
  (['startTime', 'endTime'] as const).every(key =>
    dayjs(millisecondsOf(point[key])).isSame(millisecondsOf(range[key]), 'second'),
  )

/**
 * With `onlyRequestRange`, a cycle stays only if its start and its end each fall in the same
 * second as the request's. A missing time on either side matches nothing, because dayjs takes ''
 * for an invalid date.
 */
export const buildChartPoints = (
  cycles: unknown,
  { onlyRequestRange = false, requestParams = {} as TimeRange } = {},
): StatChartPoint[] =>
  recordsOf(cycles)
    .filter(cycle => !onlyRequestRange || isSameRequestRange(cycle, requestParams))
    .map((cycle, at) => {
      const [startTime, endTime] = [millisecondsOf(cycle.startTime), millisecondsOf(cycle.endTime)]
      // `total` wins over `value`, even when it is 0.
      const value = cycle.total ?? cycle.value ?? 0
      return { label: cycleLabel(startTime, endTime, at), value, startTime, endTime }
    })

/** Equal values keep their order in both directions. */
export function sortRankRows<T extends RankRow>(rows: T[], ascending = false): T[] {
  // A null `sortValue` falls back to `value`. Text is compared as a number, so '9' ties with 9.
  const valueOf = (row: T) => numberOf(row.sortValue ?? row.value)
  // Copied because `sort` works in place and would reorder the caller's list. Changing the sign of
  // the comparison, rather than reversing the result, is what keeps ties in order.
  return [...rows]
    .sort((a, b) => (valueOf(b) - valueOf(a)) * (ascending ? -1 : 1))
    .map((row, at) => ({ ...row, rank: at + 1 }))
}

/**
 * Without `withExtras` the spread of `false` adds nothing, so the chips have no `amount` or `area`
 * key at all.
 */
export const mapTeamChips = (answer: LooseRecord, countKey: keyof StatRank, withExtras = false): TeamChip[] =>
  recordsOf<StatRank>(answer.teamRanks).map(row => ({
    id: textOf(row.teamId),
    name: textOf(row.teamName),
    count: row[countKey] ?? 0,
    ...(withExtras && { amount: formatDetailMoney(row.tradeMoney), area: formatAreaText(row.area) }),
  }))

/** A row without a key of the server's gets one from its position. */
export const sourceOf = (row: StatRank, at: number, prefix = 'src') => ({
  id: textOf(row.onlyId || `${prefix}-${at}`),
  name: textOf(row.name),
})

/**
 * The id is the server's row key, then the salesperson's id, then one made from the position, so
 * it is never empty.
 */
export const salespersonOf = (row: StatRank, at: number) => ({
  id: textOf(row.onlyId || row.saleId) || `sale-${at}`,
  name: textOf(row.saleName),
  teamName: textOf(row.teamName),
})
