/** A consultant's id as a route may carry it: a whole number above 0, as text; anything else is none. */
export function normalizeConsultantId(value: unknown): string {
  if (typeof value === 'number') return Number.isSafeInteger(value) && value > 0 ? String(value) : ''
  const text = String(value ?? '').trim()
  return /^[1-9]\d*$/.test(text) ? text : ''
}
