/** Consultants, staff and teams of a project. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import type { PagedList } from './customer/records'

type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

export interface StaffRow {
  userId: string
  userName: string
  avatarFileId?: { url?: string } | null
  teamId?: string
  teamName?: string
  roleName?: string
  /** false: has left. */
  onTheJob?: boolean | number
}

/** As the platform's own list names a person. Not every server sends the team. */
export interface ProjectConsultant {
  id: string
  name: string
  teamId?: string | null
  teamName?: string | null
}

export interface StaffTeam {
  teamId: string
  teamName: string
  userInfoList?: StaffRow[]
  children?: StaffTeam[]
}

const staff = `${servicePrefixes.DEFAULT}/organization`

export const getProjectConsultants = (params: object = {}, options?: Options) =>
  GET<ProjectConsultant[]>({ url: '/saas/v2/estate/consultants', params, ...options })

/** Those whom the user may see: consultants themselves, managers all. */
export const getAuthorizedConsultants = (
  params: { tenantId?: string; estateId?: string } = {},
  options?: Options,
) => POST<StaffRow[]>({ url: '/saas/v2/estate/consultants/authorized', params, ...options })

/** The same people as the customer service lists them, with those who have left. */
export const getAuthorizedStaff = (options?: Options) =>
  GET<StaffRow[]>({ url: `${servicePrefixes.CUSTOMER}/organization/user/authorized/list`, ...options })

export const getTeamUserList = (options?: Options & { params?: { noAdmin?: boolean } }) =>
  GET<StaffTeam[]>({ url: `${staff}/user/team/list`, ...options })

export const getProjectTeamTree = (params: object = {}, options?: Options) =>
  GET<StaffTeam[]>({ url: `${staff}/project/team/tree`, params, ...options })

/** Servers name these people in one way or the other. */
export type CustomerStaff = Partial<StaffRow> & Partial<ProjectConsultant> & { avatar?: unknown }

/** Who may own a customer or help with it. */
export const getStaffPage = (params: { page: number; size: number }, options?: Options) =>
  POST<PagedList<CustomerStaff>>({ url: `${servicePrefixes.CUSTOMER}/staff/page`, params, ...options })

/** Salespeople to choose from, with those who have left. `inTeam`: of the user's own teams only. */
export const getSalesConsultantList = (params: { noAdmin?: boolean; inTeam?: boolean }, version = '') =>
  serviceGet<StaffRow[]>({ url: '/organization/user/sales-list', params: { ...params, version } })
