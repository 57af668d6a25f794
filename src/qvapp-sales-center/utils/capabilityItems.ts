/** Capability records as the pages draw them, and which of them a view lists. */
import { listOf } from '@/qv-base/http/dataOf'
import { isBlank, isRecord } from '@/utils/looseFields'
import { check, isPositive, pick, upper, type Raw, textOrNull } from './checks'
import { dealMetricCodes, medicalCommunicationCodes, medicalDealMetricCodes } from './dealMetricCatalogue'

/**
 * The two views are told apart by this value. CapabilityCategory.type stays a plain string because
 * normalizeCapabilityCategory accepts whatever non-blank type the response sends.
 */
export type CapabilityCategoryType = 'COMMUNICATION' | 'DEAL'
export interface CapabilityItem {
  /**
   * Identity of a row, which need not equal its code: plain items take item.key before item.code,
   * while performance dimensions combine dimensionId and code.
   */
  key: string
  code: string
  label: string
  [field: string]: Raw
}
export interface CapabilityCategory {
  type: string
  label: string
  source: string
  items: CapabilityItem[]
  [field: string]: Raw
}

/**
 * Links the summary row to its dimensions: the row carries this as its code and each dimension
 * must carry it as parentCode, so changing it breaks the lookup in
 * selectCommunicationPerformanceDimensions.
 */
export const performanceCode = 'communication_performance'
/** Block statuses under which there is no performance row. */
export const withoutPerformance = ['DISABLED', 'SOURCE_UNAVAILABLE', 'FAILED']
export const performanceRow = {
  key: 'communication-performance',
  dimensionId: null,
  code: performanceCode,
  label: '沟通表现',
  shortLabel: '沟通表现',
  unit: '分',
  valueType: 'score',
  betterDirection: 'higher',
  versionGroups: [],
}

/** With `strictMessage`, an incomplete group is refused. */
export const normalizeVersionGroups = (
  groups: Raw,
  strictMessage = '',
  counts = ['individualSampleCount', 'teamSampleCount'],
) =>
  listOf(groups).map(group => {
    // Absent ids become null here, so the completeness test below can treat missing and blank ids
    // alike.
    const modelVersions = listOf(group?.modelVersions).map(version =>
      pick(version, 'modelId', 'modelVersion'),
    )
    // A group is complete with a config version and at least one model version, each naming both
    // its model and that model's version. The length test matters because every() is true for an
    // empty list.
    const isComplete =
      !isBlank(group?.configVersion) &&
      modelVersions.length &&
      modelVersions.every(one => !isBlank(one.modelId) && !isBlank(one.modelVersion))
    // An empty message switches the refusal off, so normalizeCapabilityItems keeps incomplete
    // groups, while validateDimension passes a message and throws on them.
    check(isComplete || !strictMessage, strictMessage)
    return { ...pick(group, 'configVersion', 'modelId', 'modelVersion', ...counts), modelVersions }
  })

export const normalizeCapabilityItems = (items: Raw): CapabilityItem[] =>
  listOf(items).map(item => {
    // The code is the one mandatory field, since key and label fall back to it below.
    check(!isBlank(item?.code), '能力维度缺少 code')
    return {
      ...pick(
        item,
        'unit',
        'valueType',
        'betterDirection',
        'value',
        'teamAverage',
        'difference',
        'maxScore',
        'sampleCount',
        'teamSampleCount',
        'comparisonStatus',
        'scoreStatus',
        'rawValue',
        'rawValueLabel',
        'scoreLabel',
        'schemeLabel',
      ),
      key: String(item.key || item.code),
      code: String(item.code),
      label: String(item.label || item.code),
      shortLabel: textOrNull(item.shortLabel),
      dimensionId: textOrNull(item.dimensionId),
      hierarchyLevel: 1,
      parentCode: null,
      parentLabel: null,
      hasData: item.hasData === true,
      updateTime: item.updateTime ?? item.updatedAt ?? null,
      versionGroups: normalizeVersionGroups(item.versionGroups),
    }
  })

const normalizeCapabilityInsights = (insights: Raw) =>
  listOf(insights).map(insight => {
    // The id is required because it also serves as the label when none is sent.
    check(!isBlank(insight?.id), '能力洞察缺少 id')
    return {
      ...pick(insight, 'classificationLabel', 'comparisonText', 'value', 'teamAverage'),
      id: String(insight.id),
      label: String(insight.label || insight.id),
      detailEnabled: insight.detailEnabled === true,
    }
  })

/**
 * Builds a category field by field, so a response field not named here is dropped. Copied fields
 * that are absent become null, whereas the enabling flag needs a literal true. One item without a
 * code or one insight without an id rejects the whole category.
 */
