/** Summaries and rankings of clues, reports, new customers and visits. */
import { type LooseRecord, recordOf, textOf, recordsOf } from '@/utils/looseFields'
import type { StatFigure, StatRank } from './statAnswers'
import {
  figureCard,
  type MetricSummary,
  type RankRow,
  salespersonOf,
  sourceOf,
  totalCard,
} from './statFigures'
import { ratioOrZero, stripRankTitle } from './statText'

/**
 * Builds the card for one part of a total. `titleOf` is handed the record itself, so a title sent
 * by the server can win over the caller's fallback; `valueKey` picks the headline number, and the
 * record goes along for the card's other figures.
 */
function splitCard(
  id: string,
  source: unknown,
  titleOf: (figure: StatFigure) => string,
  valueKey: keyof StatFigure = 'total',
) {
  const figure: StatFigure = recordOf(source)
  return { id, ...figureCard(titleOf(figure), figure[valueKey], figure) }
}

export const mapClueSummary = (answer: LooseRecord): MetricSummary => ({
  ...totalCard(answer.total, '客户线索(人)'),
  metrics: [
    splitCard('new', answer.addClue, figure => figure.groundTitleName || '新增线索'),
    splitCard('active', answer.liveClue, figure => figure.groundTitleName || '活跃线索'),
  ],
})

/**
 * Fits a server title onto a card: 中介机构报备排名 becomes 中介报备. The fallback takes over when `titleName`
 * is empty.
 */
const cleanReportTitle = (fallback: string) => (figure: StatFigure) =>
  textOf(figure.titleName || fallback)
    .replaceAll('排名', '')
    .replaceAll('中介机构', '中介')

export const mapReportSummary = (answer: LooseRecord): MetricSummary => ({
  ...totalCard(answer.totalReport, '报备客户(人)'),
  metrics: [
    splitCard('public', answer.peopleReport, cleanReportTitle('全民报备')),
    splitCard('self', answer.selfReport, cleanReportTitle('自渠报备')),
    splitCard('agency', answer.agencyReport, cleanReportTitle('中介报备')),
  ],
})

export const sourceCards = (court: unknown, channel: unknown) => [
  splitCard('onsite', court, figure => stripRankTitle(figure.titleName, '案场客户')),
  splitCard('channel', channel, figure => stripRankTitle(figure.titleName, '渠道客户')),
]

export const mapNewCustomerSummary = (answer: LooseRecord): MetricSummary => ({
  ...totalCard(answer.totalAddCustom, '新增客户(组)'),
  metrics: sourceCards(answer.courtAddCustom, answer.channelAddCustom),
})

function statusCard(id: string, source: unknown, fallback: string) {
  // Visits count in `visitNumber`, not in the default `total`.
  const card = splitCard(id, source, figure => figure.titleName || fallback, 'visitNumber')
  // The ratio has to follow the spread, or the card's own one would win.
  return { ...card, ratio: ratioOrZero(card.ratio) }
}

export const mapVisitSummary = (answer: LooseRecord): MetricSummary => ({
  ...totalCard(answer.totalVisit, '到访客户(组)'),
  metrics: [statusCard('new', answer.newVisit, '新客'), statusCard('old', answer.oldVisit, '老客')],
})

/**
 * The headline value is repeated as 全部, so the total also stands beside its two parts. A count
 * that is null or absent reads 0.
 */
export const mapClueRanks = (answer: LooseRecord): RankRow[] =>
  recordsOf<StatRank>(answer.saleRanks).map((row, at) => ({
    ...salespersonOf(row, at),
    value: row.clueNumber ?? 0,
    figures: [
      ['全部', row.clueNumber ?? 0],
      ['新增线索', row.addClueNumber ?? 0],
      ['活跃线索', row.liveClueNumber ?? 0],
    ],
  }))

export const mapReportRanks = (answer: LooseRecord): RankRow[] =>
  recordsOf<StatRank>(answer.reportRanks).map((row, at) => ({
    ...sourceOf(row, at, 'rank'),
    value: row.clueNumber ?? 0,
  }))

/**
 * The first call fixes the list, the count field and the way to read the subject; the function it
 * returns maps an answer. `subjectOf` gets just the row and its position, so a third argument,
 * like the 'rank' that `mapReportRanks` passes, needs a wrapper.
 */
export const mapCountRanks =
  (listKey: string, countKey: keyof StatRank, subjectOf: typeof sourceOf) =>
  (answer: LooseRecord): RankRow[] =>
    recordsOf<StatRank>(answer[listKey]).map((row, at) => ({
      ...subjectOf(row, at),
      value: row[countKey] ?? 0,
    }))
