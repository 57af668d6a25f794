/** Who else works on a customer, and with which right. */
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { VorId } from './customerApi'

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
    isShowToast: 'none',
  })

/** Whose customer it is. */
export const customerConsultantInfo = ({ vorId }: { vorId: VorId }) =>
  serviceGet<{ id?: string; name?: string }>({
    prefix,
    url: `/customer/customer/${encodeURIComponent(vorId)}/consultant-info`,
    params: { vorId },
    isShowToast: 'none',
  })

export const collaborateApprovalInitiate = (params: {
  collaborateId: string
  authority: Authority
  comment?: string
}) => servicePost({ prefix, url: '/customer-collaborate/approval-initiate', params })

export const postCollaborateViewLog = (params: object) =>
  servicePost({ prefix, url: '/customer-collaborate/view-log', params, isShowToast: 'none' })
