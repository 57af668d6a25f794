/** Contract checks of the communication diagnosis. Each function throws at the first breach. */
import type { ScoreItem, ServiceScoreCard } from '@/api/visitScoreApi'
import { configItems } from '@/qvapp-customer/score/saleQuality'
import { numberOrNone } from '@/qvapp-customer/score/scoreRules'
import {
  ensure,
  normalizeDiagnosisEvidences,
  readCount,
  readId,
  readRecord,
  readScore,
  readStatus,
  readText,
  round2,
} from './diagnosisFields'

/**
 * Compared after `Number()`, so a type sent as '6' matches too.
 */
export const communicationType = 6
/**
 * Slightly above 0.01, so a difference of one hundredth left by rounding passes despite
 * floating-point error, while 0.02 does not.
 */
const tolerance = 0.011
const dimensionStatuses = [
  'READY',
  'PARTIAL',
  'NO_DATA',
  'NOT_APPLICABLE',
  'INSUFFICIENT_EVIDENCE',
  'UNAVAILABLE',
  'FAILED',
]

/**
 * Null passes, so a field that must be present needs its own null check. Both bounds are included.
 */
const isWithin = (value: number | null, max = Infinity) => value === null || (value >= 0 && value <= max)
/**
 * A value that reads as no number counts as 1, so a missing score is not taken for zero.
 */
const isZeroOrLess = (value: unknown) => (numberOrNone(value) ?? 1) <= 0

/**
 * Shared by the aggregate and the single visit. It refuses what is not a number but checks no
 * ranges; `aggregateDimensions` does that for its own list.
 */
const readJudgement = (raw: Record<string, any>) => ({
  weight: readScore(raw.weight, 'dimension.weight'),
  levelScore: readScore(raw.levelScore, 'dimension.levelScore'),
  weightedScore: readScore(raw.weightedScore, 'dimension.weightedScore'),
  maxScore: readScore(raw.maxScore, 'dimension.maxScore'),
  levelName: readText(raw.levelName),
  judgementDescription: readText(raw.judgementDescription),
  judgementReason: readText(raw.judgementReason),
})

function aggregateDimensions(list: unknown, analyzedVisitCount: number) {
  ensure(Array.isArray(list), '综合智能诊断维度不是数组')
  const seen = new Set<string>()
  // Set by the first entry and binding for the rest: either every dimension names a model or none
  // does.
  let hasModels: boolean | undefined
  return list.map((entry, sourceIndex) => {
    const raw = readRecord(entry, '综合智能诊断维度为空')
    const [modelId, modelVersion] = [readText(raw.modelId), readText(raw.modelVersion)]
    // Both parts or neither: comparing the negations refuses an id without a version and a version
    // without an id.
    ensure(!modelId === !modelVersion, '综合智能诊断维度模型身份不完整')
    hasModels ??= Boolean(modelId)
    ensure(hasModels === Boolean(modelId), '综合智能诊断维度模型契约混用')
    const model = modelId ? [modelId, modelVersion] : []

    const dimensionId = readId(raw.dimensionId, 'dimensionId')
    const dimensionCode = readText(raw.dimensionCode)
    // The dimension id is left out, so two entries with code ASK and ids 1 and 2 are duplicates
    // within a model. The same code under another model or version is allowed. The returned `key`
    // does include the id.
    const identity = [...model, dimensionCode].join('\n')
    ensure(dimensionCode && !seen.has(identity), '综合智能诊断维度编码为空或重复')
    seen.add(identity)

    const sampleCount = readCount(raw.sampleCount, 'dimension.sampleCount')
    const judgement = readJudgement(raw)
    const { weight, levelScore, weightedScore, maxScore } = judgement
    const status = readStatus(raw.status)
    // A missing weighted score passes. One that is present needs both other scores, must lie
    // between 0 and `maxScore`, and must match the level's share of it: for 20 and 75 that is 15,
    // so 15.01 passes and 15.02 fails.
    const addsUp =
      weightedScore === null ||
      (maxScore !== null &&
        levelScore !== null &&
        isWithin(weightedScore, maxScore) &&
        Math.abs(weightedScore - (maxScore * levelScore) / 100) <= tolerance)
    // The weight is required whatever the status, while the scores may be null. READY asks for
    // more: at least one sample and a weighted score, which the radar and the total rely on.
    ensure(
      sampleCount !== null &&
        sampleCount <= analyzedVisitCount &&
        dimensionStatuses.includes(status) &&
        weight !== null &&
        isWithin(weight, 100) &&
        isWithin(levelScore, 100) &&
        isWithin(maxScore) &&
        addsUp &&
        (status !== 'READY' || (sampleCount > 0 && weightedScore !== null)),
      '综合智能诊断归一化维度分值无效',
    )

    const evidences = normalizeDiagnosisEvidences(raw.evidences, { allowEmpty: true, maxItems: Infinity })
    const evidenceCount = readCount(raw.evidenceCount, 'dimension.evidenceCount')
    // A missing count reads as null, which equals no length, so even an empty list must come with
    // an explicit 0.
    ensure(evidenceCount === evidences.length, '综合智能诊断维度证据数量不一致')
    const key = [...model, dimensionId, dimensionCode].join('::')
    const dimensionName = readText(raw.dimensionName) ?? dimensionCode
    return {
      key,
      sourceIndex,
      modelId,
      modelVersion,
      dimensionId,
      dimensionCode,
      dimensionName,
      status,
      sampleCount,
      ...judgement,
      evidences,
      evidenceCount,
    }
  })
}
export type DiagnosisDimension = ReturnType<typeof aggregateDimensions>[number]

