/*
 * Reads the pictures of a customer and sends the three changes to them: switching, deleting and
 * setting. The changes share one parameter shape, in which the picture is named by its file id.
 */
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'

/**
 * No toast comes from the request itself, so the caller has to show the error of the answer.
 */
const common = { prefix: servicePrefixes.CUSTOMER, isShowToast: 'none' as const }

/** One picture of a customer as the server lists it. */
export interface CustomerAvatar {
  /**
   * Either an object, with the id and address under one of two names each, or a bare string.
   */
  avatar?: { id?: string; fileId?: string; url?: string; path?: string } | string
  /** 1: the current one. */
  selected?: number | string
}

/** `trace`: where the change comes from; `avatar`: a file id. */
export interface AvatarChange {
  trace: string
  customerId: string
  avatar: string
}

/**
 * The rows come as a plain array or inside one of three wrappers; normalizeAvatars in the gallery
 * accepts all four.
 */
export const getCustomerAvatars = (customerId: string) =>
  serviceGet<
    CustomerAvatar[] | { list?: CustomerAvatar[]; data?: CustomerAvatar[]; avatars?: CustomerAvatar[] }
  >({
    ...common,
    url: '/customer/customer/avatars',
    params: { customerId },
  })

export const switchCustomerAvatar = (params: AvatarChange) =>
  servicePost({ ...common, url: '/customer/customer/avatar/switch', params })
export const deleteCustomerAvatar = (params: AvatarChange) =>
  servicePost({ ...common, url: '/customer/customer/avatar/del', params })
export const setCustomerAvatar = (params: AvatarChange) =>
  servicePost({ ...common, url: '/customer/customer/update', params, isFormatParams: true })
