/** Who else works on a customer, and with which right. */
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceDelete, serviceGet, servicePost, servicePut } from '@/qv-base/http/serviceRequest'
import { customerShareUrl } from '@/utils/shareLinks'
import type { CustomerRecord, VorId } from './customerApi'

const prefix = servicePrefixes.CUSTOMER

export type Authority = 'VIEW' | 'EDIT'

/** `linkToken` from the page that a shared link opens, `token` from the pages of the customer. */
export const collaborateUserAuthority = (params: {
  vorId: VorId
  sourceType?: string
  linkToken?: string
  token?: string
}) =>
  serviceGet<{ authority?: Authority | (string & {}) }>({
    prefix,
    url: '/customer-collaborate/user-authority',
    params,
  })

/** The consultant to whom the customer belongs. */
export const customerConsultantInfo = ({ vorId }: { vorId: VorId }) =>
  serviceGet<{ id?: string; name?: string }>({
    prefix,
    url: `/customer/customer/${encodeURIComponent(vorId)}/consultant-info`,
    params: { vorId },
  })

export const collaborateApprovalInitiate = (params: {
  collaborateId: string
  authority: Authority
  comment?: string
}) => servicePost({ prefix, url: '/customer-collaborate/approval-initiate', params })

export const postCollaborateViewLog = (params: object) =>
  servicePost({ prefix, url: '/customer-collaborate/view-log', params })

export const postCollaborateViewLogById = (id: string) =>
  servicePost({ prefix, url: `/customer-collaborate/${encodeURIComponent(id)}/view-log` })

/** How a customer is shared; the server keeps one record for each. */
export interface ShareConfig {
  /** The collaboration's, which all requests about collaborators name. */
  id: string
  vorId?: VorId
  linkSwitch?: 0 | 1 | boolean
  /** 0: collaborators, 1: the project, 2: everybody who has the link. */
  linkVisibility?: number | null
  /** Days; 0 never ends. */
  linkExpire?: number | null
  /** Set when the customer has collaborators. */
  status?: unknown
}
/** `sourceId`: the customer's own id beside the platform's. */
export const getCollaborateConfig = (params: { sourceId: string; vorId: VorId }) =>
  serviceGet<Partial<ShareConfig>>({
    prefix,
    url: '/customer-collaborate/config',
    params,
  })

export const saveCollaborateConfig = (params: Required<Omit<ShareConfig, 'vorId' | 'status'>>) =>
  servicePost({ prefix, url: '/customer-collaborate/config', params, isFormatParams: true })

export interface Collaborator {
  /** Of the membership. */
  id: string
  userId: string
  name: string
  avatar?: any
  authority: Authority
  /** Where the colleague works, when elsewhere. */
  estateName?: string
}
export const collaborateMembers = (params: { collaborateId: string }) =>
  serviceGet<Collaborator[]>({ prefix, url: '/customer-collaborate/members', params })

export interface ProjectMember {
  id: string
  name: string
  avatar?: any
  phone?: string
}
/** Groups by role, or one plain list. */
export const collaborateProjectMembers = (params: { searchKey?: string } = {}) =>
  serviceGet<{ roleName?: string; userInfo?: ProjectMember[] }[] | ProjectMember[]>({
    prefix,
    url: '/customer-collaborate/v2/project-member',
    params,
  })

export const addCollaborators = (params: {
  collaborateId: string
  comment: string
  members: { userId: string; authority: Authority }[]
}) => servicePost({ prefix, url: '/customer-collaborate/members', params })
export const changeCollaborator = (params: { id: string; authority: Authority }) =>
  servicePut({ prefix, url: '/customer-collaborate/member', params, isFormatParams: true })
export const removeCollaborator = (id: string) =>
  serviceDelete({ prefix, url: `/customer-collaborate/member/${encodeURIComponent(id)}` })
export const removeAllCollaborators = (collaborateId: string) =>
  serviceDelete({ prefix, url: `/customer-collaborate/${encodeURIComponent(collaborateId)}/member` })

/** The link to the read-only page, made anew for every share. */
export const createCollaborateLink = ({ collaborateId }: { collaborateId: string }) =>
  servicePost<string>({
    prefix,
    url: `/customer-collaborate/${encodeURIComponent(collaborateId)}/link`,
    params: { collaborateId, domain: customerShareUrl },
  })

/** The customer of a collaboration, as lists show them. */
export const getCollaborateCustomer = (params: { collaborateId: string }) =>
  serviceGet<CustomerRecord>({ prefix, url: '/out/collaborate-cus-info', params })
