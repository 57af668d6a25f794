import type { BudgetRangeRow } from '@/api/vureDir'

const twoDecimals = (value: number) => Number(value.toFixed(2))

export function formatValue(value: unknown, unit = ''): number {
  if (typeof value !== 'number') return Number(value) || 0
  if (unit === '%') return twoDecimals(value)
  if (unit === 'min') return Math.round(value)
  return value > 1000 ? Math.floor(value) : value
}

const isUpRange = (max: unknown) => Number(max) >= 10000

/** One end of a range. Both ends are scaled by the maximum, so that they share a unit. */
function formatRange(value: unknown, max: unknown): string {
  const number = Number(value) || 0
  return String(isUpRange(max) ? twoDecimals(number / 10000) : number)
}

export const budgetRangeText = ({ min, max }: BudgetRangeRow) =>
  `${formatRange(min, max)}-${formatRange(max, max)}`
export const budgetUnit = ({ max }: BudgetRangeRow) => (isUpRange(max) ? '万元' : '元')
