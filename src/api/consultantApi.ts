/** Consultants, staff and teams of a project. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import type { PagedList } from './customer/records'

type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

/** One row serves everybody who lists staff; requests differ in the names that they read. */
export interface StaffRow {
  id: string
  userId: string
  name: string
  userName: string
  phone?: string
  /** An address, or a file record with `url`. */
  avatar?: any
  teamId?: string
  teamName?: string
  /** false: has left. */
  onTheJob?: boolean | number
  userInfoList?: StaffRow[]
  [field: string]: any
}

export interface StaffTeam {
  teamId: string
  teamName: string
  userInfoList?: StaffRow[]
  children?: StaffTeam[]
}

const staff = `${servicePrefixes.DEFAULT}/organization`

export const getProjectConsultants = (params: object = {}, options?: Options) =>
  GET<StaffRow[]>({ url: '/saas/v2/estate/consultants', params, ...options })

/** Those whom the user may see: consultants themselves, managers all. */
export const getAuthorizedConsultants = (
  params: { tenantId?: string; estateId?: string } = {},
  options?: Options,
) => POST<StaffRow[]>({ url: '/saas/v2/estate/consultants/authorized', params, ...options })

/** The same people as the badge service lists them, with those who have left. */
export const getAuthorizedStaff = (options?: Options) =>
  GET<StaffRow[]>({ url: `${staff}/user/authorized/list`, ...options })

export const getTeamUserList = (options?: Options & { params?: { noAdmin?: boolean } }) =>
  GET<StaffTeam[]>({ url: `${staff}/user/team/list`, ...options })

export const getProjectTeamTree = (params: object = {}, options?: Options) =>
  GET<StaffTeam[]>({ url: `${staff}/project/team/tree`, params, ...options })

/** Who may own a customer or help with it. */
export const getStaffPage = (params: { page: number; size: number }, options?: Options) =>
  POST<PagedList<StaffRow>>({ url: `${servicePrefixes.CUSTOMER}/staff/page`, params, ...options })

/** Salespeople to choose from, with those who have left. `inTeam`: of the user's own teams only. */
export const getSalesConsultantList = (params: { noAdmin?: boolean; inTeam?: boolean }, version = '') =>
  serviceGet<StaffRow[]>({ url: '/organization/user/sales-list', params: { ...params, version } })
