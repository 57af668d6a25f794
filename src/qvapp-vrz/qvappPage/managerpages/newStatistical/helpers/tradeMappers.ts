/** Summaries, rankings and buildings of pre-subscriptions, subscriptions, signings and payments. */
import {
  firstList,
  firstPresent,
  type LooseRecord,
  recordOf,
  textOf,
  isEmpty,
  recordsOf,
} from '@/utils/looseFields'
import {
  figureCard,
  type MetricCardData,
  type MetricSummary,
  type RankRow,
  salespersonOf,
  type sourceOf,
  totalCard,
} from './statFigures'
import type { StatFigure, StatRank } from './statAnswers'
import { formatWanAmount } from './houseRows'
import { formatAreaText, formatDetailMoney, formatWanYuan } from './statText'

export interface HouseBuildItem {
  id: string
  name: string
  value: number | string
  amount: string
  area: string
  /**
   * This and the next three fields keep the codes as the server sent them, while `id` is text and
   * may be made up.
   */
  buildId?: string | number
  estateStage?: string
  buildPartition?: string
  kind?: string
}

export interface HousePhase {
  id: string
  name: string
  estateStage: string
  items: HouseBuildItem[]
}

/**
 * An unknown id gives '', which `buildStatRequestParams` drops from its extras, so the request is
 * then not narrowed.
 */
const codeTable = (codes: Record<string, string>) => (id: string) => codes[id] ?? ''
export const preStatusCode = codeTable({ normal: '1', 'to-sub': '2', 'to-sign': '3' })
export const subStatusCode = codeTable({ normal: '1', 'to-sign': '2' })
/**
 * With the prefix 'SIGN', 'onsite' gives 'SIGN_COURT'.
 */
export const sourceTypeCode = (id: string, prefix: string) =>
  codeTable({ onsite: `${prefix}_COURT`, channel: `${prefix}_CHANNEL` })(id)

/**
 * Missing money reads as 0, so a part shows '0万' rather than a blank. The area is blank only where
 * the metric has none.
 */
function tradeMetric(id: string, source: unknown, defaultTitle: string, hasArea = true): MetricCardData {
  const figure: StatFigure = recordOf(source)
  return {
    id,
    ...figureCard(figure.titleName || defaultTitle, figure.totalNumber, figure),
    amount: formatDetailMoney(figure.totalMoney ?? 0),
    area: hasArea ? formatAreaText(figure.area ?? 0) : '',
  }
}

/**
 * A total has its number in `total` and its money in `price`, where the parts use `totalNumber`
 * and `totalMoney`.
 */
const tradeTotal = (source: unknown, defaultTitle: string, hasArea = true) => ({
  ...totalCard(source, defaultTitle),
  amount: formatWanYuan(recordOf(source).price ?? 0),
  area: hasArea ? formatAreaText(recordOf(source).area ?? 0) : '',
})

/**
 * The two ids are those that `sourceTypeCode` turns into request codes, so they have to change
 * together.
 */
export const mapSourceSplit = (court: unknown, channel: unknown, hasArea = true) => [
  tradeMetric('onsite', court, '案场客户', hasArea),
  tradeMetric('channel', channel, '渠道客户', hasArea),
]

/**
 * The ids of the parts are the keys of `preStatusCode`; an id missing there would select no
 * status.
 */
export const mapPreSummary = (answer: LooseRecord): MetricSummary => ({
  ...tradeTotal(answer.totalPre, '认筹客户(笔)', false),
  metrics: [
    tradeMetric('normal', answer.normalPre, '正常认筹', false),
    tradeMetric('to-sub', answer.preToSub, '认筹转认购', false),
    tradeMetric('to-sign', answer.preToSign, '认筹转签约', false),
  ],
})

/**
 * The part ids match the keys of `subStatusCode`.
 */
export const mapSubSummary = (answer: LooseRecord): MetricSummary => ({
  ...tradeTotal(answer.totalSub, '认购客户(套)'),
  metrics: [
    tradeMetric('normal', answer.normalSub, '正常认购'),
    tradeMetric('to-sign', answer.subToSign, '认购转签约'),
  ],
})

