/** What the forms ask and send that create and edit customers. They tell of failures themselves. */
import type { HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { FieldConfig } from '@/utils/portraitFields'
import type { CustomerTag, VorId } from './records'

const prefix = servicePrefixes.CUSTOMER
const isShowToast = 'none'

/** A customer who has the number already. */
export interface PhoneMatch {
  vorId: VorId
  cusName?: string
  cusPhone?: string
  consultantId?: string
  consultantName?: string
  /** The user may take that customer over or merge into it. */
  mergeable?: boolean | number
}

export const checkCustomerPhone = (params: { internationalAreaCode: string; phone: string }) =>
  serviceGet<PhoneMatch[] | { content?: PhoneMatch[]; list?: PhoneMatch[]; records?: PhoneMatch[] }>({
    prefix,
    url: '/customer/phone/check',
    params,
    isShowToast,
  })

/** A free number, issued by the server. */
export const fetchVirtualPhone = () =>
  serviceGet<{ virtualPhone?: string }>({ prefix, url: '/customer/phone/virtual' })

export interface CustomerPhone {
  cusPhone?: string
  internationalAreaCode?: string
  cusId?: string
}
/** The stored number, not masked for who may edit it. */
export const fetchCustomerPhoneDetailApi = (
  params: { vorId: VorId },
  options: Pick<HttpRequestOptions, 'isShowToast' | 'timeout'> = { isShowToast },
) => serviceGet<CustomerPhone>({ prefix, url: '/customer/detail/info/phone', params, ...options })

/** 1: the project lets its people create customers. */
export const fetchCreateCustomerPermissionApi = (params = { keyName: 'manual_add_cus' }) =>
  serviceGet<number | string>({ prefix, url: '/estate/cfg/value', params })

export const getSceneFieldConfig = (params: { scene: string; fieldType?: number }) =>
  serviceGet<FieldConfig[]>({
    prefix,
    url: '/field/cfg/scene',
    params: { fieldType: 1, ...params },
  })

export const fetchIntentLevelsApi = () =>
  serviceGet<(string | { value?: string })[]>({ prefix, url: '/field/cfg/get-intent-levels', isShowToast })

export interface NewCustomer {
  avatar?: string
  cusName: string
  cusPhone: string
  /** Empty for a number that the server has issued. */
  internationalAreaCode: string
  consultantId: string
  collaboratorIds: string[]
  intentLevel?: string
  tags: CustomerTag[]
}

/** With `exists` the number was found on a customer, who is the answer. */
export const createCustomer = (params: NewCustomer) =>
  servicePost<PhoneMatch & { exists?: boolean }>({ prefix, url: '/customer/create', params, isShowToast })

export interface CustomerUpdate {
  vorId: VorId
  newPhone: string
  internationalAreaCode: string
  /** Merged into `vorId` and gone. */
  delVorId?: VorId
  cusName: string
  intentLevel: string
  dealStatus: string
  reserveTime: string
  subscribeTime: string
  signTime: string
  tags: CustomerTag[]
}

/** What arrives empty is cleared. */
export const updateCustomerPhoneV2Api = (params: CustomerUpdate) =>
  servicePost({ prefix, url: '/customer/phone/update/v2', params, isShowToast, isFormatParams: false })