function aggregateRadar(dimensions: DiagnosisDimension[], isChartReady: boolean) {
  const weighted = dimensions.filter(({ weight }) => weight !== 0)
  // All or nothing: one weighted dimension that is not READY leaves the chart without axes. The
  // length is tested because `every` is true for an empty list.
  const available = isChartReady && weighted.length > 0 && weighted.every(({ status }) => status === 'READY')
  // The assertions hold because READY guarantees a weighted score, and that in turn guarantees a
  // level and a maximum. A maximum of 0 gives an axis no scale, so the level out of 100 is drawn
  // instead.
  const axes = (available ? weighted : []).map(
    ({ dimensionName: name, maxScore, weightedScore, levelScore }) =>
      maxScore ? { name, value: weightedScore!, max: maxScore } : { name, value: levelScore!, max: 100 },
  )
  return {
    available,
    reasonCode: available ? null : isChartReady ? 'DIMENSION_VALUE_MISSING' : 'NO_CANONICAL_DIMENSIONS',
    indicator: axes.map(({ name, value, max }) => ({
      name,
      subName: `${round2(value)}/${round2(max)}`,
      max,
    })),
    radarData: available ? [{ name: '沟通表现', value: axes.map(({ value }) => value) }] : [],
  }
}

/**
 * Checks run from the outside in, and the order matters: `analyzedVisitCount` must be known to
 * bound each dimension's samples, and the dimensions must be read before the total can be compared
 * with their sum.
 */
export function normalizeDiagnosisAggregate(answer: unknown, options: { customerId?: unknown } = {}) {
  const raw = readRecord(answer, '综合智能诊断响应为空')
  const customerId = readId(raw.customerId, 'customerId')
  // Without a requested customer the id is compared with itself and passes.
  ensure((readText(options.customerId) ?? customerId) === customerId, '综合智能诊断响应客户与当前请求不一致')
  const status = readStatus(raw.status)
  ensure(status === 'READY' || status === 'NO_DATA', '综合智能诊断状态无效')
  const visitCount = readCount(raw.visitCount, 'visitCount')
  const analyzedVisitCount = readCount(raw.analyzedVisitCount, 'analyzedVisitCount')
  ensure(
    visitCount !== null && analyzedVisitCount !== null && analyzedVisitCount <= visitCount,
    '综合智能诊断来访样本数无效',
  )
  const chartStatus = readStatus(raw.chartStatus)
  const dimensions = aggregateDimensions(raw.dimensions, analyzedVisitCount)

  const isComplete = dimensions.length > 0 && dimensions.every(({ weightedScore }) => weightedScore !== null)
  // One missing weighted score makes the whole sum null, since a partial sum would pass for a
  // lower total.
  const computed = isComplete ? round2(dimensions.reduce((sum, one) => sum + one.weightedScore!, 0)) : null
  // An absent key takes the computed sum, but an explicit null stays null and is then refused for
  // READY.
  const totalScore = 'totalScore' in raw ? readScore(raw.totalScore, 'totalScore') : computed
  const addsUp =
    totalScore !== null &&
    computed !== null &&
    totalScore >= 0 &&
    Math.abs(totalScore - computed) <= tolerance
  // With NO_DATA the total must be null; a 0 is refused, as it would read as a real score.
  ensure(status === 'READY' ? addsUp : totalScore === null, '综合智能诊断总分与维度数据不一致')

  const isChartReady = status === 'READY' && chartStatus === 'AVAILABLE'
  // The two statuses must agree: READY goes with AVAILABLE, and NO_DATA with UNAVAILABLE and an
  // empty list.
  ensure(
    status === 'READY' ? isChartReady : chartStatus === 'UNAVAILABLE' && !dimensions.length,
    '综合智能诊断状态与维度数据不一致',
  )
  return {
    customerId,
    status,
    visitCount,
    analyzedVisitCount,
    chartStatus,
    totalScore,
    dimensions,
    radar: aggregateRadar(dimensions, isChartReady),
  }
}

/**
 * The contract version decides how strict the reading is: from 3 on evidences are checked, from 4
 * on each dimension must belong to one of `models`. A version that is not a number becomes NaN,
 * fails both comparisons and gets the older rules. Anything but an array reads as no dimensions.
 */
