/*
 * Arranges flat scope options as a tree of teams and members, and searches that tree for its
 * leaves. Both the tree and the search result consist of the same nodes, each carrying its
 * original option.
 */
import { isFoundBy } from '@/utils/highlight'
import { firstList } from '@/utils/looseFields'
import { employeeIdOf, employeeNotes } from '../utils/employeeNotes'
import { normalizeScope, scopeDisplayName, scopeKey, scopeType, type ScopeOption } from '../utils/scope'

export interface ScopeNode {
  key: string
  label: string
  /** The team of an employee whose name others have, too. */
  note?: string
  option: ScopeOption
  children: ScopeNode[]
}

/** Teams with their members; a flat list when there are no teams. */
export function scopeTree(options: ScopeOption[]): ScopeNode[] {
  // Worked out once from all options, because a shared name only shows when the whole list is
  // compared.
  const notes = employeeNotes(options)
  const nodeOf = (option: ScopeOption, children = firstList(option, 'children') ?? []): ScopeNode => ({
    key: scopeKey(option),
    label: scopeDisplayName(option),
    note: notes.get(employeeIdOf(option)),
    option,
    children: children.map(child => nodeOf(child)),
  })
  const teams = options.filter(option => scopeType(option) === 'team')
  if (!teams.length) return options.map(option => nodeOf(option))
  const employees = options.filter(option => scopeType(option) === 'employee')
  return teams.map(team => {
    // A team that lists ids gets its members from the employee options; one without ids keeps its
    // own children.
    const ids = normalizeScope(team).employee_ids ?? []
    // An id without an employee option is skipped: ids 1 and 9 with only 1 known give one member.
    const members = ids.flatMap(
      id => employees.find(one => normalizeScope(one).employee_ids?.includes(id)) ?? [],
    )
    return nodeOf(team, ids.length ? members : undefined)
  })
}

/**
 * A team without members counts as a leaf, so a search can find it.
 */
const leavesOf = (nodes: ScopeNode[]): ScopeNode[] =>
  nodes.flatMap(node => (node.children.length ? leavesOf(node.children) : node))

export function searchScopes(tree: ScopeNode[], keyword: string): ScopeNode[] {
  const found = leavesOf(tree).filter(({ label }) => isFoundBy(keyword, label))
  // An employee in two teams appears twice in the tree but once in the result.
  return [...new Map(found.map(node => [node.key, node])).values()]
}
