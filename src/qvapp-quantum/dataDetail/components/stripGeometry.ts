/** The arithmetic of the period strip: seven slots, with the marker over the fourth. */
export const columnWidthOf = (stripWidth: number) => Math.floor(stripWidth / 7) + 0.5

/** The column that the strip settles on. */
export const snappedColumn = (offset: number, colWidth: number, count: number) =>
  Math.max(0, Math.min(count - 1, Math.round(offset / colWidth)))

export function isNearRightEnd(offset: number, stripWidth: number, count: number, rightSpacer: number) {
  const maxOffset = Math.max(0, (3 + count + rightSpacer) * columnWidthOf(stripWidth) - stripWidth)
  return offset >= maxOffset - 10
}

/** Heights in percent of the largest count. */
export function barHeights(counts: unknown[]) {
  const numbers = counts.map(count => Math.max(0, Number(count) || 0))
  const maxNum = Math.max(0, ...numbers) || 100
  return numbers.map(count => Number(((100 * count) / maxNum).toFixed(2)))
}
