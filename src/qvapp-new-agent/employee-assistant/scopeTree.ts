import { firstList } from '@/utils/looseFields'
import { normalizeScope, scopeDisplayName, scopeKey, scopeType, type ScopeOption } from '../utils/scope'

export interface ScopeNode {
  key: string
  label: string
  option: ScopeOption
  children: ScopeNode[]
}

const nodeOf = (option: ScopeOption, children = firstList(option, 'children') ?? []): ScopeNode => ({
  key: scopeKey(option),
  label: scopeDisplayName(option),
  option,
  children: children.map(child => nodeOf(child)),
})

/** Teams with their members; a flat list when there are no teams. */
export function scopeTree(options: ScopeOption[]): ScopeNode[] {
  const teams = options.filter(option => scopeType(option) === 'team')
  if (!teams.length) return options.map(option => nodeOf(option))
  const employees = options.filter(option => scopeType(option) === 'employee')
  return teams.map(team => {
    const ids = normalizeScope(team).employee_ids ?? []
    const members = ids.flatMap(
      id => employees.find(one => normalizeScope(one).employee_ids?.includes(id)) ?? [],
    )
    return nodeOf(team, ids.length ? members : undefined)
  })
}

const leavesOf = (nodes: ScopeNode[]): ScopeNode[] =>
  nodes.flatMap(node => (node.children.length ? leavesOf(node.children) : node))

export function searchScopes(tree: ScopeNode[], keyword: string): ScopeNode[] {
  const found = leavesOf(tree).filter(({ label }) =>
    label.toLowerCase().includes(keyword.trim().toLowerCase()),
  )
  return [...new Map(found.map(node => [node.key, node])).values()]
}
