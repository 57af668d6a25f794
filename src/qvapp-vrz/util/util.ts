/** Number and day-count texts of the sales module. */

/** "1,234", and from ten thousand on "1.2w". A missing value reads "0". */
export function formatBigNumber(value: number | string | null | undefined): string {
  const number = Number(value)
  if (!number) return '0'
  if (number > 9999) return `${(number / 10_000).toFixed(1)}w`
  if (number < -9999) return `-${Math.floor(-number / 1000) / 10}w`
  return String(value).replace(/^(-?\d)(\d{3})(?!\d)/, '$1,$2')
}

const factors: Record<string, number> = {
  s: 1,
  t: 10,
  h: 100,
  k: 1e3,
  m: 1e4,
  tm: 1e5,
  hm: 1e6,
  km: 1e7,
  mm: 1e8,
}

export const divideByUnit = (value: number | string | null = 0, unit = 's', suffix = ''): string =>
  `${(Number(value) || 0) / (factors[unit] ?? 1)}${suffix}`

const dayCountWords = {
  overdue: ['今日回收', '天后回收'],
  follow: ['今日待跟进', '天前待跟进'],
  futureOverdue: ['今日逾期', '天后逾期'],
}

export function dayCountText(days: number | string | null = 0, kind: keyof typeof dayCountWords = 'overdue') {
  const [today, later] = dayCountWords[kind] ?? dayCountWords.overdue
  return Number(days) > 0 ? `${Number(days)}${later}` : today
}

/** Draws the image clipped to a circle; (x, y) is the corner of the square around it. */
export function drawRoundImage(
  context: CanvasRenderingContext2D,
  image: CanvasImageSource,
  x: number,
  y: number,
  radius: number,
): void {
  context.save()
  context.beginPath()
  context.arc(x + radius, y + radius, radius, 0, 2 * Math.PI)
  context.clip()
  context.drawImage(image, x, y, 2 * radius, 2 * radius)
  context.restore()
}

/** Deletes empty texts, null, undefined and NaN in place; 0 and false stay. */
export function removeEmptyFields<T extends object>(record: T): T {
  for (const [key, value] of Object.entries(record))
    if (!value && value !== 0 && value !== false) delete record[key as keyof T]
  return record
}
