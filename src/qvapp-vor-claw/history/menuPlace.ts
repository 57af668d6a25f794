/** Where the 120 x 96 px action menu opens for a tap, inside a window of the given size. */
export function menuPlace(tap: { x?: number; y?: number }, width = 375, height = 667) {
  const { x = width - 50, y = 100 } = tap
  const left = Math.min(Math.max(x - 60, 12), width - 132)
  const top = height - (y + 8) < 108 ? y - 104 : y + 8
  return { left: `${left}px`, top: `${top}px` }
}
