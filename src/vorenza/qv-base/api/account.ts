/*
 * Declares the requests that settle who the user is in the module, and the shapes of their
 * answers. The path runs from tenants to the roles of one tenant and on to the projects of one
 * role. Coming from the app, `createEntry` first trades the app's tenant and project ids for the
 * module's, then changes tenant and takes the roles from that answer.
 */
import { vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { ExtConfig } from '../utils/gutils'
import type { AuthConfig, EstateEntry, RoleConf } from '../utils/storage'

export interface TenantEntry {
  /**
   * On entry this is compared with the tenant of the joined project, while `userId` is what a
   * change of tenant sends.
   */
  tenantId: string
  tenantName?: string
  /** The user's id in this tenant. */
  userId: string
}

export interface RoleEntry {
  rid: string
  roleName: string
  roleCode?: string
  /** "project" works in projects; an "other" role learns its projects when it is set. */
  roleType: string
  /**
   * May be null or absent, so read it as possibly having no projects.
   */
  estateList?: EstateEntry[] | null
}

/** The project's button permissions of a role. */
export type ClientBtnPermit = Partial<
  Record<
    | 'globalSearchFlag'
    | 'expansionCusEntryFlag'
    | 'callCusEntryFlag'
    | 'estateClueFlag'
    | 'publicCusFlag'
    | 'startReceiveFlag',
    boolean
  >
>

const { vazavivCrm } = vrzServicePrefixes

/**
 * `apiChangeTenant` takes one of two ids: `uid` for a tenant, as `createEntry` sends it, or `rid`
 * for a role. A null `roleList` counts there as no roles.
 */
export const subAppAccountApi = {
  apiGetTenant: () => vrzRequest<TenantEntry[] | null>('/auth/v6/tenants'),
  apiChangeTenant: vrzEndpoint<
    { roleList?: RoleEntry[] | null; roleConf?: RoleConf } | null,
    { uid: string } | { rid: string }
  >('POST', '/auth/v6/change-tenant'),
  apiGetEstate: vrzEndpoint<EstateEntry[] | null, { rid: string }>('GET', '/auth/v6/estates'),
  apiSetRolAanProject: vrzEndpoint<
    AuthConfig | null,
    { rid: string; estateId: string; appVersion: string; registrationId: string }
  >('POST', '/auth/v6/role-project'),
  // The answer's user names the current role and project, which shows where the server's session
  // stands after a switch whose answer was lost.
  apiCheckRole: () => vrzRequest<AuthConfig | null>('/auth/v6/check-role'),
}

/** Requests that join the app's projects with the module's. */
export const abutmentApi = {
  ivoraneRoleSwitch: () => vrzRequest('/panke/role-switch', 'POST'),
  queryAbumentEstateDetail: vrzEndpoint<
    { tenantId: string; estateId: string } | null,
    { extTenantId: string; extEstateId: string }
  >('GET', '/panke/abutment-estate'),
  getPankeConfig: vrzEndpoint<Partial<ExtConfig> | null, { tenantId?: string; estateId: string }>(
    'GET',
    '/panke/getPankeConfig',
  ),
  getOpenApiClientBtnPermit: vrzEndpoint<
    ClientBtnPermit | null,
    { tenantId?: string; estateId?: string; roleCode?: string }
  >('GET', `${vazavivCrm}/crm/customer-center/app/v1/open-api/client-btn-permit`),
}
