/** `hlv.updateAppUtils`: asks for a newer app, installs silent packages and offers the others. */
import { customRef } from 'vue'
import { showToast } from '@/platform/dialogs'
import { download } from '@/platform/http'
import { reportError } from '@/platform/log'
import { isRecording } from '@/platform/recording'
import { storage } from '@/platform/storage'
import {
  checkUpdate,
  cloudFileUrl,
  installUpdate,
  openUpgradePage,
  type UpdateInfo,
} from '@/platform/updates'
import { feature } from '../features'
import { storageKeys } from './store'

export interface UpdateResult {
  code: number
  data?: Partial<UpdateInfo> | any
  msg?: string
}

/** The version of an update that was offered without a prompt; pages show a badge while it is set. */
const localVersion = customRef<string>((track, trigger) => ({
  get: () => (track(), storage.get(storageKeys.updateVersion) || ''),
  set(version) {
    storage.set(storageKeys.updateVersion, version)
    trigger()
  },
}))
export const getLocalVersion = () => localVersion.value
export const updateLocalVersion = (version = '') => void (localVersion.value = version)

/**
 * Why no update can be installed now, as it restarts the app. A phone recording whose upload is cut off would have to be
 * sent again by hand.
 */
export function updateObstacle(): string {
  if (isRecording()) return '录音结束后可更新'
  return feature('phoneRecording')?.isSending() ? '录音上传后可更新' : ''
}
/** An update that nobody asked for also waits until nothing entered would be lost. */
const mustWait = async () => !!updateObstacle() || Boolean(await feature('forms')?.hasInput())

/** The check runs after every page move, and a package is installed once. */
const installed = new Set<string>()

async function installSilently(url: string) {
  if (installed.has(url)) return
  installed.add(url)
  try {
    if (!(await mustWait())) {
      const { status, filePath } = await download({ url })
      if (status !== 200) return
      // A recording may have begun meanwhile.
      if (!(await mustWait())) return await installUpdate(filePath)
    }
    installed.delete(url)
  } catch (error) {
    installed.delete(url)
    reportError('silent update', error)
  }
}

let found: UpdateInfo | undefined
/** The mandatory version that waits for the end of a recording; the user is told once. */
let announced: string | undefined

export async function getUpdateAppData(isExplicit = false): Promise<UpdateResult> {
  let update: UpdateInfo | undefined
  try {
    update = await checkUpdate(isExplicit)
  } catch (error) {
    throw { code: -1, data: error, msg: (error as Error)?.message || '获取更新数据失败' }
  }
  if (!update) return { code: -1, data: {}, msg: '没检测到数据失败' }
  const { code, message } = update
  if (code < 0) return { code, data: { ...update }, msg: message || '检测云函数报错处理' }
  if (code === 0) return { code, data: { ...update }, msg: '没有更新' }
  if (!(code > 0)) return { code: -1, data: {}, msg: '获取更新数据失败getUpdate' }
  const url = update.url?.startsWith('cloud') ? (await cloudFileUrl(update.url)) || update.url : update.url
  const data = { ...update, url }
  if (data.is_silently) await installSilently(url)
  else found = data
  return { code, data, msg: message || '检测成功' }
}

/** Opens the upgrade page for what the last check found. */
export const updateAppPage = () => openUpgradePage(found)

/** `isExplicit`: the user asked, so everything that may be shown is shown. */
export async function checkAppUpdate(isExplicit = false): Promise<UpdateResult> {
  try {
    const result = await getUpdateAppData(isExplicit)
    const { is_silently, is_mandatory, show_dialog, version = '' } = result.data ?? {}
    if (result.code <= 0 || is_silently) {
      if (getLocalVersion()) updateLocalVersion()
    } else if (is_mandatory && updateObstacle()) {
      if (isRecording() && announced !== version) {
        showToast({ title: '有重要更新，录音结束后需要安装', duration: 3000 })
        announced = version
      }
    } else if (is_mandatory) {
      await updateAppPage()
    } else if (isExplicit || getLocalVersion() !== version || !version) {
      if (isExplicit ? updateObstacle() : show_dialog && (await mustWait())) return result
      // Offered once: who declines can go on working, and the badge on the settings pages stays.
      updateLocalVersion(version)
      if (show_dialog || isExplicit) await updateAppPage()
    }
    return result
  } catch (error) {
    reportError('app update', error)
    return { code: -1 }
  }
}
