import { decoded } from '@/platform/pages/query'

/** A positive whole number as text, or ''. */
export function normalizeTargetUserId(value: unknown): string {
  if (typeof value === 'number') return Number.isSafeInteger(value) && value > 0 ? String(value) : ''
  const text = String(value ?? '').trim()
  return /^[1-9]\d*$/.test(text) ? text : ''
}

export const normalizeTargetUserName = (value: unknown) => decoded(String(value ?? '').trim()).trim()
