import type { ComputedRef, InjectionKey } from 'vue'
import { namesakeNotes } from '@/utils/namesakes'
import { firstList } from '@/utils/looseFields'
import { normalizeScope, scopeDisplayName, scopeType, type ScopeOption } from './scope'

/** Provided by a page whose cards name employees. */
export const employeeNotesKey: InjectionKey<ComputedRef<Map<string, string>>> = Symbol('employeeNotes')

export const employeeIdOf = (option?: ScopeOption) =>
  scopeType(option) === 'employee' ? (normalizeScope(option).employee_ids?.[0] ?? '') : ''

const childrenOf = (option: ScopeOption) => firstList<ScopeOption>(option, 'children') ?? []

/** The teams of employees who share a name, by employee id. */
export function employeeNotes(options: ScopeOption[]): Map<string, string> {
  // One team may hold everybody, so the smallest one is somebody's own.
  const teams = options
    .filter(option => scopeType(option) === 'team')
    .map(team => ({
      name: scopeDisplayName(team),
      ids: normalizeScope(team).employee_ids ?? childrenOf(team).map(employeeIdOf),
    }))
    .sort((one, other) => one.ids.length - other.ids.length)
  const employees = [...options, ...options.flatMap(childrenOf)].filter(employeeIdOf)
  return namesakeNotes(
    employees.map(option => ({
      userId: employeeIdOf(option),
      userName: scopeDisplayName(option),
      teamName: teams.find(({ ids }) => ids.includes(employeeIdOf(option)))?.name,
    })),
  )
}
