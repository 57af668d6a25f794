/** User, tenant, dictionary and file requests of the SaaS service. */
import { analytics } from '@/platform/analytics'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { safeCustomReport, updateCustomFields } from '../../utils/logs'
import { getEstateInfoSync, getRoleInfoSync, storageKeys, type LoginInfo } from '../../utils/store'
import { FILE, GET, isOk, POST, PUT, type HttpAnswer, type HttpRequestOptions } from '../http'

/** The answer of the user-info request; the session keeps it as `LoginInfo`. */
export type UserInfo = LoginInfo

/** For pages that upload by themselves. */
export const SAAS_UPLOAD_FILE_URL = '/saas/file/upload'

export const dict = <T = any>({ key }: { key: string }) =>
  GET<T>({ url: `/saas/v2/dict/${key}`, token: false })
export const getCurTenant = () => GET({ url: '/saas/v2/tenant/current' })

/** `avatar` is a file id. */
export const updateAvatar = (params: { avatar: string }) =>
  PUT({ url: '/saas/v2/user/edit:avatar', params, isFormatParams: true })
export const updateCusAvatar = (params: object) => GET({ url: '/ai-voice/app/visit/file/upload', params })
export const updateName = (params: object) =>
  PUT({ url: '/saas/v2/user/edit:name', params, isFormatParams: false })
export const updateWorkYear = (params: object) =>
  PUT({ url: '/saas/v2/user/edit:workYear', params, isFormatParams: false })

export interface FileUpload {
  filePath: string
  /** The form field of the file. */
  name?: string
  formData?: Record<string, unknown>
}

export const uploadFiled = (params: FileUpload, options: HttpRequestOptions = {}) =>
  FILE<{ id: string; url?: string; previewUrl?: string }>({
    url: SAAS_UPLOAD_FILE_URL,
    params: { name: 'file', ...params },
    ...options,
  })

/** Uploads a picture and makes it the user's avatar. */
export async function uploadFace(params: FileUpload): Promise<HttpAnswer> {
  const uploaded = await uploadFiled(params)
  if (!isOk(uploaded.code)) return uploaded
  if (!uploaded.data?.id) return { code: '-1', msg: '上传错误', data: {} }
  return updateAvatar({ avatar: uploaded.data.id })
}

export interface UploadPlanRequest {
  filename: string
  fileSize: number
  extension: string
  partNumber: number
  isPrivate?: boolean
}

/** Prepares an upload to storage: one signed address a part. */
export const uploadPre = (params: UploadPlanRequest, options: HttpRequestOptions = {}) =>
  POST<{ preSignedUrls: any[]; [field: string]: any }>({
    url: '/saas/file/upload:pre',
    params,
    isReject: false,
    ...options,
  })

/** Tells tracking and the analytics plug-in who is signed in. */
function reportUser({ userinfo, tenant, role }: UserInfo) {
  const { tenantRole, estateRole } = getRoleInfoSync()
  const current = [tenantRole, estateRole].find(part => part?.roleName) ?? role
  const estate = getEstateInfoSync()
  const user = { u_id: userinfo.id, user_name: userinfo.name, user_phone: userinfo.phone }
  const isOperator = current?.isOperator
  updateCustomFields({
    ...user,
    renter_id: tenant?.id,
    renter_name: tenant?.name,
    role: current?.roleCode,
    role_name: current?.roleName,
    is_operator: isOperator,
  })
  const profile = JSON.stringify({
    ...user,
    role_code: current?.roleCode,
    role_name: current?.roleName,
    is_operator: isOperator,
    project_id: estate.id,
    project_name: estate.name,
    tenant_name: tenant?.name,
    tenant_id: tenant?.id,
    renter_id: tenant?.id,
  })
  analytics.onProfileSignIn(userinfo.id, tenant?.id)
  analytics.onEventObject('$$_user_profile', profile)
  storage.setSoon(storageKeys.wmUserInfo, () => profile)
  safeCustomReport({ eventType: 'button_click' }, { button_title: '启动APP' })
}

export async function userInfo(options: HttpRequestOptions = {}) {
  const answer = await GET<UserInfo>({ url: '/saas/v2/user/info', ...options })
  try {
    if (answer.data?.userinfo) reportUser(answer.data)
  } catch (error) {
    reportError('user report', error)
  }
  return answer
}
