/** A form field's value as read-only text; "-" when there is none. Records have no text. */
export const fieldDisplayText = (value: unknown): string =>
  [value]
    .flat()
    .filter(one => one !== undefined && typeof one !== 'object')
    .join('、') || '-'
