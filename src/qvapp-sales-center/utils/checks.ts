/** Building blocks for validating responses. A failed check throws an error whose message is shown. */

import { isBlank } from '@/utils/looseFields'

/** A response that has not been validated yet. */
export type Raw = any

/**
 * The assertion signature narrows types after the call. Plain truthiness is tested, so 0 and an
 * empty string fail as well.
 */
export function check(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message)
}

/**
 * Numeric strings count as numbers, so '12.5' passes. The type test keeps out booleans and arrays,
 * which Number() would convert, and isFinite refuses NaN and Infinity.
 */
export const isNumber = (value: unknown): boolean =>
  ['number', 'string'].includes(typeof value) && !isBlank(value) && Number.isFinite(Number(value))
export const upper = (value: unknown) =>
  String(value ?? '')
    .trim()
    .toUpperCase()
export const textOrNull = (value: unknown) => (isBlank(value) ? null : String(value))
export const numberOrNull = (value: unknown) => (isNumber(value) ? Number(value) : null)
/**
 * Text that is not numeric becomes null, then 0, and so is not positive.
 */
export const isPositive = (value: unknown) => (numberOrNull(value) ?? 0) > 0

/** Copies the named fields; an absent one becomes null. */
export const pick = <K extends string>(source: Raw, ...keys: K[]) =>
  Object.fromEntries(keys.map(key => [key, source?.[key] ?? null])) as Record<K, Raw>

/**
 * Blank input yields null, but a present value such as 'abc' throws, so bad data is not mistaken
 * for missing data.
 */
export function optionalNumber(value: unknown, label: string) {
  check(isBlank(value) || isNumber(value), `${label}不是有效数值`)
  return numberOrNull(value)
}

export function requiredCount(value: unknown, label: string): number {
  // '3' is accepted and returned as 3, while 2.5, -1 and integers beyond the safe range throw.
  check(isNumber(value) && Number.isSafeInteger(Number(value)) && Number(value) >= 0, `${label}不是有效计数`)
  return Number(value)
}

export const optionalCount = (value: unknown, label: string) =>
  isBlank(value) ? null : requiredCount(value, label)

export function optionalId(value: unknown, label: string) {
  check(value == null || ['string', 'number'].includes(typeof value), `${label}无效`)
  return textOrNull(value)
}

export function isPermissionDenied(failure: Raw): boolean {
  // Reads the first status that is not null or undefined; with none, Number gives NaN, which
  // matches neither code.
  const status = Number(failure?.statusCode ?? failure?.status ?? failure?.response?.status)
  const code = upper(failure?.code ?? failure?.response?.data?.code)
  // Any one signal suffices: status, code or message. In the last pattern a comma or full stop
  // between 无 and 访问权限 prevents a match, so the two must belong to one clause.
  return (
    [401, 403].includes(status) ||
    ['401', '403', 'UNAUTHORIZED', 'FORBIDDEN', 'PERMISSION_DENIED'].includes(code) ||
    /^(无权|暂无权限)|无[^，。]*访问权限/.test(String(failure?.msg || failure?.message || ''))
  )
}
