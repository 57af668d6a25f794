/*
 * Validates a deal capability answer and turns it into a category with metrics, insights and items
 * to draw. validateDealCapability checks the statuses, period and times first, then passes each
 * metric through validateDealMetric, and only then derives insights from the checked metrics. The
 * first broken rule throws. Standard and medical answers follow the same path but differ in label,
 * source and the codes used for placeholders. Gaps are filled with marked placeholders, while the
 * metrics field keeps just what was received.
 */
import { isBlank, isRecord } from '@/utils/looseFields'
import { isMedicalCapability, type CapabilityCategory, type CapabilityItem } from './capabilityItems'
import {
  check,
  isNumber,
  optionalCount,
  optionalId,
  optionalNumber,
  pick,
  upper,
  type Raw,
  numberOrNull,
} from './checks'
import { dealMetricCatalogue, dealMetricCodes, medicalDealMetricCodes } from './dealMetricCatalogue'
import { signedText } from './display'

/**
 * A metric in one of these states gets no insight, even if it carries a number. The list also
 * feeds the accepted statuses below, so an addition here widens validation too.
 */
export const withoutValue = ['NO_DATA', 'OBSERVING', 'INCOMPLETE', 'FAILED']
const statuses = ['AVAILABLE', 'PARTIAL', 'UNAVAILABLE', 'UNCONFIGURED', 'DISABLED', ...withoutValue]
const scoreConfigStatuses = [...statuses, 'CONFIGURED', 'ENABLED', 'ACTIVE', 'INVALID']
const factsStatuses = [...statuses, 'READY']

/**
 * Takes label, unit and direction from the catalogue and figures from the response. Code and
 * status are uppercased first, so their case in the response does not matter.
 */
function validateDealMetric(metric: Raw): CapabilityItem {
  check(isRecord(metric), '成交能力指标为空')
  const code = upper(metric.code)
  const status = upper(metric.status)
  // Must precede the catalogue lookup below, which would otherwise spread undefined and give a row
  // without label or unit.
  check(code in dealMetricCatalogue, '成交能力指标编码不受支持')
  check(statuses.includes(status), '成交能力指标状态不受支持')
  const maxScore = optionalNumber(metric.maxScore, '满分')
  check(typeof metric.participatesInScoring === 'boolean', '成交能力指标缺少参与评分状态')
  // Scoring and a positive maximum must go together. A maximum of 20 with participatesInScoring
  // false throws; a missing maximum becomes 0 through Number(null) and so requires false.
  check(Number(maxScore) > 0 === metric.participatesInScoring, '成交能力指标满分与参与评分状态不一致')
  // Blank figures become null and malformed ones throw. Counts must also be whole and not
  // negative.
  const figures = {
    sampleCount: optionalCount(metric.sampleCount, '样本数'),
    rawValue: optionalNumber(metric.rawValue, '原始值'),
    normalizedValue: optionalNumber(metric.normalizedValue, '标准化值'),
    score: optionalNumber(metric.score, '得分'),
    teamRawAverage: optionalNumber(metric.teamRawAverage, '团队原始值均值'),
    teamNormalizedAverage: optionalNumber(metric.teamNormalizedAverage, '团队标准化值均值'),
    teamAverage: optionalNumber(metric.teamAverage, '团队得分均值'),
    teamSampleCount: optionalCount(metric.teamSampleCount, '团队样本数'),
    teamMemberCount: optionalCount(metric.teamMemberCount, '团队有效成员数'),
  }
  const { score, teamAverage } = figures
  // Comparison uses scores, not raw values, so a faster or slower cycle needs no special case. A
  // score equal to the team average is BETTER: 8 against 8 gives BETTER, 7 against 8 WORSE, and a
  // missing side null.
  return {
    ...dealMetricCatalogue[code],
    ...figures,
    key: code,
    code,
    status,
    scoreStatus: status,
    value: score,
    maxScore,
    participatesInScoring: metric.participatesInScoring,
    hasData: ['AVAILABLE', 'PARTIAL'].includes(status) && score !== null,
    comparisonStatus:
      score === null || teamAverage === null ? null : score >= teamAverage ? 'BETTER' : 'WORSE',
    versionGroups: [],
  }
}

