/** Account and login requests. */
import { reportError } from '@/platform/log'
import { setPendingTenantReport, updateCustomFields } from '../../utils/logs'
import { GET, POST, type HttpRequestOptions } from '../http'
import { servicePrefixes } from '../servicePrefixes'

type Params = Record<string, unknown>
/** `token` names the code that was sent, for the request that redeems it. */
export interface SentCode {
  token: string
}

const open = { token: false }

export const getMe = () => GET({ url: '/me' })

/** Sends a login code. */
export const getSmsCode = (params: { username: string }) =>
  POST<SentCode>({ url: '/auth/verificationCode', params, ...open })

/** By password; the answer's data becomes the session token. */
export const login = (params: { username: string; password: string; version: string }) =>
  POST<string>({ url: '/login', params: { ...params, _LOGIN_TAG: true }, ...open })

/** By SMS code; the answer's data becomes the session token. */
export const verificationCode = (params: {
  username: string
  token: string
  code: string
  version: string
}) => POST<string>({ url: '/login/verification-code', params: { ...params, _LOGIN_TAG: true }, ...open })

// Phone change: a code to the current phone, then one to the new phone
export const loginModifyPrepare = (params: { phone: string }) =>
  POST<SentCode>({ url: '/auth/phone/modify:prepare', params })
export const loginModifyValidate = (params: { token: string; code: string }) =>
  POST({ url: '/auth/phone/modify:validate', params })
export const loginModifyPrepareNew = (params: { phone: string; token: string }) =>
  POST<SentCode>({ url: '/auth/phone/modify:prepare-new', params })
export const loginModifyConfirm = (params: { phone: string; token: string; code: string }) =>
  POST({ url: '/auth/phone/modify:confirm', params })

export const logout = (options: HttpRequestOptions = {}) => POST({ url: '/logout', ...options })

// Deregistering the account
export const logoutResetSmsCode = (params: { phone: string }) =>
  POST<SentCode>({ url: '/auth/pre-deregister', params })
export const logoutDeregister = (params: { token: string; code: string }) =>
  POST({ url: '/auth/deregister', params })

// Password reset
export const resetSmsCode = (params: { phone: string }) =>
  POST<SentCode>({ url: '/auth/password/reset:prepare', params, ...open })
export const resetConfirm = (params: { token: string; code: string; password: string }) =>
  POST({ url: '/auth/password/reset:confirm2', params })

/** Moves the session to another tenant; the project switch that follows sends the report. */
export async function switchTenant(params: { tenantId: string }, options: HttpRequestOptions = {}) {
  const answer = await POST<{ id: string; name: string }>({
    url: '/session/switch-tenant',
    params,
    ...options,
  })
  try {
    if (answer.data?.id) {
      updateCustomFields({
        renter_id: answer.data.id,
        renter_name: answer.data.name,
        project_id: '',
        project_name: '',
        role: '',
        role_name: '',
        is_operator: false,
      })
      setPendingTenantReport({ eventType: 'button_click' }, { button_title: '切换租户' })
    }
  } catch (error) {
    reportError('tenant report', error)
  }
  return answer
}

/** Login by the authorisation of an enterprise chat. */
export const ticketLogin = (params: Params) =>
  POST({ url: `${servicePrefixes.QW}/login`, params, ...open, isShowToast: 'none', isReject: false })

/** Is a stored token still valid? */
export const tokenValidate = (params: { token: string }, options: HttpRequestOptions = {}) =>
  POST<{ validate: boolean }>({ url: '/validate', params, ...open, ...options })