/**
 * An answer without `totalSign` is read as the total itself. The split by source comes from a
 * separate record.
 */
export const mapSignSummary = (answer: LooseRecord, sources: LooseRecord = {}): MetricSummary => ({
  ...tradeTotal(answer.totalSign ?? answer, '签约客户(套)'),
  metrics: mapSourceSplit(sources.courtSign, sources.channelSign),
})

/**
 * The figure is itself the money, so there is no extra amount or area.
 */
export const mapReturnSummary = (answer: LooseRecord): MetricSummary => ({
  ...totalCard(answer, '已回款(万元)'),
  metrics: [],
})

/**
 * Only blank texts go; a count of 0 is a number and stays.
 */
const filled = (figures: [string, number | string][]) => figures.filter(([, text]) => text !== '')

/**
 * The first call fixes whom the rows are about and the label, the second maps an answer.
 * `subjectOf` gets no prefix, so rows by source without a key have ids such as 'src-0'.
 */
export const mapTradeRanks =
  (subjectOf: typeof sourceOf, valueLabel: string, hasArea = true) =>
  (answer: LooseRecord): RankRow[] =>
    recordsOf<StatRank>(answer.tradeRanks).map((row, at) => {
      const value = row.totalNumber ?? row.tradeNumber ?? 0
      // Missing money gives a blank text and drops out, whereas a missing area counts as 0 and
      // shows '0㎡'.
      const figures = filled([
        [valueLabel, value],
        ['金额', formatDetailMoney(row.totalMoney ?? row.tradeMoney)],
        ['面积', hasArea ? formatAreaText(row.totalArea ?? row.area ?? 0) : ''],
      ])
      return { ...subjectOf(row, at), value, figures }
    })

/** Payments rank by money, also where a row leads with its count. */
export const mapReturnSaleRanks = (answer: LooseRecord): RankRow[] =>
  recordsOf<StatRank>(answer.returnRanks).map((row, at) => {
    const count = firstPresent(row, 'returnNumber', 'totalNumber')
    const money = firstPresent(row, 'returnMoney', 'totalMoney')
    const hasCount = !isEmpty(count)
    // A row leads with its count if it has one, otherwise with its money, and with 0 if it has
    // neither.
    const value = hasCount ? count : (money ?? 0)
    // The label tells which of the two leads. Money gets its own figure only beside a count, or it
    // would appear twice.
    const figures = filled([
      [hasCount ? '回款' : '已回款', value],
      ['金额', hasCount ? textOf(money) : ''],
      ['面积', formatAreaText(row.totalArea ?? row.area)],
    ])
    // `sortValue` holds the money even where `value` is the count: a count of 3 with 120.5 sorts
    // as 120.5. Without money the count is used.
    return { ...salespersonOf(row, at), value, sortValue: money ?? count, figures }
  })

/** `answer` is the list of buildings, or a record with that `list`. */
export function groupBuildsByPhase(
  answer: unknown,
  { valueKey = 'tradeNumber', moneyKey = 'tradeMoney' } = {},
) {
  // A Map gives its entries back in the order of insertion, so stages stay in order of first
  // appearance.
  const phases = new Map<string, HousePhase>()
  // `at` counts over the whole answer, so ids made from it don't repeat between stages.
  recordsOf(firstList(answer, 'list') ?? answer).forEach((row, at) => {
    const { buildId, estateStage, buildPartition, kind } = row
    // The default name only groups and labels; `estateStage` on the phase stays empty, so the
    // label isn't mistaken for a code.
    const name = estateStage || '默认'
    if (!phases.has(name))
      phases.set(name, { id: `phase-${name}`, name, estateStage: textOf(estateStage), items: [] })
    phases.get(name)!.items.push({
      id: textOf(buildId) || `build-${name}-${at}`,
      name: textOf(row.buildName || row.buildFullName),
      value: row[valueKey] ?? 0,
      amount: formatWanAmount(row, [moneyKey]),
      area: formatAreaText(row.area),
      buildId,
      estateStage,
      buildPartition,
      kind,
    })
  })
  return [...phases.values()]
}
