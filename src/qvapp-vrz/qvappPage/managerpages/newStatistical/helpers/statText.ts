import { isEmpty, textOf } from '@/utils/looseFields'
import { decimalOf } from '@/utils/money'

/** At most two decimals and the unit. What is not a number stays as it is. */
export function amountText(value: unknown, unit: string, divisor = 1): string {
  if (isEmpty(value)) return ''
  const amount = decimalOf(value)?.div(divisor).round(2)
  return amount ? `${amount.eq(0) ? 0 : amount.toFixed()}${unit}` : String(value).trim()
}

export const formatWanYuan = (yuan: unknown) => amountText(yuan, '万元', 10_000)
export const formatDetailMoney = (yuan: unknown) => amountText(yuan, '万', 10_000)
export const formatAreaText = (area: unknown) => amountText(area, '㎡')

/** A percentage; "12.5%" reads as 12.5. */
export function normalizeRatio(ratio: unknown): number | null {
  const number = Number.parseFloat(textOf(ratio))
  return Number.isFinite(number) ? number : null
}

export const normalizeTrend = (trend: unknown) => textOf(trend).trim().toUpperCase()

export const ratioOrZero = (ratio: unknown) => normalizeRatio(ratio) ?? 0

export const stripRankTitle = (title: unknown, fallback = '') =>
  textOf(title || fallback)
    .replaceAll('来源排名', '')
    .replaceAll('排名', '')

/** The id at the end of a row key such as "12|34|56". */
export const lastIdSegment = (key: unknown) => textOf(key).split('|').at(-1)!.trim()
