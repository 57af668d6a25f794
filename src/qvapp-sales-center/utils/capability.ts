/** Turns capability responses into load states. */
import { failureText } from '@/qv-base/http/failure'
import { isRecord } from '@/utils/looseFields'
import {
  isMedicalCategory,
  isMedicalText,
  normalizeCapabilityCategory,
  normalizeCapabilityItems,
  type CapabilityCategory,
} from './capabilityItems'
import { isNumber, pick, upper, type Raw } from './checks'
import { mergeCommunicationPerformance, validateCommunicationPerformance } from './communicationPerformance'
import { validateDealCapability } from './dealCapability'
import { medicalCommunicationCodes } from './dealMetricCatalogue'
import { numberText } from './display'
import type { LoadState, LoadStatus } from './loadState'

/**
 * The common shape that the differing responses are brought into before a load status is chosen.
 * The status is null when the answer was not an object.
 */
export interface CapabilityProjection {
  status: string | null
  categories: CapabilityCategory[]
  [field: string]: Raw
}
export type CapabilityLoadState = LoadState<CapabilityProjection>

/**
 * Wraps an answer that lists its items at the top level into a single category. The items are
 * normalized on their own and set last, so they replace whatever the category normalizer put
 * there.
 */
const buildLegacyCommunicationCategory = (answer: Raw): CapabilityCategory => ({
  ...normalizeCapabilityCategory({
    ...pick(answer, 'status', 'period', 'cutoffTime', 'totalValue', 'scoreConfigStatus', 'definitionVersion'),
    teamTotalAverage: answer.teamTotalAverage,
    type: 'COMMUNICATION',
    label: '沟通能力',
    source: 'LEGACY_FLAT',
  }),
  items: normalizeCapabilityItems(answer.items),
})

/**
 * Content is not the same as data: an item with hasData false makes a category worth showing, but
 * does not make the load READY.
 */
const hasContent = (flat: CapabilityCategory) => flat.items.length > 0 || isNumber(flat.totalValue)
const hasData = (category: CapabilityCategory) =>
  isNumber(category.totalValue) || category.items.some(item => item.hasData)
const sourceOf = (answer: Raw) =>
  pick(answer, 'status', 'sourceReason', 'factVersion', 'sourceDefinitionVersion', 'period', 'cutoffTime')
/**
 * Stands in for a performance block that failed its check. It has no type, by which projectMedical
 * tells it from a block that can be shown as a category.
 */
const failedBlock = (refusal: unknown) => ({
  status: 'FAILED',
  unavailableReason: failureText(refusal, '沟通表现投影不可用'),
})

function projectMedical(answer: Raw): CapabilityProjection {
  const categories = (answer.sourcePayload.categories as Raw[]).map(normalizeCapabilityCategory)
  const flat = { ...buildLegacyCommunicationCategory(answer), source: 'MEDICAL_COMMUNICATION' }
  // Marks known medical dimensions without a maximum score, which communicationNotice later
  // explains as not yet configured.
  flat.items = flat.items.map(item => ({
    ...item,
    definitionOnly: medicalCommunicationCodes.includes(item.code) && item.maxScore === null,
  }))
  let block: Raw
  try {
    if (answer.communicationPerformance)
      block = validateCommunicationPerformance(answer.communicationPerformance, answer)
  } catch (refusal) {
    block = failedBlock(refusal)
  }
  // The flat values lead and the block is merged into them. Without flat values a valid block
  // becomes a category itself, while a failed one adds none and shows only in the status.
  if (hasContent(flat))
    categories.push(block ? mergeCommunicationPerformance(answer, flat, block).categories[0] : flat)
  else if (block?.type) categories.push(block)
  // The order of the spreads matters: a failed or unavailable block overrides the answer's own
  // status with PARTIAL, even if that was AVAILABLE.
  return {
    ...sourceOf(answer),
    ...pick(answer, 'startTime', 'endTime'),
    ...(['FAILED', 'SOURCE_UNAVAILABLE'].includes(block?.status) && { status: 'PARTIAL' }),
    communicationPerformanceStatus: block?.status ?? null,
    categories,
  }
}

function projectPerformance(answer: Raw): CapabilityProjection {
  const flat = buildLegacyCommunicationCategory(answer)
  let block: CapabilityCategory
  try {
    block = validateCommunicationPerformance(answer.communicationPerformance, answer)
  } catch (refusal) {
    // A bad block is fatal only if there is nothing else to show; otherwise it is merged as a
    // failed one beside the flat values.
    if (!hasContent(flat)) throw refusal
    return mergeCommunicationPerformance(answer, flat, failedBlock(refusal))
  }
  if (hasContent(flat)) return mergeCommunicationPerformance(answer, flat, block)
  return {
    ...pick(block, 'status', 'period', 'startTime', 'endTime', 'cutoffTime'),
    legacyStatus: answer.status,
    communicationPerformanceStatus: block.status,
    categories: [block],
  }
}

/**
 * The order of the tests decides. An answer with both source categories and a performance block
 * goes to projectMedical, which handles the block too.
 */
function project(answer: Raw): CapabilityProjection {
  if (!isRecord(answer)) return { status: null, period: null, cutoffTime: null, categories: [] }
  if (Array.isArray(answer.sourcePayload?.categories)) return projectMedical(answer)
  if (answer.communicationPerformance) return projectPerformance(answer)
  return {
    ...sourceOf(answer),
    categories: Array.isArray(answer.categories)
      ? answer.categories.map(normalizeCapabilityCategory)
      : [buildLegacyCommunicationCategory(answer)],
  }
}

