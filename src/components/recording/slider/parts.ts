/** A track of `track` px that is cut into `count` parts. */
export function partOfOffset(offset: number, track: number, count: number): number | undefined {
  if (count <= 0) return undefined
  if (track <= 0) return 0
  if (offset >= track) return count
  // The tolerance keeps a part's own offset in that part.
  return Math.max(0, Math.floor((offset * count) / track + 1e-6))
}

export function offsetOfPart(part: unknown, track: number, count: number): number {
  const held = Math.max(0, Math.min(Math.round(Number(part)) || 0, count))
  return track <= 0 || count <= 0 ? 0 : (track / count) * held
}