/**
 * Placeholders go through validateDealMetric to get the same shape as real rows. A zero maximum
 * has to be paired with participatesInScoring false, or the consistency check would throw.
 */
const dealMetricPlaceholders = (isMedical: boolean) =>
  (isMedical ? medicalDealMetricCodes : dealMetricCodes).map(code => ({
    ...validateDealMetric({
      code,
      status: 'NO_DATA',
      maxScore: 0,
      participatesInScoring: false,
      sampleCount: 0,
    }),
    displayPlaceholder: true,
  }))

/**
 * Compares a metric with the team in its natural unit. DEAL_COUNT uses the normalized value and
 * the 月均 prefix; other metrics use the raw value. Returns null when the status rules out a value
 * or none is numeric.
 */
export function buildDealInsight(metric: Raw) {
  if (!metric || withoutValue.includes(upper(metric.status))) return null
  const isCount = metric.code === 'DEAL_COUNT'
  const value = numberOrNull(isCount ? metric.normalizedValue : metric.rawValue)
  if (value === null) return null
  const teamAverage = numberOrNull(isCount ? metric.teamNormalizedAverage : metric.teamRawAverage)
  const unit = isCount ? '个' : (metric.unit ?? '')
  const difference = teamAverage === null ? null : value - teamAverage
  // The sign is turned where lower is better, so positive means ahead of the team. A cycle of 12
  // days against 15 gives a difference of -3 and an advantage of 3, hence 相对优势. No team average
  // gives zero and no classification.
  const advantage = (difference ?? 0) * (metric.betterDirection === 'lower' ? -1 : 1)
  const [classification, classificationLabel] =
    advantage > 0 ? ['ADVANTAGE', '相对优势'] : advantage < 0 ? ['IMPROVEMENT', '待提升'] : [null, null]
  // The text shows the untouched difference, so the example above reads 较团队 -3天 although it is an
  // advantage. The impact is the size of the gap without its direction.
  return {
    id: `deal-${metric.code}`,
    code: metric.code,
    label: metric.insightLabel || metric.label,
    classification,
    classificationLabel,
    comparisonText: difference === null ? null : `较团队 ${signedText(difference)}${unit}`,
    value,
    teamAverage,
    unit,
    valuePrefix: isCount ? '月均' : '',
    impact: Math.abs(advantage),
    detailEnabled: false,
    status: metric.status,
  }
}

function buildDealInsights(metrics: CapabilityItem[]) {
  // Metrics without an insight stay in the map as null, so they get a placeholder below and do not
  // count as enabled.
  const found = new Map(metrics.map(metric => [metric.code, buildDealInsight(metric)]))
  const isMedical =
    metrics.some(({ code }) => upper(code).startsWith('BEAUTY_')) ||
    medicalDealMetricCodes.some(code => found.get(code))
  // Holds the same fields as a real insight, with a distinct id and a flag that marks it as
  // filler.
  const placeholder = (code: string) => ({
    ...pick({}, 'classification', 'classificationLabel', 'comparisonText', 'value', 'teamAverage'),
    id: `deal-${code}-placeholder`,
    code,
    label: dealMetricCatalogue[code].insightLabel,
    unit: dealMetricCatalogue[code].unit,
    valuePrefix: '',
    impact: 0,
    detailEnabled: false,
    status: 'NO_DATA',
    displayPlaceholder: true,
  })
  // The code list sets order and length: each listed code yields its insight or a placeholder, and
  // insights outside the chosen list are left out. The enabling flag looks at real insights alone.
  return {
    insights: (isMedical ? medicalDealMetricCodes : dealMetricCodes).map(
      code => found.get(code) ?? placeholder(code),
    ),
    allInsightsEnabled: [...found.values()].some(Boolean),
  }
}

/**
 * Pass expectedPeriod to make sure the answer belongs to the current request; without it the
 * period is not compared.
 */
