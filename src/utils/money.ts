import Big from 'big.js'

/** An exact decimal; undefined for anything that is not a number. */
export function decimalOf(value: unknown): Big | undefined {
  try {
    return new Big(String(value ?? '').trim())
  } catch {
    return undefined
  }
}

/** "1,234,567.5"; a missing value reads "0". */
export const withCommas = (value: unknown) =>
  String(value || 0).replace(/\d+/, whole => whole.replace(/\B(?=(\d{3})+$)/g, ','))

/** "3,385,100元"; empty for a missing amount. */
export function yuanText(value: unknown, unit = '元'): string {
  const [whole, cents] = decimalOf(value)?.round(2).toFixed().split('.') ?? []
  if (!whole) return ''
  return `${withCommas(whole)}${cents ? `.${cents.padEnd(2, '0')}` : ''}${unit}`
}

/** "123.46万"; an empty or zero price stays as it is. */
export function wanText(value: unknown): string {
  const price = decimalOf(value)
  return price && !price.eq(0) ? `${price.div(10_000).toFixed(2)}万` : String(value ?? '')
}
