import { numberOf } from '@/utils/looseFields'

/** "12.50%" for 0.125. */
export const rateText = (fraction: unknown) => `${(numberOf(fraction) * 100).toFixed(2)}%`

export const shareOf = (part: unknown, whole: unknown) =>
  numberOf(whole) ? numberOf(part) / numberOf(whole) : 0
