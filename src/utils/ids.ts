/** An id as text; null for whatever is no positive whole number. */
export function normalizePositiveId(value: unknown): string | null {
  if (typeof value === 'number') return Number.isSafeInteger(value) && value > 0 ? String(value) : null
  const text = String(value ?? '').trim()
  return /^[1-9]\d*$/.test(text) ? text : null
}

/** Services send the same id as a number or as a text. A missing id equals nothing. */
export const sameId = (one: unknown, other: unknown): boolean =>
  one !== undefined && one !== null && one !== '' && String(one) === String(other ?? '')
