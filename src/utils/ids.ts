/** Services send the same id as a number or as a text. A missing id equals nothing. */
export const sameId = (one: unknown, other: unknown): boolean =>
  one !== undefined && one !== null && one !== '' && String(one) === String(other ?? '')
