export const numberOf = (value: unknown) => Number(value) || 0

/** "1,234,567.5"; a missing value reads "0". */
export const withCommas = (value: unknown) =>
  String(value || 0).replace(/\d+/, whole => whole.replace(/\B(?=(\d{3})+$)/g, ','))

/** "12.50%" for 0.125. */
export const rateText = (fraction: unknown) => `${(numberOf(fraction) * 100).toFixed(2)}%`

export const shareOf = (part: unknown, whole: unknown) =>
  numberOf(whole) ? numberOf(part) / numberOf(whole) : 0
