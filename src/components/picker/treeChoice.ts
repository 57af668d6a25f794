/** Which leaves of an option tree are chosen. The working tree is a copy; its marks change in place. */
export interface TreeNode {
  /** What tells leaves apart: branches may hold leaves of the same name and value. */
  id?: any
  value?: any
  name?: string
  /** 0: disabled. */
  status?: number
  children?: TreeNode[]
  /** Chosen; for a branch: all its usable leaves are. */
  isSelect?: boolean
  /** Some leaves below are chosen. */
  isSelectPart?: boolean
  [field: string]: any
}

export interface ChosenLeaf {
  id: string
  value: any
  name: string
  /** As the server sent it, else the names from the top down, joined by "/". */
  path: string
}

export const isLeaf = (node: TreeNode) => !node.children?.length
export const isDisabled = (node: TreeNode) => Number(node.status ?? 1) === 0

interface LeafCounts {
  total: number
  selected: number
  /** Disabled and not chosen. */
  disabled: number
}

function getLeafNodeCounts(node: TreeNode): LeafCounts {
  if (isLeaf(node))
    return { total: 1, selected: node.isSelect ? 1 : 0, disabled: isDisabled(node) && !node.isSelect ? 1 : 0 }
  return node.children!.map(getLeafNodeCounts).reduce((sum, one) => ({
    total: sum.total + one.total,
    selected: sum.selected + one.selected,
    disabled: sum.disabled + one.disabled,
  }))
}

/** Marks the branches by their leaves; with `drop` what is disabled and holds no choice goes. */
function initListStatus(nodes: TreeNode[], drop = true): TreeNode[] {
  // A branch that has lost all its leaves must not pass for one.
  const emptied = new Set<TreeNode>()
  for (const node of nodes) {
    if (isLeaf(node)) continue
    node.children = initListStatus(node.children!, drop)
    if (!node.children.length) {
      emptied.add(node)
      continue
    }
    const { total, selected, disabled } = getLeafNodeCounts(node)
    node.isSelect = selected > 0 && selected === total - disabled
    node.isSelectPart = selected > 0 && !node.isSelect
  }
  const stays = (node: TreeNode) =>
    !emptied.has(node) && (!isDisabled(node) || node.isSelect || node.isSelectPart)
  return drop ? nodes.filter(stays) : nodes
}

const copyOf = (nodes: readonly TreeNode[], chosen: ReadonlySet<string>): TreeNode[] =>
  nodes.map(node =>
    isLeaf(node)
      ? { ...node, children: [], isSelect: chosen.has(String(node.id)), isSelectPart: false }
      : { ...node, children: copyOf(node.children!, chosen), isSelect: false, isSelectPart: false },
  )

/** The working tree with the leaves that are chosen. */
export function syncByActiveIds(list: readonly TreeNode[], activeIds: readonly unknown[], single = false) {
  const ids = (single ? activeIds.slice(0, 1) : activeIds).map(String)
  return initListStatus(copyOf(list, new Set(ids)))
}

function selectAll(node: TreeNode, select: boolean) {
  if (!isLeaf(node)) node.children!.forEach(child => selectAll(child, select))
  else if (!isDisabled(node)) node.isSelect = select
  else if (!select) node.isSelect = false
}

/** Turns one row of the tree on or off: a leaf itself, a branch with all its usable leaves. */
export function toggleNode(tree: TreeNode[], node: TreeNode, select = !node.isSelect) {
  selectAll(node, select)
  initListStatus(tree, false)
}

/** Makes a leaf the only choice, or clears the tree where it was that already. */
export function chooseOnly(tree: TreeNode[], node: TreeNode) {
  const select = isLeaf(node) && !isDisabled(node) && !node.isSelect
  tree.forEach(one => selectAll(one, false))
  if (select) node.isSelect = true
  initListStatus(tree, false)
}

export function chosenLeaves(nodes: readonly TreeNode[], above: readonly string[] = []): ChosenLeaf[] {
  return nodes.flatMap(node => {
    const names = [...above, node.name ?? '']
    if (!isLeaf(node)) return chosenLeaves(node.children!, names)
    return node.isSelect
      ? [
          {
            id: String(node.id),
            value: node.value,
            name: node.name ?? '',
            path: node.path || names.join('/'),
          },
        ]
      : []
  })
}
