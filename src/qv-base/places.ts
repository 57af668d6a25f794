/** Opens tenants and projects on the server, and finds the one to work in. */
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { networkType } from '@/platform/system'
import { isUnanswered } from './http/failure'
import { isOk, type HttpAnswer } from './http/http'
import { switchTenant } from './http/interfaces/login'
import {
  getTenantEstateList,
  switchProjectAndRole,
  type SwitchOptions,
  type TenantEstateGroup,
} from './http/interfaces/project'
import { userInfo, type UserInfo } from './http/interfaces/saas'
import * as store from './utils/store'

/** 0 access; 1 no tenant; 2 no role in it; 3 tenant or user disabled. */
export function noAccessType(info: Partial<UserInfo>): 0 | 1 | 2 | 3 {
  const { userinfo, tenant, role } = info
  if (!tenant?.id) return 1
  // People with a role only in a project have none here.
  if (role && !role.roleCode) return 2
  return [tenant, userinfo].some(part => String(part?.enable) === '0') ? 3 : 0
}

export const isEnabled = ({ enable }: { enable?: number | string }) => String(enable) === '1'
export const failed = (): HttpAnswer => ({ code: '-1', data: undefined, msg: '' })

/**
 * Switches to the stored project, else to the first enabled one, the current tenant's first. Returns its id, or "" when
 * there is none. Rejects when the stored project got no answer, or when none opened and one of them got no answer.
 * `onOpen` hears of the project before the user's role in it is known. `mayChange` is asked before another project than
 * the stored one opens; without its consent there is none.
 */
export async function chooseProject(
  given?: HttpAnswer<TenantEstateGroup[]>,
  onOpen?: (projectId: string) => void,
  mayChange: () => Promise<boolean> = async () => true,
): Promise<string> {
  const tenants = given ?? (await getTenantEstateList().catch(failed))
  if (!isOk(tenants.code)) return ''
  const storedId = String(store.getEstateInfoSync().id ?? '')
  const currentTenant = String(store.getLoginInfoSync().tenant?.id ?? '')
  const isCurrent = (group: TenantEstateGroup) => String(group.tenantId) === currentTenant
  const groups = ((tenants.data ?? []) as TenantEstateGroup[])
    .map(group => ({ ...group, estateList: (group.estateList ?? []).filter(isEnabled) }))
    .filter(group => group.estateList.length > 0)

  let unanswered: unknown
  const open = async (projectId: string) => {
    const opened = await switchProjectAndRole({ projectId }, undefined, onOpen)
    if (isUnanswered(opened)) unanswered = opened
    return isOk(opened.code)
  }
  const stored = groups.find(isCurrent)?.estateList.find(({ estateId }) => String(estateId) === storedId)
  if (stored && (await open(stored.estateId))) return stored.estateId
  // A bad line must not put another project in the place of the user's own.
  if (unanswered) throw unanswered
  if (storedId && !(await mayChange())) return ''
  for (const group of [...groups.filter(isCurrent), ...groups.filter(group => !isCurrent(group))]) {
    if (!isCurrent(group) && !isOk((await switchTenantChecked(group.tenantId))?.code)) continue
    for (const { estateId } of group.estateList) if (await open(estateId)) return estateId
  }
  if (unanswered) throw unanswered
  return ''
}

const refusals = {
  1: '当前消息没有租户',
  2: '当前消息下租户没有角色',
  3: '当前消息下租户被禁用或者租户下用户被禁用',
}

/** Switches the tenant and tests that the user may work in it. Returns nothing when the server refuses to move. */
export async function switchTenantChecked(
  tenantId: string,
  options: SwitchOptions = {},
): Promise<HttpAnswer | undefined> {
  let switched: HttpAnswer | undefined
  try {
    switched = await switchTenant({ tenantId }, options)
    if (!isOk(switched.code)) return switched
    const info = await userInfo()
    if (!isOk(info.code)) return info
    store.setLoginInfoSync(info.data)
    const type = noAccessType(info.data)
    if (!type) return switched
    showToast({ title: refusals[type], icon: 'none' })
    return { code: -1, data: {}, msg: refusals[type] }
  } catch (error) {
    reportError('tenant switch', error)
    if (switched || isUnanswered(error)) return { ...failed(), ...switched, code: '-1' }
    return undefined
  }
}

export interface SessionPlace {
  tenantId: string
  estateId: string
}

const isSame = (a: unknown, b: unknown) => String(a ?? '') === String(b ?? '')

/** The session is in that tenant and project already. */
export function isHere({ tenantId, estateId }: SessionPlace): boolean {
  const now = store.getEstateInfoSync()
  return isSame(tenantId, now.tenantId) && isSame(estateId, now.id)
}

const quiet = { isShowToast: 'none' } as const

/**
 * Compared when the turn has come. A refusal leaves the session where it was. "unknown": the server may work in either
 * project.
 */
export async function changePlace({ tenantId, estateId }: SessionPlace, options?: SwitchOptions) {
  if (isHere({ tenantId, estateId })) return 'same'
  const { tenantId: oldTenant, id: oldProject } = store.getEstateInfoSync()
  const isNewTenant = !isSame(tenantId, oldTenant)
  const isOffline = (await networkType()) === 'none'
  const moved = isNewTenant ? await switchTenantChecked(tenantId, options) : undefined
  const isInTenant = !isNewTenant || isOk(moved?.code)
  const opened =
    isInTenant && estateId ? await switchProjectAndRole({ projectId: estateId }, options) : undefined
  if (isInTenant && (!estateId || isOk(opened?.code))) return 'changed'

  // A change of tenant closes the project on the server, and a request without an answer may have been carried out.
  if (!oldTenant || !oldProject || !(moved || isUnanswered(opened))) return 'refused'
  if (moved) await switchTenantChecked(oldTenant, quiet)
  const back = await switchProjectAndRole({ projectId: oldProject }, quiet)
  return isOffline || isOk(back.code) ? 'refused' : 'unknown'
}
