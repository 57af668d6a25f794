/*
 * Turns a communication performance block into a category and folds it into the flat capability
 * answer. validateCommunicationPerformance checks the block against the outer response and sends
 * each dimension through validateDimension, throwing on the first broken rule.
 * mergeCommunicationPerformance reads the field names that validation produces, such as totalValue
 * and items, so a raw block has to be validated first. It then adds at most one summary row, which
 * carries the dimensions nested inside it.
 */
import { isBlank, isRecord } from '@/utils/looseFields'
import {
  hasCurrentDefinition,
  isMedicalCapability,
  normalizeVersionGroups,
  performanceCode,
  performanceRow,
  withoutPerformance,
  type CapabilityCategory,
  type CapabilityItem,
} from './capabilityItems'
import { check, isNumber, isPositive, pick, upper, type Raw, textOrNull } from './checks'

/**
 * Includes the statuses that suppress the summary row: such a block is still valid input and is
 * filtered later by summaryItem.
 */
const blockStatuses = ['AVAILABLE', 'PARTIAL', 'NO_DATA', 'UNCONFIGURED', 'INCOMPLETE', ...withoutPerformance]
const definitionFields = [
  'definitionSource',
  'definitionConfigVersion',
  'definitionModelId',
  'definitionModelVersion',
]

/**
 * Checks one dimension and maps it to a capability row. isMedical affects nothing but the
 * hasAnalyzedResult mark.
 */
function validateDimension(dimension: Raw, isMedical: boolean): CapabilityItem {
  check(
    isRecord(dimension) &&
      ![dimension.dimensionId, dimension.code, dimension.name].some(isBlank) &&
      Array.isArray(dimension.versionGroups),
    '沟通表现维度缺少稳定身份或编码',
  )
  const { individualSampleCount, teamSampleCount, individualAverage, teamAverage, weight, maxScore } =
    dimension
  const isDefined = hasCurrentDefinition(dimension)
  // The definition is all or nothing: without a complete current one, all four fields must be null
  // or absent. A config version sent without its model id therefore throws.
  check(
    isDefined || definitionFields.every(field => dimension[field] == null),
    '沟通表现维度当前配置定义不完整',
  )
  const hasVersions = dimension.versionGroups.length > 0
  // Unsampled means both counts are absent or zero and both averages are absent. An average
  // without any samples does not qualify.
  const isUnsampled =
    !Number(individualSampleCount ?? 0) &&
    !Number(teamSampleCount ?? 0) &&
    individualAverage == null &&
    teamAverage == null
  // Without version groups, a dimension is accepted just as an empty entry of the current
  // configuration; one that has samples must say which versions produced them.
  check(hasVersions || (isDefined && isUnsampled), '沟通表现空样本维度缺少当前配置定义')
  const maxScoreStatus = upper(dimension.maxScoreStatus)
  const isMixed = maxScoreStatus === 'MIXED'
  // A mixed scale has no single weight or maximum, so both must be exactly null; undefined fails.
  // A consistent scale needs two numbers of zero or more. For example, MIXED with weight 20
  // throws, and CONSISTENT with weight 20 and maxScore 100 passes.
  const hasScale = isMixed
    ? weight === null && maxScore === null
    : maxScoreStatus === 'CONSISTENT' && [weight, maxScore].every(value => isNumber(value) && value >= 0)
  check(
    dimension.hierarchyLevel === 2 &&
      dimension.parentCode === performanceCode &&
      !isBlank(dimension.parentName) &&
      hasScale,
    '沟通表现维度层级或量程不合法',
  )
  // A score counts as data when it has at least one sample behind it and is numeric; the team
  // figures below follow the same rule.
  const hasData = isPositive(individualSampleCount) && isNumber(individualAverage)
  const teamHasData = isPositive(teamSampleCount) && isNumber(teamAverage)
  // Picking from an empty object fills the fields a dimension lacks with null, so the row has the
  // same keys as other rows. hasAnalyzedResult is added for medical answers that have versions and
  // individual or team data, which lets the selection keep a dimension without a current
  // definition. Dimension id and code together form the key, so equal codes under different ids
  // stay apart.
  return {
    ...pick(
      {},
      'shortLabel',
      'betterDirection',
      'difference',
      'scoreStatus',
      'rawValue',
      'rawValueLabel',
      'schemeLabel',
    ),
    ...pick(dimension, 'hierarchyLevel', 'parentCode', 'teamAverage', 'teamSampleCount'),
    ...Object.fromEntries(
      definitionFields.map(field => [field, isDefined ? textOrNull(dimension[field]) : null]),
    ),
    definitionSource: isDefined ? 'CURRENT_CONFIG' : null,
    ...(isMedical && hasVersions && (hasData || teamHasData) && { hasAnalyzedResult: true }),
    key: `${dimension.dimensionId}::${dimension.code}`,
    dimensionId: String(dimension.dimensionId),
    code: String(dimension.code),
    label: String(dimension.name),
    parentLabel: dimension.parentName,
    unit: '分',
    valueType: 'score',
    scoreLabel: '总分',
    value: individualAverage ?? null,
    weight: isMixed ? null : Number(weight),
    maxScore: isMixed ? null : Number(maxScore),
    maxScoreStatus,
    sampleCount: individualSampleCount ?? null,
    hasData,
    comparisonStatus: isMixed ? 'MIXED_SCALE' : (dimension.comparisonStatus ?? null),
    updateTime: dimension.updateTime ?? dimension.updatedAt ?? null,
    versionGroups: normalizeVersionGroups(dimension.versionGroups, '沟通表现维度版本组不完整'),
  }
}

