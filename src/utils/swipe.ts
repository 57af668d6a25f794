/** 1 for a swipe to the left (on to the next), -1 to the right, 0 for a move that is too short or too steep. */
export function swipeStep(dx: number, dy: number, { least = 50, slope = 1 } = {}): number {
  const [across, down] = [Math.abs(dx), Math.abs(dy)]
  return across < least || across <= down || across < slope * down ? 0 : -Math.sign(dx)
}
