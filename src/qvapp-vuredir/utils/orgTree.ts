/** Choices in the estate tree: how they are built, stored and shown again. */
import type { OrgNode } from '@/api/vureDir'
import { listOf } from '@/qv-base/http/dataOf'
import type { OrgSelection, SelectedOrgs } from '@/services/vureDirStorage'

/**
 * The type number of a project node. It is also the index of 'projects' in levels, which
 * handleOrgData relies on, so the two must change together.
 */
export const PROJECT = 3
export type CheckStatus = 'all' | 'part' | 'none'
export type CheckStates = Map<OrgNode, CheckStatus>

/**
 * The position of a name is the type number of its nodes, from 0 for groups to 3 for projects.
 */
const levels = ['groups', 'regions', 'cities', 'projects'] as const
const namesOf = (nodes: OrgNode[]) => nodes.map(node => node.name).join('、')

/** An empty tree arrives as a record without an id. */
export const rootsOf = (root?: OrgNode | null) => (root?.id != null || root?.subNodes?.length ? [root] : [])

/** In pre-order. */
export function flattenOrgTree(nodes?: OrgNode[] | null, into: OrgNode[] = []) {
  for (const node of listOf(nodes)) {
    into.push(node)
    flattenOrgTree(node.subNodes, into)
  }
  return into
}

interface OrgRow {
  node: OrgNode
  depth: number
}

/** The nodes that no folded node hides, in pre-order. */
export function unfoldedRows(roots: OrgNode[], folded: ReadonlySet<OrgNode>) {
  const rows: OrgRow[] = []
  function visit(node: OrgNode, depth: number) {
    rows.push({ node, depth })
    // Folding goes by object identity, so the set must hold nodes of this very tree; equal copies
    // fold nothing.
    if (node.subNodes?.length && !folded.has(node))
      listOf(node.subNodes).forEach(child => visit(child, depth + 1))
  }
  roots.forEach(root => visit(root, 0))
  return rows
}

export const collectOrgNodesByType = (root: OrgNode | null | undefined, type: number) =>
  flattenOrgTree(rootsOf(root)).filter(node => node.type === type)

export function handleOrgData(nodes: OrgNode[]): OrgSelection {
  const selectedOrgs: SelectedOrgs = {}
  // A node whose type has no level lands in 'others', which applyReplaySelection doesn't read.
  for (const node of nodes) (selectedOrgs[levels[node.type!] ?? 'others'] ??= []).push(node)

  const byId = new Map(nodes.filter(node => node.id != null).map(node => [node.id, node]))
  const roots = new Set<OrgNode>()
  for (let node of byId.values()) {
    // Climbs while the parent is among the nodes too, so a root is the top of an unbroken chain:
    // of X, its children a and b, and c whose parent Y isn't chosen, the roots are X and c. A node
    // that names itself as its parent ends the climb instead of looping.
    while (node.parentId !== node.id && byId.has(node.parentId ?? null)) node = byId.get(node.parentId!)!
    roots.add(node)
  }
  const endOrg = selectedOrgs.projects ?? []
  // With a group chosen, topOrg goes one level down to the children of the first group, while
  // topOrgName still names the roots.
  return {
    selectedOrgs,
    topOrg: selectedOrgs.groups ? listOf(selectedOrgs.groups[0].subNodes) : [...roots],
    endOrg,
    topOrgName: namesOf([...roots]),
    endOrgName: namesOf(endOrg),
  }
}

/** The state of every node when these ids, with everything under them, are chosen. */
function checkStates(roots: OrgNode[], chosen: Set<OrgNode['id']>): CheckStates {
  const states: CheckStates = new Map()
  function visit(node: OrgNode, isParentChosen: boolean): CheckStatus {
    const isChosen = isParentChosen || chosen.has(node.id)
    let below: CheckStatus | undefined
    for (const child of listOf(node.subNodes)) {
      const status = visit(child, isChosen)
      // A mixed result stays 'part': after 'all' and 'none', a further 'all' differs from 'part'
      // and gives 'part' again. When the children agree, their common state passes up, so a node
      // can become 'all' without its own id being chosen.
      below = below && below !== status ? 'part' : status
    }
    const status = isChosen ? 'all' : (below ?? 'none')
    states.set(node, status)
    return status
  }
  roots.forEach(root => visit(root, false))
  return states
}

export const applyReplaySelection = (roots: OrgNode[], replay?: SelectedOrgs) =>
  checkStates(roots, new Set(levels.flatMap(level => replay?.[level] ?? []).map(node => node.id)))

/** Clears a fully chosen node, chooses any other; the nodes under and above it follow. */
export function toggleOrgNode(roots: OrgNode[], states: CheckStates, node: OrgNode) {
  const chosen = new Set<OrgNode['id']>()
  // Carries over the leaves alone. Were a branch kept by its own id, clearing a node under it
  // would have no effect, because the branch would choose that node again.
  for (const [one, status] of states) if (status === 'all' && !one.subNodes?.length) chosen.add(one.id)
  if (states.get(node) === 'all') flattenOrgTree([node]).forEach(({ id }) => chosen.delete(id))
  else chosen.add(node.id)
  return checkStates(roots, chosen)
}