export function normalizeVisitDiagnosisDimensions(
  list: unknown,
  contractVersion: unknown,
  models?: { modelId?: unknown; modelVersion?: unknown }[] | null,
) {
  if (!Array.isArray(list)) return []
  const version = Number(contractVersion)
  // Missing parts become empty strings, so a model known by its id alone still matches a dimension
  // that has no version either.
  const modelKey = (model: Record<string, unknown>) =>
    `${readText(model.modelId) ?? ''}\n${readText(model.modelVersion) ?? ''}`
  const modelKeys = (models ?? []).map(modelKey)
  const hasModels = version >= 4
  // The limit grows with the models from version 4 on: two allow 24. An empty model list counts as
  // one here, and the membership check below then refuses any entry.
  ensure(
    list.length <= 12 * (hasModels ? Math.max(1, modelKeys.length) : 1),
    '单访智能诊断维度超过 12 项/模型',
  )
  const seen = new Set<string>()
  return list.map((entry, sourceIndex) => {
    const raw = readRecord(entry, '智能诊断维度为空')
    const [dimensionId, dimensionCode] = [readText(raw.dimensionId), readText(raw.dimensionCode)]
    const modelId = hasModels ? readId(raw.modelId, 'dimension.modelId') : readText(raw.modelId)
    ensure(!hasModels || modelKeys.includes(modelKey(raw)), '智能诊断维度缺少有效模型归属')
    ensure(dimensionId || dimensionCode, '智能诊断维度缺少稳定身份')
    // An id or a code is enough. The missing part joins as an empty string but keeps its place, so
    // id 'a' gives 'a::' and code 'a' gives '::a', and the two do not collide.
    const key = [...(hasModels ? [modelKey(raw)] : []), dimensionId, dimensionCode].join('::')
    ensure(!seen.has(key), '智能诊断维度身份重复')
    seen.add(key)
    // Older versions return no evidences even if some were sent; their count is still read and
    // returned.
    const evidences = version >= 3 ? normalizeDiagnosisEvidences(raw.evidences, { allowEmpty: true }) : []
    const evidenceCount = readCount(raw.evidenceCount, 'dimension.evidenceCount')
    if (version >= 3) ensure(evidenceCount === evidences.length, '智能诊断维度证据数量不一致')
    return {
      key,
      sourceIndex,
      modelId,
      modelVersion: readText(raw.modelVersion),
      dimensionId,
      dimensionCode,
      dimensionCodeStatus: readText(raw.dimensionCodeStatus),
      dimensionName: readText(raw.dimensionName) ?? dimensionCode ?? `维度 ${sourceIndex + 1}`,
      status: readText(raw.status),
      reasonCode: readText(raw.reasonCode),
      ...readJudgement(raw),
      evidences,
      evidenceCount,
    }
  })
}

/**
 * Drops items whose total is zero or less, and communication dimensions whose weight is. An item
 * without a total or weight stays.
 */
export function filterScoreItems<
  T extends { totalScore?: unknown; weight?: unknown; isCommunicationDimension?: unknown },
>(items?: T[] | null): T[] {
  if (!Array.isArray(items)) return []
  return items.filter(
    item =>
      !(item.isCommunicationDimension === true && isZeroOrLess(item.weight)) &&
      !isZeroOrLess(item.totalScore),
  )
}

/**
 * True only if all three hold: a single visit, a communication entry configured with zero or less,
 * and no communication item among the scores.
 */
export function shouldHideCommunication(options: {
  items?: ScoreItem[] | null
  currentConfig?: unknown
  singleVisit?: boolean
}) {
  return (
    options.singleVisit === true &&
    configItems(options.currentConfig).some(
      ({ type, score }) => Number(type) === communicationType && isZeroOrLess(score),
    ) &&
    !options.items?.some(({ scoringType }) => Number(scoringType) === communicationType)
  )
}

/** The card's overall score with its communication part replaced by the diagnosis total. */
export function mergeCommunicationScore(
  card: ServiceScoreCard | null | undefined,
  communicationTotal: unknown,
) {
  const score = readScore(readRecord(card, '服务评分卡响应为空').serviceScore, 'serviceScore')
  const total = readScore(communicationTotal, 'communicationTotalScore')
  // Without a usable score or total there is nothing to merge, so the score goes back as it is, a
  // negative one included.
  if (score === null || score < 0 || total === null) return score
  ensure(total >= 0, '沟通表现综合分无效')
  // Negative and missing parts count as 0, so parts of 10 and −1 take 10 off the score.
  const part = (card?.visitScoreDetailList ?? [])
    .filter(({ scoringType }) => Number(scoringType) === communicationType)
    .reduce((sum, item) => sum + Math.max(0, readScore(item.score, 'communication.score') ?? 0), 0)
  const merged = round2(score - part + total)
  // The range is checked after rounding, on the value that is returned.
  ensure(isWithin(merged, 100), '合并后的综合得分超出有效范围')
  return merged
}
