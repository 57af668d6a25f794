/** What the quality inspection page shows: the score card's items joined with the communication diagnosis. */
import { visitScoreApi, type ScoreItem, type VisitQuery } from '@/api/visitScoreApi'
import { reportError } from '@/platform/log'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import {
  communicationType,
  filterScoreItems,
  mergeCommunicationScore,
  normalizeDiagnosisAggregate,
  normalizeVisitDiagnosisDimensions,
  shouldHideCommunication,
  type DiagnosisDimension,
} from '../detail/utils/communicationDiagnosis'
import { ensure, readRecord } from '../detail/utils/diagnosisFields'
import { itemLabel, numberOrNone, scoreText, scoringTypes } from './scoreRules'

type Judged = Pick<
  DiagnosisDimension,
  | 'key'
  | 'dimensionName'
  | 'weight'
  | 'weightedScore'
  | 'maxScore'
  | 'levelName'
  | 'judgementDescription'
  | 'judgementReason'
  | 'evidences'
>
/**
 * The flag tells the joined diagnosis dimensions from the score card's own items, as `radarOf`
 * treats the two differently.
 */
export type GridItem = ScoreItem & Partial<Judged> & { isCommunicationDimension?: true }

/**
 * Gives a dimension the shape of a score item so that both fit in one grid. The prefix keeps its
 * key apart from keys of other items, and null figures become undefined as `ScoreItem` expects.
 */
const communicationItem = (dimension: Judged): GridItem => ({
  ...dimension,
  key: `communication:${dimension.key}`,
  isCommunicationDimension: true,
  scoringType: communicationType,
  title: dimension.dimensionName,
  score: dimension.weightedScore ?? undefined,
  totalScore: dimension.maxScore ?? undefined,
})

function visitDimensions(answer: unknown, visitId: string) {
  const raw = readRecord(answer, '智能诊断响应为空')
  // An answer without a `visitId` is taken as belonging to the requested visit; `String` lets a
  // numeric 61 match '61'.
  ensure(String(raw.visitId ?? visitId) === visitId, '智能诊断响应来访与当前请求不一致')
  return normalizeVisitDiagnosisDimensions(raw.dimensions, raw.contractVersion, raw.models)
}

/**
 * Only the score card is essential: without its data the result is undefined. With a `visitId` the
 * diagnosis is that of the visit, otherwise the customer's aggregate, and the configuration is
 * loaded for a single visit only.
 */
export async function loadScoreSheet(params: VisitQuery) {
  const { visitId, customerId } = params
  // Turns a rejected request into undefined, so that `Promise.all` does not fail because of an
  // extra.
  const optional = (request: Promise<{ data?: unknown }>) =>
    request.then(
      ({ data }) => data,
      () => undefined,
    )
  const [{ data }, diagnosis, currentConfig] = await Promise.all([
    visitScoreApi.visitScoreCardInfo(params),
    optional(
      visitId
        ? visitScoreApi.visitScoreCardDiagnosis(params)
        : visitScoreApi.visitScoreCardDiagnosisAggregate(params),
    ),
    visitId && optional(visitScoreApi.visitScoreFindConfig({ customerId })),
  ])
  if (!data) return undefined
  // A copy, because `serviceScore` may be replaced below and the answer should keep its own value.
  const card = { ...data }
  const items = card.visitScoreDetailList ?? []
  let dimensions: Judged[] = []
  // A diagnosis that cannot be read is reported and costs only the communication items; the score
  // card is still returned.
  try {
    if (diagnosis && visitId) dimensions = visitDimensions(diagnosis, visitId)
    else if (diagnosis) {
      // Only the aggregate changes the card's total. It is normalized first, so a failure there
      // leaves `serviceScore` as the card gave it.
      const aggregate = normalizeDiagnosisAggregate(diagnosis, { customerId })
      card.serviceScore = mergeCommunicationScore(card, aggregate.totalScore) ?? undefined
      dimensions = aggregate.dimensions
    }
  } catch (error) {
    reportError('communication diagnosis', error)
  }
  if (shouldHideCommunication({ items, currentConfig, singleVisit: Boolean(visitId) })) dimensions = []
  // Items whose type has no label in `scoringTypes` are dropped, and the communication dimensions
  // follow the remaining ones.
  const grid = filterScoreItems<GridItem>([
    ...items.filter(item => scoringTypes[item.scoringType]),
    ...dimensions.map(communicationItem),
  ])
  return { card, grid, ...radarOf(grid) }
}

function radarOf(grid: GridItem[]) {
  // A communication dimension gets an axis only with both score and maximum, while the card's own
  // items keep theirs even without a score. `indicator` and the radar values are mapped from
  // `axes`, so one index means the same item in all three.
  const axes = grid.filter(
    item => !item.isCommunicationDimension || (item.score != null && item.totalScore != null),
  )
  // The caption shows what is known: '85 / 100', just '85' without a maximum, or nothing without a
  // score. A maximum that is missing or 0 becomes 100 to give the axis a length.
  const indicator = axes.map(item => {
    const [score, max] = [numberOrNone(item.score), numberOrNone(item.totalScore)]
    const figures = score === undefined ? [] : max === undefined ? [score] : [score, max]
    return {
      name: itemLabel(item) || '指标',
      subName: figures.map(scoreText).join(' / '),
      min: 0,
      max: max || 100,
    }
  })
  // Missing scores and the -1 of an unrated item are drawn as 0, since the axes start there.
  return {
    axes,
    indicator,
    radarData: [{ name: '得分', value: axes.map(item => Math.max(0, numberOrNone(item.score) ?? 0)) }],
  }
}

/**
 * The link may be the answer itself or lie in `url` or `data`. Once `ifHave` is present, it must
 * be exactly true and only `url` counts. Whatever is not text in the end becomes ''.
 */
function podcastLinkOf(data: any): string {
  const link =
    typeof data === 'string'
      ? data
      : data?.ifHave === undefined
        ? data?.url || data?.data
        : data.ifHave === true && data.url
  return typeof link === 'string' ? link.trim() : ''
}

/**
 * A failed request also gives '', so callers cannot tell it from a customer without a podcast.
 */
export async function getPodcastLink(vorId: string) {
  const { error, data } = await serviceGet({
    prefix: servicePrefixes.CUSTOMER,
    url: '/customer/detail/super-six',
    params: { vorId },
  })
  return error ? '' : podcastLinkOf(data)
}