export function validateDealCapability(answer: Raw, expectedPeriod?: string): CapabilityCategory {
  check(isRecord(answer), '成交能力响应为空')
  // A missing field becomes an empty string. That fails the required status checks but passes for
  // factsStatus and teamReferenceStatus, which are optional.
  const [status, capabilityStatus, scoreConfigStatus, factsStatus, period, reference] = [
    'status',
    'capabilityStatus',
    'scoreConfigStatus',
    'factsStatus',
    'period',
    'teamReferenceStatus',
  ].map(field => upper(answer[field]))
  check(statuses.includes(status), '成交能力结果状态不受支持')
  check(statuses.includes(capabilityStatus), '成交能力的能力状态不受支持')
  check(status === capabilityStatus, '成交能力结果状态不一致')
  check(scoreConfigStatuses.includes(scoreConfigStatus), '成交能力评分配置状态不受支持')
  check(!factsStatus || factsStatuses.includes(factsStatus), '成交能力事实状态不受支持')
  check(!expectedPeriod || period === upper(expectedPeriod), '成交能力响应周期与当前请求不一致')
  check(!isBlank(answer.startTime), '成交能力响应缺少开始时间')
  check(!isBlank(answer.endTime), '成交能力响应缺少结束时间')
  check(!isBlank(answer.cutoffTime), '成交能力响应缺少截止时间')
  check(Array.isArray(answer.metrics), '成交能力响应缺少指标列表')
  const metrics = (answer.metrics as Raw[]).map(validateDealMetric)
  // Runs on uppercased codes, so 'deal_rate' and 'DEAL_RATE' collide. Without it the insight map
  // would silently keep the last duplicate.
  check(new Set(metrics.map(({ code }) => code)).size === metrics.length, '成交能力响应包含重复指标')
  const fields = {
    schemeId: optionalId(answer.schemeId, '方案 ID'),
    schemeVersionId: optionalId(answer.schemeVersionId, '方案版本 ID'),
    schemeVersion: optionalCount(answer.schemeVersion, '方案版本'),
    definitionVersion: optionalCount(answer.definitionVersion, '定义版本'),
    totalScore: optionalNumber(answer.totalScore, '总分'),
    teamTotalAverage: optionalNumber(answer.teamTotalAverage, '团队总分均值'),
    teamMemberCount: optionalCount(answer.teamMemberCount, '团队有效成员数'),
  }
  check(
    ['', 'AVAILABLE', 'PARTIAL', 'NO_DATA', 'UNAVAILABLE'].includes(reference),
    '成交能力团队参照状态不受支持',
  )
  // One team average, total or per metric, is enough to infer AVAILABLE when the answer names no
  // team reference status.
  const hasTeam = fields.teamTotalAverage !== null || metrics.some(metric => isNumber(metric.teamAverage))
  const isMedical = isMedicalCapability(answer)
  // With no metrics at all, items holds placeholders but metrics stays empty, so readers can tell
  // the two apart. A stated team reference status takes precedence over the inferred one.
  return {
    ...pick(
      answer,
      'snapshotId',
      'sourceReason',
      'sourcePayload',
      'observationStartTime',
      'observationEndTime',
    ),
    ...fields,
    ...buildDealInsights(metrics),
    type: 'DEAL',
    label: isMedical ? '医美成交能力' : '成交能力',
    source: isMedical ? 'MEDICAL_CAPABILITY' : 'DEAL_CAPABILITY',
    status,
    capabilityStatus,
    scoreConfigStatus,
    factsStatus: factsStatus || null,
    unavailableReason: answer.unavailableReason ?? answer.sourceReason ?? null,
    period,
    startTime: String(answer.startTime),
    endTime: String(answer.endTime),
    cutoffTime: String(answer.cutoffTime),
    totalValue: fields.totalScore,
    teamReferenceStatus: reference || (hasTeam ? 'AVAILABLE' : 'UNAVAILABLE'),
    metrics,
    items: metrics.length ? metrics : dealMetricPlaceholders(isMedical),
  }
}
