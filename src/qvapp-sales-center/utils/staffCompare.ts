/*
 * Turns server answers about two staff members into rows with a left and a right side, plus totals
 * and a status. The deal comparison validates each side on its own, checks both against one time
 * window and then merges their metrics by code. The general comparison takes rows already paired
 * by the server and appends the communication performance row. The helpers at the end work on
 * finished rows and choose which are listed, how maxima read and who wins.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { normalizePositiveId } from '@/utils/ids'
import { isBlank, isRecord } from '@/utils/looseFields'
import {
  isScorableItem,
  normalizeVersionGroups,
  performanceRow,
  selectCommunicationPerformanceDimensions,
  withoutPerformance,
  type CapabilityCategory,
  type CapabilityItem,
} from './capabilityItems'
import { check, isNumber, isPositive, pick, upper, type Raw, textOrNull, numberOrNull } from './checks'
import { validateDealCapability } from './dealCapability'
import { dealMetricCodes, medicalDealMetricCodes } from './dealMetricCatalogue'
import { numberText } from './display'
import type { LoadStatus } from './loadState'

/** A capability item with a `left` and a `right` side. */
export type CompareRow = CapabilityItem
export interface Pair {
  leftUserId: string
  rightUserId: string
  period: string
}

function dealSide(metric: Raw, maxScore: number | null) {
  // A score counts only if the status is neither NO_DATA nor FAILED; otherwise the value is null
  // even when a score was sent.
  const hasData = !!metric && !['NO_DATA', 'FAILED'].includes(upper(metric.status)) && isNumber(metric.score)
  return {
    ...pick(metric, 'rawValue', 'normalizedValue'),
    value: hasData ? metric.score : null,
    maxScore,
    actualMaxScore: numberOrNull(metric?.maxScore),
    sampleCount: metric?.sampleCount ?? 0,
    participatesInScoring: metric?.participatesInScoring === true,
    status: metric?.status ?? 'NO_DATA',
    hasData,
    hasBusinessData: isNumber(metric?.rawValue) || isNumber(metric?.normalizedValue),
  }
}

/**
 * Rows follow the order of the code catalogue, not that of the answer. A code found on neither
 * side gives no row, and one found on a single side still gets both sides, the other without data.
 */
export function mergeDealRows(
  leftMetrics: Raw[],
  rightMetrics: Raw[],
  sameSchemeVersion: boolean | null,
): CompareRow[] {
  // One medical code on either side switches the whole comparison to the medical catalogue, so
  // codes outside it are left out.
  const isMedical = [...leftMetrics, ...rightMetrics].some(({ code }) =>
    medicalDealMetricCodes.includes(code),
  )
  return (isMedical ? medicalDealMetricCodes : dealMetricCodes).flatMap(code => {
    const [a, b] = [leftMetrics, rightMetrics].map(metrics => metrics.find(metric => metric.code === code))
    if (!a && !b) return []
    // When both sides have the metric, a common maximum needs the same scheme version and equal
    // maxima: 20 and 20 share 20, while 20 and 25 leave maxScore null on both sides.
    const isShared = isPositive(a?.maxScore) && (!b || (sameSchemeVersion && a.maxScore === b.maxScore))
    const [left, right] = [a, b].map(metric => dealSide(metric, isShared ? a.maxScore : null))
    const hasData = left.hasData && right.hasData
    // Always left minus right, which winnerOf relies on for the sign.
    const difference = sameSchemeVersion && hasData ? left.value - right.value : null
    return {
      ...pick(a ?? b, 'label', 'rawValueLabel', 'normalizedValueLabel', 'unit', 'betterDirection'),
      key: code,
      code,
      left,
      right,
      difference,
      hasData,
      sameSchemeVersion,
    }
  })
}

/**
 * Any total, score or business value makes the result at least PARTIAL. Without figures, the order
 * of the lists decides: DISABLED or UNCONFIGURED must hold for both sides, whereas one side is
 * enough for FAILED, INCOMPLETE or OBSERVING. One FAILED and one OBSERVING side therefore give
 * FAILED.
 */
