/*
 * Gathers who is looking and at whom, and turns that into the context of the employee assistant.
 * The identity comes first, since the entry needs its manager flag to choose a default mode; the
 * base context is then built from both. Stored data and the query may spell a field in several
 * ways, so each value is taken from a list of possible names.
 */
import { isManagerRole } from '@/qv-base/utils/roles'
import { getEstateInfoSync, getRoleInfoSync, getUserInfoSync } from '@/qv-base/utils/store'
import { firstList, firstText, isRecord, type LooseRecord } from '@/utils/looseFields'
import { entryModes, type EmployeeAssistantEntryMode } from '../protocol'
import { normalizeScope } from '../utils/scope'

export const defaultTimeRange = { type: 'last_30_days', label: '近30天' }

export function getIdentity() {
  const user: LooseRecord = getUserInfoSync()
  const estate = getEstateInfoSync()
  const roleInfo = getRoleInfoSync()
  // The order matters, because the first role that is not empty becomes viewerRole. An entry may
  // be a plain value or a record with a name or code.
  const viewerRoles = [
    roleInfo.tenantRole?.roleCode,
    roleInfo.estateRole?.roleCode,
    ...(firstList(user, 'roles') ?? []),
    ...[user.role, user.userRole, user.tenantRole?.role, estate.role],
  ]
    .map(role => (isRecord(role) ? firstText(role, 'name', 'code') : String(role ?? '')))
    .filter(Boolean)
  return {
    viewerId: firstText(user, 'id', 'userId'),
    viewerRoles,
    viewerRole: viewerRoles[0] ?? 'employee',
    isManager: isManagerRole(roleInfo),
    tenantId: firstText(user, 'tenant.id', 'tenantId') || firstText(estate, 'tenantId'),
    estateId: firstText(estate, 'id', 'estateId'),
  }
}
type Identity = ReturnType<typeof getIdentity>

export function readEntry(query: unknown, { isManager }: Identity) {
  // A mode in the query beats the default by role. An unknown mode ends as 'self', for a manager
  // too.
  const asked = firstText(query, 'entry_mode', 'entryMode') || (isManager ? 'manager_standalone' : 'self')
  return {
    mode: (entryModes.find(mode => mode === asked) ?? 'self') as EmployeeAssistantEntryMode,
    targetId: firstText(query, 'targetUserId', 'target_employee_id', 'employee_id'),
    targetName: firstText(query, 'targetUserName', 'target_employee_name'),
    targetAvatar: firstText(query, 'targetUserAvatar', 'target_employee_avatar'),
    targetTeamName: firstText(query, 'targetTeamName', 'target_team_name'),
  }
}
export type Entry = ReturnType<typeof readEntry>

export function buildBaseContext({ mode, targetId, targetName }: Entry, identity: Identity): LooseRecord {
  const { viewerId, viewerRole } = identity
  // In 'self' mode the scope is the viewer, even when the query names a target; the target still
  // goes into biz_id and target_employee_id.
  const employee_id = mode === 'self' ? viewerId : targetId
  const activeScope = employee_id && normalizeScope({ type: 'employee', employee_id })
  // max_scope is false for manager_standalone and so drops out below. In the other modes a missing
  // employee id gives an empty employee list, which stays in the context as an explicit limit.
  const context = {
    user_id: viewerId,
    viewer_id: viewerId,
    biz_id: targetId || viewerId || mode,
    tenant_id: identity.tenantId,
    estate_id: identity.estateId,
    viewer_role: viewerRole,
    viewer_roles: [...new Set([...identity.viewerRoles, viewerRole])],
    entry_mode: mode,
    target_employee_name: targetName,
    target_employee_id: targetId,
    active_scope: activeScope,
    max_scope: mode !== 'manager_standalone' && (activeScope || { type: 'employee', employee_ids: [] }),
    time_range: defaultTimeRange,
    data_updated_at: new Date().toISOString(),
  }
  // Empty texts, false and undefined are removed, so a key that is present has a usable value.
  return Object.fromEntries(Object.entries(context).filter(([, value]) => value))
}
