import type { HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet } from '@/qv-base/http/serviceRequest'

export interface ContactUser {
  id: string
  name?: string
  phone?: string
  avatar?: { url?: string } | null
  /** The account in the chat service; empty when the colleague has none. */
  imAccId?: string
}

/** A department (the root included) or a colleague. Search results have no `id`. */
export interface ContactNode {
  id?: string
  type: 'org' | 'user'
  org?: { name?: string } | null
  user?: ContactUser | null
  subNodes?: ContactNode[] | null
}

export interface ColleagueInfo extends Omit<ContactUser, 'id'> {
  department?: { id?: string; name?: string } | null
}

type Options = Pick<HttpRequestOptions, 'isShowToast'>
const contacts = <T>(path: string, params: Record<string, unknown>, options?: Options) =>
  serviceGet<T>({ prefix: servicePrefixes.SAAS, url: `/contacts${path}`, params, ...options })

export const getStaffTree = (options?: Options) =>
  contacts<ContactNode>('/org/staff-tree', { principal: 1 }, options)

export const searchContacts = (key: string) => contacts<{ users?: ContactUser[] | null }>('/search', { key })

export const getContactUserInfo = (userId: string) => contacts<ColleagueInfo>('/user/info', { userId })