function dealCompareStatus(sides: CapabilityCategory[], items: CompareRow[]): LoadStatus {
  const both = (status: string) => sides.every(side => side.status === status)
  const either = (status: string) => sides.some(side => side.status === status)
  const hasFigures =
    sides.some(side => side.totalScore !== null) ||
    items.some(row => [row.left, row.right].some(side => side.hasData || side.hasBusinessData))
  if (hasFigures) return both('AVAILABLE') ? 'READY' : 'PARTIAL'
  return (
    (['DISABLED', 'UNCONFIGURED'] as const).find(both) ??
    (['FAILED', 'INCOMPLETE', 'OBSERVING'] as const).find(either) ??
    (either('UNAVAILABLE') ? 'SOURCE_UNAVAILABLE' : 'EMPTY')
  )
}

export function validateDealCompare(answer: Raw, asked: Pair) {
  check(isRecord(answer) && answer.left && answer.right, '成交能力对比响应不完整')
  // Both ids are normalized before they are compared with the request, so asked must hold them in
  // that same form.
  const [leftUserId, rightUserId] = [answer.leftUserId, answer.rightUserId].map(normalizePositiveId)
  check(leftUserId && rightUserId, '成交能力对比响应包含无效员工 ID')
  check(leftUserId === asked.leftUserId, '成交能力对比左侧员工与请求不一致')
  check(rightUserId === asked.rightUserId, '成交能力对比右侧员工与请求不一致')
  const window = pick(answer, 'period', 'startTime', 'endTime', 'cutoffTime')
  check(!Object.values(window).some(isBlank), '成交能力对比响应缺少统一窗口')
  check(String(window.period) === asked.period, '成交能力对比周期与请求不一致')
  const sides = [answer.left, answer.right].map(side => validateDealCapability(side, window.period))
  // For the period ALL the two sides may start at different times, so the start check is skipped
  // in the loop and replaced by the one after it.
  const isAll = upper(window.period) === 'ALL'
  for (const side of sides) {
    check(isAll || side.startTime === String(window.startTime), '成交能力对比开始时间不一致')
    check(side.endTime === String(window.endTime), '成交能力对比结束时间不一致')
    check(side.cutoffTime === String(window.cutoffTime), '成交能力对比截止时间不一致')
  }
  const [left, right] = sides
  // The earlier of the two starts, compared as text, must be the start of the common window.
  check(
    !isAll || [left.startTime, right.startTime].sort()[0] === String(window.startTime),
    '成交能力对比全部周期起点不一致',
  )
  // Null means that a side names no version; mergeDealRows then withholds differences just as for
  // two different versions.
  const sameSchemeVersion =
    left.schemeVersionId && right.schemeVersionId ? left.schemeVersionId === right.schemeVersionId : null
  const items = mergeDealRows(left.metrics, right.metrics, sameSchemeVersion)
  const data = {
    ...window,
    leftUserId,
    rightUserId,
    left,
    right,
    leftStartTime: left.startTime,
    rightStartTime: right.startTime,
    leftTotal: left.totalScore,
    rightTotal: right.totalScore,
    sameSchemeVersion,
    items,
  }
  return { data, status: dealCompareStatus(sides, items) }
}

/**
 * Both sides must be present, even if they hold no data. The strict variant is used for the
 * dimensions inside the performance block.
 */
function compareDimension(item: Raw, isStrict = false): CompareRow {
  check(!isBlank(item?.code), '员工对比维度缺少 code')
  check(item.left && item.right, `员工对比维度 ${item.code} 缺少双侧结果`)
  return {
    ...item,
    key: String(item.key || item.code),
    label: item.label || item.name || item.code,
    dimensionId: textOrNull(item.dimensionId),
    difference: numberOrNull(item.difference),
    hasData: item.hasData === true,
    versionGroups: normalizeVersionGroups(
      item.versionGroups,
      isStrict ? '双员工沟通表现维度版本组不完整' : '',
      ['leftSampleCount', 'rightSampleCount'],
    ),
  }
}

/**
 * Returns a list of one row or none, so that the caller can spread it into the items.
 */
