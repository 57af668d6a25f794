/** Field readers for diagnosis responses: a missing value reads as null, an invalid one throws. */
export function ensure(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message)
}

/**
 * Arrays are refused explicitly, since their `typeof` is 'object' too.
 */
export function readRecord(value: unknown, message: string): Record<string, any> {
  ensure(value && typeof value === 'object' && !Array.isArray(value), message)
  return value
}

/**
 * Blank text reads as null, but 0 becomes '0' and survives, because `??` replaces only null and
 * undefined.
 */
export const readText = (value: unknown) => String(value ?? '').trim() || null
export const readStatus = (value: unknown) => readText(value)?.toUpperCase() ?? ''

export function readId(value: unknown, label: string): string {
  const id = readText(value)
  ensure(id, `${label} 不能为空`)
  return id
}

/**
 * The type is tested first because `Number()` would turn true into 1 and [5] into 5. Numeric
 * strings are accepted.
 */
export function readScore(value: unknown, label: string): number | null {
  if (readText(value) === null) return null
  ensure(
    ['number', 'string'].includes(typeof value) && Number.isFinite(Number(value)),
    `${label} 不是有效数字`,
  )
  return Number(value)
}

/**
 * Null passes through, so callers that require a count must test for it.
 */
export function readCount(value: unknown, label: string): number | null {
  const count = readScore(value, label)
  ensure(count === null || (Number.isInteger(count) && count >= 0), `${label} 不是非负整数`)
  return count
}

/**
 * The tiny addition makes 1.005 round to 1.01; its binary form lies just below the half and would
 * give 1.
 */
export const round2 = (value: number) => Math.round((value + Number.EPSILON) * 100) / 100

export interface DiagnosisEvidence {
  audioId: string
  audioFileId: string
  beginTime: number
  endTime: number
  originalText: string
}

export function normalizeDiagnosisEvidences(
  list: unknown,
  { allowEmpty = false, maxItems = 5 } = {},
): DiagnosisEvidence[] {
  ensure(
    Array.isArray(list) && (allowEmpty || list.length) && list.length <= maxItems,
    '智能诊断维度证据必须为 1 至 5 条',
  )
  const seen = new Set<string>()
  return list.map(entry => {
    const raw = readRecord(entry, '智能诊断证据为空')
    const audioId = readId(raw.audioId, 'evidence.audioId')
    const audioFileId = readText(raw.audioFileId)
    const beginTime = readCount(raw.beginTime, 'evidence.beginTime')
    const endTime = readCount(raw.endTime, 'evidence.endTime')
    ensure(readText(raw.originalText), 'evidence.originalText 不能为空')
    // Times are compared with null because 0 is a valid position.
    ensure(audioFileId && beginTime !== null && endTime !== null, '智能诊断证据缺少录音播放定位')
    ensure(endTime >= beginTime, '智能诊断证据结束时间早于开始时间')
    const evidence = { audioId, audioFileId, beginTime, endTime, originalText: String(raw.originalText) }
    // Built from the normalized fields in a fixed order, so audio ids 7 and '7' give the same
    // identity. Evidences are duplicates only if all five fields agree.
    const identity = JSON.stringify(evidence)
    ensure(!seen.has(identity), '智能诊断证据重复')
    seen.add(identity)
    return evidence
  })
}
