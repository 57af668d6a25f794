import type { Id, TreeNode } from '../../util/api/records'

export const isChosen = (ids: readonly Id[], node: TreeNode) => ids.some(id => String(id) === String(node.id))

export const areAllChosen = (ids: readonly Id[], nodes: readonly TreeNode[]) =>
  nodes.length > 0 && nodes.every(node => isChosen(ids, node))

/** Adds the nodes that are not chosen yet; when all are chosen already, removes them. */
export function toggleNodes(ids: readonly Id[], nodes: readonly TreeNode[]): Id[] {
  // Servers may send their own "全部" rows under such ids.
  const real = nodes.filter(node => !String(node.id).includes('allCell'))
  if (areAllChosen(ids, real)) return ids.filter(id => !real.some(node => isChosen([id], node)))
  return [...ids, ...real.filter(node => !isChosen(ids, node)).map(node => node.id)]
}

/** How many of the nodes below this one are chosen. */
export const chosenBelow = (ids: readonly Id[], node: TreeNode): number =>
  (node.children ?? []).reduce(
    (sum, child) => sum + Number(isChosen(ids, child)) + chosenBelow(ids, child),
    0,
  )