function performanceCompareRow(block: Raw): CompareRow[] {
  if (!block || withoutPerformance.includes(upper(block.status))) return []
  const maxScore = isPositive(block.maxScore) ? block.maxScore : null
  const [left, right] = ['left', 'right'].map(side => {
    const [value, sampleCount] = [
      block[`${side}Average`],
      block[`${side}CommunicationPerformanceSampleCount`],
    ]
    // An average without a positive sample count is dropped: 80 with 2 samples stays 80, and 80
    // with no count becomes null.
    const hasData = isPositive(sampleCount) && isNumber(value)
    return { value: hasData ? value : null, maxScore, sampleCount, hasData }
  })
  // A positive maximum keeps the row even if neither side has an average.
  if (!left.hasData && !right.hasData && !maxScore) return []
  const communicationPerformanceDimensions = listOf(block.dimensions).map(item =>
    compareDimension(item, true),
  )
  return [
    {
      ...performanceRow,
      ...pick(block, 'difference', 'comparisonStatus'),
      left,
      right,
      hasData: left.hasData && right.hasData,
      communicationPerformanceDimensions,
    },
  ]
}

export function validateStaffCompare(answer: Raw, asked: Pair) {
  check(isRecord(answer), '员工对比响应不完整')
  // The server may leave these fields blank, but a value it does send must equal the requested one
  // once turned into text.
  const matches = (['leftUserId', 'rightUserId', 'period'] as const).every(
    field => isBlank(answer[field]) || String(answer[field]) === asked[field],
  )
  check(matches, '员工对比响应与请求不一致')
  const items = listOf(answer.items).map(item => compareDimension(item))
  const performance = performanceCompareRow(answer.communicationPerformance)
  // With no other dimension, the performance average is the total.
  const onlyRow = items.length ? undefined : performance[0]
  return {
    leftTotal: answer.leftTotal ?? onlyRow?.left.value ?? null,
    rightTotal: answer.rightTotal ?? onlyRow?.right.value ?? null,
    performanceStatus: upper(answer.communicationPerformance?.status),
    items: [...items, ...performance],
    metrics: listOf(answer.metrics).map(item => compareDimension(item)),
  }
}

/** The left staff member's own item, shown until a right side is chosen. */
export const singleCompareRow = (item: CapabilityItem): CompareRow => ({
  ...item,
  left: { ...pick(item, 'value', 'maxScore', 'sampleCount'), hasData: item.hasData === true },
  right: { value: null, maxScore: item.maxScore, sampleCount: 0, hasData: false },
  difference: null,
  hasData: false,
  communicationPerformanceDimensions: listOf(item.communicationPerformanceDimensions).map(singleCompareRow),
})

/**
 * The left maximum wins, even when it is 0; the right one is used only if the left is null or
 * undefined.
 */
export const maxScoreOf = (row: CompareRow) => row.left.maxScore ?? row.right.maxScore
const isScorableRow = (row: CompareRow) => isScorableItem({ ...row, maxScore: maxScoreOf(row) })

/**
 * The second part selects from the full list, so rows of level 2 left out of the first part are
 * still available to it.
 */
export const listedRows = (rows: CompareRow[]) => [
  ...rows.filter(row => row.hierarchyLevel !== 2 && isScorableRow(row)),
  ...selectCommunicationPerformanceDimensions(rows, isScorableRow),
]

export function maximumLabel(left: number | null, right: number | null): string {
  // A left maximum of 0 reads as not scored if the right is 0 or null; a left null needs a right
  // null as well.
  if (!right && (left === 0 || (left === null && right === null))) return '不参与评分'
  return left === right || right === null ? `总分 ${left}` : `满分 ${numberText(left)} | ${right}`
}

export function winnerOf(row: Raw): 'left' | 'right' | null {
  const difference = numberOrNull(row.difference)
  // Null and 0 both end here, so a tie has no winner.
  if (!row.hasData || !difference) return null
  // With LOWER, a difference of -1 means the left side has the smaller value and wins. Any other
  // direction, including a blank one, favors the larger value.
  return (upper(row.betterDirection) === 'LOWER' ? difference < 0 : difference > 0) ? 'left' : 'right'
}