export function normalizeCapabilityCategory(category: Raw): CapabilityCategory {
  check(isRecord(category) && !isBlank(category.type), '能力分类缺少 type')
  return {
    ...pick(
      category,
      'status',
      'period',
      'startTime',
      'endTime',
      'cutoffTime',
      'totalValue',
      'teamTotalAverage',
      'maxScore',
      'maxScoreStatus',
      'comparisonStatus',
      'unavailableReason',
      'effectiveSampleCount',
      'periodReceptionCount',
      'teamEffectiveSampleCount',
      'teamPeriodReceptionCount',
      'scoreConfigStatus',
      'definitionVersion',
      'insightsStatus',
    ),
    type: String(category.type),
    label: String(category.label || category.type),
    source: category.source || 'CATEGORY',
    items: normalizeCapabilityItems(category.items),
    insights: normalizeCapabilityInsights(category.insights),
    allInsightsEnabled: category.allInsightsEnabled === true,
  }
}

export const isMedicalText = (value: unknown) => upper(value).startsWith('MEDICAL_')
/**
 * Either sign is enough: a source starting with MEDICAL_, or a single item whose code is in the
 * medical deal list, whatever its case.
 */
export const isMedicalCategory = (category: Raw) =>
  isMedicalText(category?.source) ||
  listOf(category?.items).some(item => medicalDealMetricCodes.includes(upper(item?.code)))

/**
 * Looks at three places in a raw answer: its metrics, its source reason and the categories inside
 * its source payload. The result decides labels and placeholders in validateDealCapability and
 * hasAnalyzedResult in validateDimension.
 */
export const isMedicalCapability = (answer: Raw): boolean =>
  listOf(answer?.metrics).some(metric => medicalDealMetricCodes.includes(metric?.code)) ||
  isMedicalText(answer?.sourceReason) ||
  listOf(answer?.sourcePayload?.categories).some(isMedicalCategory)

/**
 * All three parts must be present together. validateDimension relies on this to tell a full
 * current definition from a partial one, which it refuses.
 */
export const hasCurrentDefinition = (item: Raw) =>
  upper(item.definitionSource) === 'CURRENT_CONFIG' &&
  !isBlank(item.definitionConfigVersion) &&
  !isBlank(item.definitionModelId)

export function isScorableItem(item: Raw): boolean {
  // A missing weight is no obstacle, but one that is present has to be a positive number.
  if (!isBlank(item.weight) && !isPositive(item.weight)) return false
  // A row without a maximum counts only when marked definitionOnly. For example, { maxScore: 10 }
  // passes, { maxScore: 10, weight: -1 } fails, and an empty row fails.
  return isBlank(item.maxScore) ? item.definitionOnly === true : isPositive(item.maxScore)
}

/**
 * Picks one family of rows, in the order of the code lists and not of the input. A single medical
 * deal code selects the medical list; otherwise the standard one is tried. Communication rows are
 * returned when no deal row matched, and they alone must be scorable.
 */
export function selectCapabilityItems(items: Raw): CapabilityItem[] {
  const all = listOf(items)
  // Codes are uppercased for the lookup, and a later duplicate replaces an earlier one.
  const byCode = new Map(all.map(item => [upper(item.code), item]))
  const codes = medicalDealMetricCodes.some(code => byCode.has(code))
    ? medicalDealMetricCodes
    : dealMetricCodes
  // The empty array makes flatMap leave out a code that has no row, so no undefined entries reach
  // the list.
  const deals = codes.flatMap(code => byCode.get(code) ?? [])
  return deals.length
    ? deals
    : medicalCommunicationCodes
        .flatMap(code => all.find(item => item.code === code) ?? [])
        .filter(isScorableItem)
}

export function selectCommunicationPerformanceDimensions(
  items: Raw,
  isScorable = isScorableItem,
): CapabilityItem[] {
  // The summary row built by mergeCommunicationPerformance carries its dimensions in this field.
  // When it holds an array, even an empty one, that array is used; otherwise the given items are
  // searched themselves.
  const nested = listOf(items).find(item => item.code === performanceCode)?.communicationPerformanceDimensions
  // A dimension without a current definition can still be listed if validateDimension marked it
  // with hasAnalyzedResult. Callers may replace the scoring test, but not the level and parent
  // tests.
  return listOf(Array.isArray(nested) ? nested : items).filter(
    item =>
      item.hierarchyLevel === 2 &&
      item.parentCode === performanceCode &&
      (hasCurrentDefinition(item) || item.hasAnalyzedResult === true) &&
      isScorable(item),
  )
}