export function applyCapabilityAnswer(
  state: CapabilityLoadState,
  requestId: number,
  answer: unknown,
): CapabilityLoadState {
  // Comes before project(), which may throw, so an outdated answer can neither replace the state
  // nor raise an error.
  if (requestId !== state.requestId) return state
  const data = project(answer)
  const status = upper(data.status)
  const anyData = data.categories.some(hasData)
  const settled = (status: LoadStatus) => ({ ...state, status, data, error: '' })
  if (status === 'SOURCE_UNAVAILABLE' || status === 'DISABLED' || status === 'PARTIAL') return settled(status)
  // Covers a missing or unknown status as well: a null answer has no categories and settles as
  // EMPTY.
  if (status !== 'FAILED') return settled(anyData ? 'READY' : 'EMPTY')
  // A failure of the medical source keeps what was delivered. Any other failure ends as ERROR and
  // drops the data, even if items came with it.
  if (data.categories.some(isMedicalCategory) || isMedicalText(data.sourceReason))
    return settled(anyData ? 'PARTIAL' : 'SOURCE_UNAVAILABLE')
  return { ...state, status: 'ERROR', data: null, error: '沟通表现结果暂不可用' }
}

/**
 * A status without an entry, such as AVAILABLE, counts as READY.
 */
const dealLoadStatuses: Record<string, LoadStatus> = {
  DISABLED: 'DISABLED',
  UNCONFIGURED: 'UNCONFIGURED',
  UNAVAILABLE: 'SOURCE_UNAVAILABLE',
  NO_DATA: 'EMPTY',
  OBSERVING: 'OBSERVING',
  INCOMPLETE: 'INCOMPLETE',
  PARTIAL: 'PARTIAL',
  FAILED: 'EMPTY',
}

export function applyDealCapabilityAnswer(
  state: LoadState<CapabilityCategory>,
  requestId: number,
  answer: unknown,
): LoadState<CapabilityCategory> {
  if (requestId !== state.requestId) return state
  // Throws when the response is malformed or its period differs from the one in the state, so
  // callers have to handle a failure.
  const data = validateDealCapability(answer, state.period)
  const isSourceDown =
    data.status === 'FAILED' && (isMedicalText(data.source) || isMedicalText(data.sourceReason))
  return {
    ...state,
    data,
    error: '',
    status: isSourceDown ? 'SOURCE_UNAVAILABLE' : (dealLoadStatuses[data.status] ?? 'READY'),
  }
}

/**
 * A text supplied with the item wins. Otherwise 5 against a team average of 3.5 gives '高于团队
 * +1.5分', with 分 used when the item has no unit. An empty string means that no comparison can be
 * made.
 */
export function comparisonText(item: Raw, isDeal = false): string {
  if (item.comparisonText) return item.comparisonText
  if (isDeal || !item.hasData || !isNumber(item.value) || !isNumber(item.teamAverage)) return ''
  // A count that was not sent does not prevent the comparison, but a count of 0 does.
  if (item.teamSampleCount != null && !(item.teamSampleCount > 0)) return ''
  const status = upper(item.comparisonStatus)
  if (status === 'EQUAL') return '与团队持平'
  const difference = item.value - item.teamAverage
  // Equal numbers without the EQUAL status yield no text, as do scales that can't be compared.
  if (!difference || ['MIXED_SCALE', 'NOT_COMPARABLE'].includes(status)) return ''
  return `${difference > 0 ? '高于团队 +' : '低于团队 -'}${numberText(Math.abs(difference))}${item.unit || '分'}`
}

export const performanceEmptyTexts: Record<string, string> = {
  SOURCE_UNAVAILABLE: '沟通表现来源暂不可用',
  DISABLED: '项目未启用沟通表现',
  NO_DATA: '该周期暂无沟通表现数据',
  FAILED: '沟通表现结果加载失败',
}

/**
 * Unconfigured scoring is reported before any load problem. Without items there is no notice,
 * since the other texts speak of data that is still shown.
 */
export function communicationNotice(items: Raw[], status: string): string {
  if (items.some(item => item.definitionOnly)) return '当前项目尚未配置能力评分，保留能力维度，暂无评分数据'
  if (!items.length) return ''
  if (status === 'FAILED') return '沟通表现加载失败，已展示其它可用的沟通能力数据'
  return status === 'SOURCE_UNAVAILABLE' ? '沟通表现来源暂不可用，已展示其它可用的沟通能力数据' : ''
}

/**
 * Partial because states such as READY need no explanation; a lookup can therefore return
 * undefined.
 */
export const dealStateTexts: Partial<Record<LoadStatus, string>> = {
  EMPTY: '该周期暂无成交能力数据',
  PARTIAL: '部分指标暂无数据',
  UNCONFIGURED: '项目尚未配置成交能力评分',
  OBSERVING: '仍在观察期，样本足够后生成评分',
  INCOMPLETE: '成交数据不完整，暂无法评分',
  SOURCE_UNAVAILABLE: '成交数据来源暂不可用',
  FAILED: '成交能力计算失败',
  UNAUTHORIZED: '无权查看成交能力',
}
