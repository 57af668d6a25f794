/** Entrances that the servers configure: a page of the app or a web page, with its parameters. */
import { AppConfig, BaseUrlOem, isLunexEdition } from '@/config/baseUrl'
import { send } from '@/platform/http'
import { reportError } from '@/platform/log'
import { maskedLookup } from '@/platform/masked'
import { openPage } from '@/platform/pages'
import { decoded } from '@/platform/pages/query'
import { storage } from '@/platform/storage'
import { servicePost } from '@/qv-base/http/serviceRequest'
import { refusesSessionRoute } from '@/qv-base/appOnePages'
import { resolveConfigParams } from '@/qv-base/utils/config-resolver'
import { appConfigPrefix } from '@/qv-base/utils/gutils'
import { hasMenu, uiHelper } from '@/qv-base/utils/hlv'
import type { ReportData, ReportEvent } from '@/qv-base/utils/logs'
import { getThirdAuthProjectInfo, getThirdResoureTag, getToken, storageKeys } from '@/qv-base/utils/store'
import { redirectTab, withoutQuery } from '@/qv-base/utils/tools'
import {
  isTrustedAddress,
  isWebPageRoute,
  openConfiguredPage,
  openWebPage,
  withSessionToken,
} from '@/qv-base/webPages'
import { analyticsEvents } from '@/utils/qt-analytics'
import { mergeQuery, parseQuery } from '@/utils/query'

export interface Entrance {
  id?: string
  name?: string
  /** A route with its query, or a web address. */
  path?: string
  /** JSON text of further query values. */
  params?: string
  type?: string
  preset?: unknown
  bizId?: unknown
  code?: string
  bizCode?: string
  key?: string
  [field: string]: unknown
}

const startReceptionPath = '/qvapp-aicard/receive/index'
const lunexReceptionPath = '/qvapp-lunex-card/pages/start-reception/index?source=customer'
const robotPath = '/qvapp-resources/ai/robot'

function entranceRequestHeaders(token: string): Record<string, string> {
  const project = getThirdAuthProjectInfo()
  return {
    'X-Source-Platform': AppConfig.sourcePlatform,
    'X-Platform-Client': BaseUrlOem.sourcePlatform.toLowerCase(),
    ...(token && { 'X-Auth-Token': token }),
    ...(token &&
      getThirdResoureTag() && { Authorization: `Bearer ${token}`, ...(project && { 'X-Project': project }) }),
  }
}

const plain = (text: unknown) =>
  String(text ?? '')
    .replace(/[_\s-]/g, '')
    .toLowerCase()

const isReceptionStart = (path: string, { name, code, bizCode, key }: Entrance) =>
  withoutQuery(path) === startReceptionPath ||
  ['开始接诊', '开始接待'].includes(plain(name)) ||
  ['startreception', 'qvcusstartreception'].includes(plain(code || bizCode || key))

/** Who named the entrance: the app's servers, a message of a trusted web page, or anybody else. */
export type EntranceSource = 'server' | 'trustedPage' | 'outside'

/** Whether the user's own values may be filled in: they must not reach a host that the servers didn't name. */
const mayFill = (path: string, source: EntranceSource) =>
  isTrustedAddress(path, source === 'server') ||
  (source === 'trustedPage' && !path.startsWith('http') && !isWebPageRoute(path))

/** Where the entrance leads, with its parameters and the user's own values filled in. */
export function entrancePath(entrance: Entrance, source: EntranceSource = 'server'): string {
  const { params, type, preset, bizId, name } = entrance
  const path = entrance.path ?? ''
  const fill = (text: string) => (mayFill(path, source) ? resolveConfigParams(text) : text)
  let target = fill(path)
  try {
    // Values are configured as they stand in an address.
    const configured = Object.entries(params ? JSON.parse(params) : {}).map(([key, value]) => [
      key,
      typeof value === 'string' ? fill(decoded(value)) : value,
    ])
    const values = { ...Object.fromEntries(configured), ...(type === 'GROUP' && { preset, bizId, name }) }
    if (Object.keys(values).length) target = mergeQuery(target, values)
  } catch (error) {
    reportError('parameters of the entrance', error)
  }
  return isLunexEdition() && isReceptionStart(target, entrance) ? lunexReceptionPath : target
}

/** The address with the session's token; a page may first ask the server where it really is. */
async function webAddress(path: string, configured: boolean): Promise<string | undefined> {
  const address = withSessionToken(path, configured)
  if (parseQuery(address).isRequest !== '1') return address
  try {
    const token = isTrustedAddress(path, configured) ? getToken() : ''
    const { data } = await send({
      url: address,
      header: entranceRequestHeaders(token),
      redirect: token && !configured ? 'error' : 'follow',
    })
    if (data?.data && typeof data.data === 'string') return data.data
    throw new Error('no address')
  } catch (error) {
    reportError('web page address', error)
    uiHelper.showToast('获取页面地址失败')
    return undefined
  }
}

async function open(path: string, entrance: Entrance, configured: boolean): Promise<boolean> {
  if (path.startsWith('http')) {
    const url = await maskedLookup(() => webAddress(path, configured))
    if (url) await openWebPage(url, { configured })
    return Boolean(url)
  }
  if (refusesSessionRoute(path)) return false
  if (hasMenu(withoutQuery(entrance.path ?? ''))) await redirectTab(path)
  else await (configured ? openConfiguredPage(path) : openPage(path))
  return true
}

/** Opens an entrance and records the click; never throws. Pass `source` for one that the servers didn't configure. */
export async function openEntrance(
  entrance: Entrance,
  report?: ((event: ReportEvent, data: ReportData) => void) | null,
  buttonTitle = '',
  source: EntranceSource = 'server',
): Promise<void> {
  try {
    const path = entrancePath(entrance, source)
    if (entrance.type?.toUpperCase() === 'PAGE' && path.startsWith(robotPath))
      storage.set(storageKeys.aiAgentStore, { module: JSON.parse(entrance.params || '{}').module })
    if (!(await open(path, entrance, source === 'server'))) return
    // Anybody may have made up this entrance, so its click doesn't count.
    if (source === 'outside') return

    // Entrances that a web page makes up have no id to count the click under.
    const click = `/app/page-config/config/click:${encodeURIComponent(String(entrance.id))}`
    const record = () => servicePost({ prefix: appConfigPrefix, url: click, isShowToast: 'none' })
    if (entrance.id && (await record()).error) return
    report?.({ eventType: 'button_click' }, { button_title: buttonTitle || entrance.name })
    analyticsEvents.Common.clickTopEntry(entrance.name || buttonTitle)
  } catch (error) {
    reportError('entrance', error)
  }
}
