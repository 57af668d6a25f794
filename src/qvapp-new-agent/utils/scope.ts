/*
 * Brings employee and team scopes, which arrive in several shapes and spellings, into one form,
 * then names, compares and matches them. The other scope helpers build on normalizeScope, so a new
 * spelling of an id or type belongs there. A service answer is read by parseScopeSelection, and
 * the chosen option ends up in the assistant's context through buildEmployeeAssistantContext. No
 * state is kept, and the records passed in are left unchanged.
 */
import { firstList, firstPresent, firstText, isRecord, recordOf, type LooseRecord } from '@/utils/looseFields'

export interface Scope extends LooseRecord {
  type?: string
  employee_id?: string
  team_id?: string
  employee_ids?: string[]
  team_ids?: string[]
}
/** A scope, or a record with a `scope` and display fields. */
export type ScopeOption = LooseRecord

export interface ScopeSelection {
  status: string
  selection: LooseRecord
  scopes: ScopeOption[]
  event: unknown
  error: string
}

/**
 * Accepts a scope or a record that holds one, and writes to a shallow copy. A single id also fills
 * the list, so employeeId 7 gives employee_ids ["7"]; a list that is already there wins over the
 * single id. Blank ids are dropped.
 */
export function normalizeScope(input?: ScopeOption): Scope {
  const scope: Scope = { ...recordOf(input?.scope ?? input) }
  const type = firstText(scope, 'type', 'scope_type', 'scopeType')
  if (type) scope.type = type
  for (const kind of ['employee', 'team']) {
    const id = firstText(scope, `${kind}_id`, `${kind}Id`)
    const ids = firstList(scope, `${kind}_ids`, `${kind}Ids`)
    if (id) scope[`${kind}_id`] = id
    if (ids || id) scope[`${kind}_ids`] = (ids ?? [id]).map(one => String(one ?? '').trim()).filter(Boolean)
  }
  return scope
}

export const scopeType = (option?: ScopeOption) => normalizeScope(option).type?.toLowerCase() ?? ''

/** A team is identified by its own ids, so that a change of members keeps its key. */
export function scopeKey(option?: ScopeOption): string {
  const { team_ids, employee_ids } = normalizeScope(option)
  const type = scopeType(option)
  const ids = type === 'team' && team_ids?.length ? team_ids : (employee_ids ?? [])
  // Sorting makes the order of ids irrelevant: teams 5 and 3 give "team:3,5". The copy keeps sort
  // from reordering the scope's own list. Without ids the key is just "team:".
  return `${type}:${[...ids].sort().join(',')}`
}

/**
 * Tries the fields of the option before those of its scope. A text made of digits, or equal to an
 * id once its prefix is removed, is an id in disguise and is skipped in favour of the next field.
 */
export function scopeDisplayName(option?: ScopeOption): string {
  const scope = normalizeScope(option)
  const type = scopeType(option)
  const kind = type === 'team' ? 'team' : 'employee'
  const own = [`${kind}_name`, `${kind}Name`, `${kind}_label`, `${kind}Label`]
  const fields = [...own, 'label', 'name', 'title', 'display_name', 'displayName']
  const ids = [...(scope.employee_ids ?? []), ...(scope.team_ids ?? [])]
  const name = [option, scope]
    .flatMap(source => fields.map(field => firstText(source, field)))
    .find(text => text && !/^\d+$/.test(text) && !ids.includes(text.replace(/^(?:团队|员工) /, '')))
  return name ?? (type === 'team' ? '全部团队' : type === 'employee' ? '员工名称暂不可用' : '当前范围')
}

/**
 * Without a usable count, the number of listed employees stands in; undefined means that the size
 * is unknown.
 */
export function scopeEmployeeCount(option?: ScopeOption): number | undefined {
  const scope = normalizeScope(option)
  const fields = ['employee_count', 'employeeCount', 'staff_count', 'staffCount']
  const count = Number(firstPresent(scope, ...fields) ?? firstPresent(option, ...fields))
  return Number.isFinite(count) && count >= 0 ? count : scope.employee_ids?.length
}

export function matchScopeOption(options: unknown, wanted?: ScopeOption): ScopeOption | undefined {
  if (!Array.isArray(options)) return undefined
  const key = scopeKey(wanted)
  const type = scopeType(wanted)
  const exact = options.find(option => scopeKey(option) === key)
  // A key that differs from the bare type's key contains ids, and then nothing but an exact match
  // will do. The looser comparisons below are for a wanted scope without ids.
  if (exact || key !== scopeKey({ type })) return exact
  // Two options with the same value are ambiguous, so neither is returned.
  const onlyWithSame = (read: (option?: ScopeOption) => unknown) => {
    const found = options.filter(option => scopeType(option) === type && read(option) === read(wanted))
    return found.length === 1 ? found[0] : undefined
  }
  // Without this check, an unknown size would equal the unknown size of an unrelated option.
  const hasCount = type === 'team' && scopeEmployeeCount(wanted) !== undefined
  return onlyWithSame(scopeDisplayName) ?? (hasCount ? onlyWithSame(scopeEmployeeCount) : undefined)
}

export function parseScopeSelection(answer: LooseRecord): ScopeSelection {
  // An answer without a data record is read as if it were the data itself. A missing status counts
  // as an error.
  const data = isRecord(answer.data) ? answer.data : answer
  const selection = recordOf(data.selection)
  // Successful responses carry a message too ("success"), which is no error.
  const isFailure = String(answer.code || 0) !== '0' || (data.status || 'error') === 'error'
  return {
    status: data.status || 'error',
    selection,
    scopes: (firstList(selection, 'scopes', 'available_scopes') ?? []).filter(isRecord),
    event: data.event ?? null,
    error: firstText(data, 'error') || (isFailure ? firstText(answer, 'msg') : ''),
  }
}

export function buildEmployeeAssistantContext(
  baseContext: LooseRecord,
  selection: LooseRecord,
  option: ScopeOption,
): LooseRecord {
  const scope = normalizeScope(option)
  // Several employees leave this empty, because no single one is the target.
  const employeeId = scope.employee_id ?? (scope.employee_ids?.length === 1 ? scope.employee_ids[0] : '')
  const selected = firstText(selection, 'target_employee_name', 'targetEmployeeName')
  const name =
    (selected !== employeeId && selected) ||
    (scopeType(option) === 'employee' &&
      firstText(
        option,
        'label',
        'name',
        'employee_name',
        'employeeName',
        'scope.employee_name',
        'scope.employeeName',
      )) ||
    firstText(baseContext, 'target_employee_name')
  // Later entries win: the selection overrides the base context, and the normalized scope
  // overrides both. The name is written only when one was found, so an empty one cannot erase an
  // earlier name.
  return {
    ...baseContext,
    ...selection,
    active_scope: scope,
    selection_required: false,
    available_scopes: firstList(selection, 'available_scopes', 'scopes') ?? [],
    ...(name && { target_employee_name: name }),
  }
}