/**
 * Tests run from the block's outline to its details, so the error names the first problem found. A
 * single invalid dimension rejects the whole block.
 */
export function validateCommunicationPerformance(block: Raw, outer: Raw): CapabilityCategory {
  check(isRecord(block), '沟通表现投影为空')
  check(block.status && Array.isArray(block.dimensions), '沟通表现投影缺少状态或维度')
  const status = upper(block.status)
  check(blockStatuses.includes(status), '沟通表现投影状态不受支持')
  check(block.period && block.cutoffTime, '沟通表现投影缺少周期或截止时间')
  // The rule works one way: a mixed comparison requires a mixed maximum, but a mixed maximum does
  // not require a mixed comparison.
  check(
    upper(block.comparisonStatus) !== 'MIXED_SCALE' || upper(block.maxScoreStatus) === 'MIXED',
    '沟通表现混合量程状态不一致',
  )
  // Period and cutoff are compared when the outer response states them, and then must be strictly
  // equal, so that figures from two time ranges are not merged.
  check(!outer.period || block.period === outer.period, '沟通表现投影周期与外层响应不一致')
  check(!outer.cutoffTime || block.cutoffTime === outer.cutoffTime, '沟通表现投影截止时间与外层响应不一致')
  const items = (block.dimensions as Raw[]).map(dimension =>
    validateDimension(dimension, isMedicalCapability(outer)),
  )
  // Maps the block's own names to the category's, for instance individualAverage to totalValue.
  // AVAILABLE becomes NO_DATA when there are no dimensions and no positive maximum; with a maximum
  // of 100 and no dimensions it stays AVAILABLE.
  return {
    ...pick(
      block,
      'period',
      'cutoffTime',
      'startTime',
      'endTime',
      'maxScore',
      'maxScoreStatus',
      'comparisonStatus',
      'unavailableReason',
      'scoreConfigStatus',
      'definitionVersion',
    ),
    type: 'COMMUNICATION',
    label: '沟通能力',
    source: 'COMMUNICATION_PERFORMANCE',
    status: status === 'AVAILABLE' && !items.length && !isPositive(block.maxScore) ? 'NO_DATA' : status,
    totalValue: block.individualAverage ?? null,
    teamTotalAverage: block.teamAverage ?? null,
    effectiveSampleCount: block.communicationPerformanceSampleCount ?? null,
    periodReceptionCount: block.effectiveVisitCount ?? null,
    teamEffectiveSampleCount: block.teamCommunicationPerformanceSampleCount ?? null,
    teamPeriodReceptionCount: block.teamEffectiveVisitCount ?? null,
    items,
    insightsStatus: null,
    insights: [],
    allInsightsEnabled: false,
  }
}

/**
 * Returns a list of no or one row, so the caller can spread it without a null test.
 */
function summaryItem(block: Raw, status: string): CapabilityItem[] {
  const hasData = isPositive(block.effectiveSampleCount) && isNumber(block.totalValue)
  const teamHasData = isPositive(block.teamEffectiveSampleCount) && isNumber(block.teamTotalAverage)
  const hasScale = isPositive(block.maxScore)
  // Individual data, team data or a positive maximum is enough for a row. With a maximum of 100
  // and no samples, the row appears with a null value and hasData false.
  if (withoutPerformance.includes(status) || !(hasData || teamHasData || hasScale)) return []
  return [
    {
      ...performanceRow,
      ...pick({}, 'parentCode', 'parentLabel', 'difference', 'rawValue', 'rawValueLabel', 'schemeLabel'),
      hierarchyLevel: 1,
      value: hasData ? block.totalValue : null,
      teamAverage: teamHasData ? block.teamTotalAverage : null,
      maxScore: hasScale ? block.maxScore : null,
      sampleCount: block.effectiveSampleCount,
      teamSampleCount: block.teamEffectiveSampleCount,
      hasData,
      comparisonStatus: block.comparisonStatus,
      scoreStatus: status,
      scoreLabel: '总分',
      communicationPerformanceDimensions: block.items,
    },
  ]
}

/**
 * Combines the flat category with the block, whose sample and reception counts replace the flat
 * ones, even with null. Flat items come first and the summary row last.
 */
export function mergeCommunicationPerformance(answer: Raw, flat: CapabilityCategory, block: Raw) {
  const blockStatus = upper(block.status) || 'FAILED'
  // A block that is not AVAILABLE makes the overall result PARTIAL, even if the answer itself was
  // AVAILABLE. A block without a status counts as FAILED, which also leaves out the summary row.
  const status: string = blockStatus === 'AVAILABLE' ? answer.status || 'AVAILABLE' : 'PARTIAL'
  const category: CapabilityCategory = {
    ...flat,
    ...pick(
      block,
      'effectiveSampleCount',
      'periodReceptionCount',
      'teamEffectiveSampleCount',
      'teamPeriodReceptionCount',
    ),
    status,
    communicationPerformanceStatus: blockStatus,
    communicationPerformanceUnavailableReason: block.unavailableReason ?? null,
    communicationPerformance: block,
    communicationPerformanceDimensions: block.items ?? [],
    items: [...flat.items, ...summaryItem(block, blockStatus)],
  }
  // The answer's own status survives as legacyStatus, because status may have been lowered to
  // PARTIAL. Period and cutoff fall back to the flat category when the block has none.
  return {
    ...pick(block, 'startTime', 'endTime'),
    status,
    legacyStatus: answer.status,
    communicationPerformanceStatus: blockStatus,
    period: block.period ?? flat.period,
    cutoffTime: block.cutoffTime ?? flat.cutoffTime,
    categories: [category],
  }
}
