/** Who has talked with a customer. */
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import type { VorId } from './customer/records'

const prefix = servicePrefixes.CUSTOMER

/** The salesperson of a contact, and who helped. */
export interface CommunicationUser {
  userId?: string
  userName?: string
  roleName?: string
  avatar?: string | { url?: string }
  minors?: CommunicationUser[]
}

export interface CommunicationInfo {
  time?: string
  level1Type?: string
  /** Codes of work scenes. */
  level2Type?: string[]
  userInfo?: CommunicationUser
}
export interface CommunicationGroup {
  /** "all" when absent. */
  bizType?: string
  infos?: CommunicationInfo[]
}

export const getCommunicationSale = (params: { vorId: VorId }) =>
  GET<CommunicationGroup[] | CommunicationGroup>({
    url: `${prefix}/customer/detail/communication-sale`,
    params,
  })

/** Returns a single contact of the customer's journey. */
export const getTrackUserInfo = (params: { id: string; type?: string }) =>
  serviceGet<CommunicationUser>({
    prefix,
    url: '/customer/detail/track-user-info',
    params,
  })
