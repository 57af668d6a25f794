import type { Id, TreeNode } from '../../util/api/records'

/** Servers send an id as a number in one place and as text in another. */
export const chosenSet = (ids: readonly Id[]): ReadonlySet<string> => new Set(ids.map(String))

export const isChosen = (chosen: ReadonlySet<string>, node: TreeNode) => chosen.has(String(node.id))

export const areAllChosen = (chosen: ReadonlySet<string>, nodes: readonly TreeNode[]) =>
  nodes.length > 0 && nodes.every(node => isChosen(chosen, node))

/** Adds the nodes that are not chosen yet; when all are chosen already, removes them. */
export function toggleNodes(ids: readonly Id[], nodes: readonly TreeNode[]): Id[] {
  const chosen = chosenSet(ids)
  // Servers may send their own "全部" rows under such ids.
  const real = nodes.filter(node => !String(node.id).includes('allCell'))
  if (areAllChosen(chosen, real)) {
    const removed = new Set(real.map(node => String(node.id)))
    return ids.filter(id => !removed.has(String(id)))
  }
  return [...ids, ...real.filter(node => !isChosen(chosen, node)).map(node => node.id)]
}

/** How many of the nodes below this one are chosen. */
export const chosenBelow = (chosen: ReadonlySet<string>, node: TreeNode): number =>
  (node.children ?? []).reduce(
    (sum, child) => sum + Number(isChosen(chosen, child)) + chosenBelow(chosen, child),
    0,
  )
