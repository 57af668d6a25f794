/** An outside system opens the app: with the user's token, its own project id and the code of a page. */
import { goBackOrHome } from '@/composables/goBackOrHome'
import { ask } from '@/platform/dialogs'
import { logNote } from '@/platform/log'
import { PhoneError } from '@/platform/phone'
import { feature } from '@/qv-base/features'
import { forgetPreviousSession, rememberAccount } from '@/qv-base/loginFlow'
import { GET, isOk, type HttpAnswer } from '@/qv-base/http/http'
import { tokenValidate } from '@/qv-base/http/interfaces/login'
import { getEstateAppList } from '@/qv-base/http/interfaces/project'
import { userInfo, type UserInfo } from '@/qv-base/http/interfaces/saas'
import { openTarget } from '@/qv-base/navigationTarget'
import { savesEnded } from '@/qv-base/sessionWork'
import { buildTabMenus, setTabMenus } from '@/qv-base/utils/gutils'
import {
  getAccountSync,
  getLoginInfoSync,
  getToken,
  setLoginInfoSync,
  setThirdAuthProjectInfo,
  setThirdResoureTag,
  startSession,
  thirdProjectText,
  type UserRecord,
} from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import { codedPage } from './pageCodes'

/** What `X-Project` tells the server of the project, as `thirdProjectText` writes it. */
export interface ThirdProjectInfo {
  id: string
  name: string
  tenant: { name: string; id: string }
}

interface Place {
  estateId: string
  tenantId: string
}

const silent = { isReject: false } as const

function check<T>(answer: HttpAnswer<T>, otherwise: string): T {
  const { code, data, error } = answer
  if (!isOk(code)) throw new Error(error || otherwise, { cause: answer })
  return data
}

const accountName = ({ name, phone }: Partial<UserRecord>) => [name, phone].filter(Boolean).join(' ')

/** The link may hold the token of another account, so the user is asked first. */
async function mayReplaceSession(token: string): Promise<boolean> {
  const answer = await GET<UserInfo>({
    url: '/saas/v2/user/info',
    token: false,
    header: { 'X-Auth-Token': token, Authorization: `Bearer ${token}` },
    ...silent,
  })
  const next = check(answer, '获取用户信息失败')?.userinfo
  if (!next?.id) throw new Error('获取用户信息失败')
  const current: Partial<UserRecord> = getLoginInfoSync().userinfo ?? { phone: getAccountSync() }
  if (sameId(current.id, next.id)) return true
  const isSure = await ask({
    title: '切换账号',
    content: `当前登录的账号是 ${accountName(current)}，此链接将退出该账号，并登录 ${accountName(next)}。`,
    confirmText: '切换',
  })
  if (isSure) await feature('recordingSync')?.resetRecordingSyncForAccount()
  return isSure
}

/** Returns false when the user keeps the present session. A token that has ended must not replace one that works. */
async function takeOver(token: string): Promise<boolean> {
  const answer = await tokenValidate({ token }, silent)
  if (!check(answer, '加载失败，请稍后重试').validate) throw new Error('token失效', { cause: answer })
  if (token !== getToken()) {
    if (getToken() && !(await mayReplaceSession(token))) return false
    await savesEnded()
    await forgetPreviousSession()
  }
  setThirdResoureTag(true)
  await startSession(token)
  return true
}

/** A web page that the app shows can lead its own frame to the app. */
function isInsideApp(): boolean {
  try {
    return window.top !== window && window.top?.location.origin === location.origin
  } catch {
    return false
  }
}

async function mappedProject(thirdProjectId: string): Promise<Place> {
  const answer = await GET<Place | undefined>({
    url: '/vorane-openapi/project-mapping/query-by-third',
    params: { thirdProjectId },
    ...silent,
  })
  const place = check(answer, '获取项目信息失败')
  if (!place?.estateId) throw new Error('未开通项目对接', { cause: answer })
  setThirdAuthProjectInfo(thirdProjectText({ id: place.estateId, tenantId: place.tenantId }))
  return place
}

async function loadMenus(estateId: string) {
  const { data } = await getEstateAppList({ estateId })
  if (data?.length) setTabMenus(await buildTabMenus(data))
  else logNote('outside entry: no applications')
}

async function loadUser(): Promise<UserInfo> {
  const user = check(await userInfo(silent), '获取用户信息失败')
  setLoginInfoSync(user)
  if (user.userinfo?.phone) rememberAccount(user.userinfo.phone)
  return user
}

/** Returns whether a page was opened; throws with the reason that the user is shown. */
export async function enter(query: Record<string, string>): Promise<boolean> {
  const { access_token, project_id = '', 'page-code': code, isThird, ...rest } = query
  if (!access_token) throw new PhoneError('refused', '缺少 access_token 参数')
  if (isInsideApp()) throw new PhoneError('refused', '请从原来的链接打开此页面')
  if (!(await takeOver(access_token))) {
    await goBackOrHome()
    return false
  }

  const place: Place = isThird ? await mappedProject(project_id) : { estateId: project_id, tenantId: '' }
  const user = await loadUser()
  // A link without a project means the one that the user works in.
  const estateId = place.estateId || user.currentEstateInfo?.id || ''
  if (estateId) await loadMenus(estateId)
  const tenantId = place.tenantId || user.tenant?.id
  if (!tenantId) throw new Error('租户信息为空')
  if (!code) return false

  const target = { action: 'open', estateId, tenantId, ...(await codedPage(code, rest)) }
  if (!(await openTarget(target, false))) throw new Error('加载失败，请稍后重试')
  return true
}
