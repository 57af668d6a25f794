/** Requests of the visitor order form. */
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { FieldTag } from '@/utils/portraitFields'

export interface VisitorPhoneCheck {
  isFullPhone: boolean
  /** How many digits a masked number shows before and after its stars. */
  phonePrefix?: number
  phoneSuffix?: number
  phone: string
  internationalAreaCode: string
  visitTime: string
  visitCount?: number
}

export interface VisitorMatchCustomer {
  /** In the badge service. */
  id?: string
  /** The owning salesperson. */
  userId?: string
  /** The main salesperson of the phone. */
  user?: { id?: string; name?: string } | null
  name?: string
  phone?: string
  gender?: number | ''
  internationalAreaCode?: string
  sameDayLastVisitId?: string
}

export interface VisitorPhoneMatch {
  /** 0 nobody has the phone, 1 one customer matches, 2 several may. */
  matchType?: number
  preciseCustomer?: VisitorMatchCustomer | null
  suspectedCustomers?: VisitorMatchCustomer[] | null
}

export interface VisitorOrderCreate {
  userId: string
  customerId?: string
  /** A known customer's stays when none is sent. */
  name?: string
  phone?: string
  gender?: number
  intentLevel?: string
  mergeItem?: VisitorMatchCustomer
  visitTime: string
  visitCount?: number
  internationalAreaCode?: string
  level2Type?: string[]
  minorUserIds: string[]
  tags: FieldTag[]
}

export const getUserCommunicationTypes = (userId: string) =>
  serviceGet<{ name: string; code: string }[]>({
    url: '/communication/v2/by-user',
    params: { type: 1, userId },
  })

export const checkVisitorPhone = (params: VisitorPhoneCheck) =>
  servicePost<VisitorPhoneMatch>({ url: '/app/visit/add-next', params })

/** `data` is the id of the new visit. */
export const createVisitorOrder = (params: VisitorOrderCreate) =>
  servicePost<string>({ url: '/app/visit', params, isFormatParams: false })

export const bindVirtualVisit = (params: { visitId: string; virtuallyId: string }) =>
  POST({ url: `${servicePrefixes.DEFAULT}/app/virtually/visit/virtually-visit/bind`, params })
