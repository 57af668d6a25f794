/** Switches the project with its role, the tracking fields and the agent workspace. */
import { events } from '@/platform/events'
import { logNote, reportError } from '@/platform/log'
import { appEvents, setHasLaunchSwitchEstate } from '../../utils/globalData'
import type { AppListEntry } from '../../utils/gutils'
import { flushPendingTenantReport, safeCustomReport, updateCustomFields } from '../../utils/logs'
import {
  getEstateInfoSync,
  getUserInfoSync,
  setEstateInfoSync,
  setRoleInfoSync,
  type EstateInfo,
  type RoleInfo,
} from '../../utils/store'
import { GET, isOk, POST, PUT, type HttpAnswer, type HttpRequestOptions } from '../http'
import { servicePrefixes } from '../servicePrefixes'

/** A tenant of the user with its projects. */
export interface TenantEstateGroup {
  tenantId: string
  tenantName: string
  tenantStatus?: number | string
  tenantLogo?: string
  estateList: { estateId: string; estateName: string; enable: number | string; [field: string]: any }[]
}

type ToastMode = HttpRequestOptions['isShowToast']
export interface SwitchOptions {
  isShowToast?: ToastMode
}

/** Best effort: the agent workspace learns the current project, and a switch never fails because of it. */
async function tellWorkspace({ tenantId, id }: EstateInfo) {
  const ids = [tenantId, getUserInfoSync().id, id].map(value => String(value ?? '').trim())
  if (ids.some(value => !value)) return logNote('workspace: an id is missing')
  try {
    const { code, error } = await PUT({
      url: `${servicePrefixes.VORCLAW}/out/v2/current-project`,
      header: { 'content-type': 'application/json' },
      params: { tenantId: ids[0], vorId: ids[1], projectId: ids[2], source: 'app_ui' },
      timeout: 5000,
      isShowToast: 'none',
      isReject: false,
    })
    if (error || !isOk(code)) logNote('workspace: not told', code)
  } catch (error) {
    reportError('workspace: not told', error)
  }
}

export async function switchProject(
  params: { projectId: string },
  { isShowToast = 'error' }: SwitchOptions = {},
) {
  const answer = await POST<EstateInfo>({ url: '/session/switch-project', params, isShowToast })
  if (isOk(answer.code) && answer.data) {
    await tellWorkspace(answer.data)
    setHasLaunchSwitchEstate()
    events.emit(appEvents.applicationSwitchEstate, {})
  }
  return answer
}

export async function getEstateRole({ estateId }: { estateId: string }, options: SwitchOptions = {}) {
  const answer = await GET<RoleInfo>({
    url: `/saas/v2/user/estate/info?estateId=${encodeURIComponent(estateId)}`,
    ...options,
  })
  if (!isOk(answer.code) || !answer.data) return answer
  // The user has moved on to another project meanwhile.
  if (String(getEstateInfoSync().id) !== String(estateId)) return answer
  const { tenantRole, estateRole } = answer.data
  setRoleInfoSync({ ...(tenantRole && { tenantRole }), ...(estateRole && { estateRole }) })
  try {
    const role = !tenantRole?.roleCode && estateRole?.roleCode ? estateRole : tenantRole
    if (Object.keys(answer.data).length > 0)
      updateCustomFields({ role: role?.roleCode, role_name: role?.roleName, is_operator: role?.isOperator })
  } catch (error) {
    reportError('role report', error)
  }
  return answer
}

export interface SwitchedProject {
  code: number | string
  data: { estateInfo?: EstateInfo; estateRole?: RoleInfo }
  msg: string
}

/** Switches and stores the project with the user's roles in it. Never rejects. */
export async function switchProjectAndRole(
  params: { projectId: string },
  options?: SwitchOptions,
  onOpen?: (projectId: string) => void,
) {
  const result: SwitchedProject = { code: '-1', data: {}, msg: '' }
  try {
    const { code, data, msg } = await switchProject(params, options)
    Object.assign(result, { code, msg: msg ?? '', data: { estateInfo: data } })
    if (!isOk(code)) return result
    // From here on the project is open, whatever becomes of the roles: those of the one before must not stay.
    if (String(getEstateInfoSync().id) !== String(data?.id)) setRoleInfoSync({})
    setEstateInfoSync(data ?? {})
    onOpen?.(params.projectId)
    const role = await getEstateRole({ estateId: data?.id }).catch(error => reportError('role', error))
    if (role && isOk(role.code)) result.data.estateRole = role.data
    if (data?.id) reportSwitch(data)
  } catch (error) {
    const { code, msg } = (error ?? {}) as Partial<HttpAnswer>
    reportError('project switch', error)
    Object.assign(result, { code: code || '1', msg: msg || '' })
  }
  return result
}

function reportSwitch({ id, name }: EstateInfo) {
  updateCustomFields({ project_id: id, project_name: name })
  flushPendingTenantReport()
  safeCustomReport({ eventType: 'button_click' }, { button_title: '切换项目' })
}

export const getTenantEstateList = (params: { searchKey?: string } = {}, options: HttpRequestOptions = {}) =>
  GET<TenantEstateGroup[]>({ url: '/saas/v2/tenant/estate/list', params, ...options })

export interface RecentEstate {
  estateId: string
  estateName: string
  enable: number | string
  tenantId: string
  tenantName: string
}

/** The projects that the user has worked in lately, the last one first. */
export const getRecentEstates = (options: HttpRequestOptions = {}) =>
  GET<RecentEstate[]>({ url: `${servicePrefixes.SAAS}/app-estate-switch-log/list`, ...options })

/** The applications that a project offers. */
export const getEstateAppList = (params: { estateId: string }, options: HttpRequestOptions = {}) =>
  GET<AppListEntry[]>({ url: '/saas/v2/estate/app/list', params, ...options })
