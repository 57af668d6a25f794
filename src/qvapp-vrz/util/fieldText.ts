/** A form field's value as read-only text; "-" when there is none. */
export const fieldDisplayText = (value: unknown): string =>
  (Array.isArray(value) ? value.join('、') : String(value ?? '')) || '-'
