import type { RhetoricContext, RhetoricDetail, RhetoricUser } from './api/rhetoric'

const contentLevel = 30
export const isContent = ({ rhetoricLevel }: RhetoricContext) => Number(rhetoricLevel) === contentLevel

/** The author, then the updaters. */
export const membersOf = (detail: RhetoricDetail | undefined): RhetoricUser[] =>
  [detail?.rhetoricInfoCreateByUser, ...(detail?.rhetoricInfoUpdateByUser ?? [])].flatMap(user =>
    user?.name ? [user] : [],
  )

/** Ids of the nodes below a folded node, at any depth. The nodes are in reading order. */
export function hiddenIds(nodes: readonly RhetoricContext[], folded: ReadonlySet<string>) {
  const hidden = new Set<string>()
  for (const { id, rhetoricParentId: parent } of nodes)
    if (parent && (folded.has(parent) || hidden.has(parent))) hidden.add(id)
  return hidden
}

export function ancestorsOf(nodes: readonly RhetoricContext[], index: number) {
  const ids: string[] = []
  let parent = nodes[index]?.rhetoricParentId
  for (let at = index - 1; at >= 0; at--) {
    if (nodes[at].id !== parent) continue
    ids.push(nodes[at].id)
    parent = nodes[at].rhetoricParentId
  }
  return ids
}

/** How many nodes fill a height in px. The estimate of each node's height errs on the low side. */
export function countToFill(nodes: readonly RhetoricContext[], height: number) {
  let count = 0
  for (let filled = 0; filled < height && count < nodes.length; count++)
    filled += 44 + 24 * Math.floor((nodes[count].rhetoricContext?.length ?? 0) / 26)
  return count
}

/** The node before the first one that begins below the line; -1 when all begin above it. */
export function readUpTo(tops: readonly number[], line: number) {
  const below = tops.findIndex(top => top > line)
  return below < 0 ? -1 : Math.max(0, below - 1)
}

/** Scroll events at the very end, and overscroll, send no read report. */
export const isScrollTracked = (offset: number, lastOffset: number, greatestOffset: number) =>
  offset >= 0 && offset + (offset > lastOffset ? 122 : 0) < greatestOffset
