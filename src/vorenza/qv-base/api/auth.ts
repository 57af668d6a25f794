import { vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { TenantEntry } from './account'

type Tenants = TenantEntry[] | null
type PasswordChange = { originPassword: string; newPassword: string }

/** Passwords travel as Base64. The HTTP client recognises the three logins by these exact paths. */
export const authApi = {
  login: vrzEndpoint<Tenants, { username: string; password: string }>('POST', '/auth/v6/login'),
  loginByCode: vrzEndpoint<Tenants, { phone: string; code: string }>('POST', '/auth/v6/code-login'),
  thirdLogin: vrzEndpoint<Tenants, { phone: string }>('POST', '/auth//v6/third-login'),
  logout: () => vrzRequest('/auth/v6/logout'),
  getLoginCode: vrzEndpoint<unknown, { phone: string }>(
    'POST',
    `${vrzServicePrefixes.basic}/api/app/login-verify-code`,
  ),
  resetPwd: vrzEndpoint<unknown, { phone: string; code: string; password: string }>(
    'POST',
    '/auth/v6/reset-password',
  ),
  updtPwd: vrzEndpoint<unknown, PasswordChange>('POST', '/auth/v6/sale-user/modify-password'),
  changePassword: vrzEndpoint<unknown, PasswordChange>('POST', '/auth/v6/modify-password'),
}

export interface WorkChatUser {
  qwUserId?: string
  qwName?: string
  qwAvatar?: string
}

/** Ties the enterprise chat user to an account. The server names that user; a route never does. */
export const workChatApi = {
  getUser: () => vrzRequest<WorkChatUser | null>('/auth/v6/enterprise-chat/user'),
  bind: vrzEndpoint<unknown, { username: string; password: string; qwUserId?: string }>(
    'POST',
    '/auth/v6/enterprise-chat/bind',
  ),
  unbind: vrzEndpoint<unknown, { qwUserId?: string }>('POST', '/auth/v6/enterprise-chat/unbind'),
}
