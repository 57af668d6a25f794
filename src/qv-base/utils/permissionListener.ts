/** Says why a permission is asked for while the system's question is up, and where to grant it when none came. */
import { isAppShown } from '@/platform/app'
import { ask, showToast } from '@/platform/dialogs'
import { logNote, reportError } from '@/platform/log'
import { showBanner } from '@/platform/overlay'
import {
  openSettings,
  permissionState,
  watchPermissionRequests,
  type AndroidPermission,
} from '@/platform/permissions'
import { storage } from '@/platform/storage'
import { failureText } from '../http/failure'
import { bannerTexts, permissionExplanations, permissionKeyOf } from './permissionExplanations'
import { storageKeys } from './store'
import { isIOS } from './sysPermission'

/** Covers the app's own show that follows when the system's question is gone. */
const flowEnd = 1000

let stopWatching: (() => void) | undefined
let completed = true
let isFlowActive = false
let flowTimer: ReturnType<typeof setTimeout> | undefined
let hideBanner: (() => void) | undefined

/** The system has the user's attention: the app's hide is not the user leaving. */
export function markPermissionFlowStart(): void {
  clearTimeout(flowTimer)
  isFlowActive = true
}
export function markPermissionFlowComplete(): void {
  clearTimeout(flowTimer)
  flowTimer = setTimeout(() => (isFlowActive = false), flowEnd)
}
export const isPermissionFlowActive = (): boolean => isFlowActive

export function showTopView(key = 'RECORD_AUDIO'): void {
  hideTopView()
  hideBanner = showBanner(bannerTexts(key, storage.get(storageKeys.curPage) ?? ''))
}
export function hideTopView(): void {
  hideBanner?.()
  hideBanner = undefined
}

/** The flow ends when the app shows again, or by itself where the settings opened beside the app or not at all. */
export async function openPermissionSettings(): Promise<void> {
  markPermissionFlowStart()
  try {
    await openSettings('app')
  } finally {
    setTimeout(() => isAppShown() && markPermissionFlowComplete(), flowEnd)
  }
}

async function offerSettings(key: string) {
  const { name, explain } = permissionExplanations[key]
  const content = `开启${name}权限后，才能${explain}`
  if (!(await ask({ title: '温馨提示', content, confirmText: '去设置' }))) return
  await openPermissionSettings().catch(thrown => {
    reportError('settings', thrown)
    showToast(failureText(thrown, `请手动前往系统设置开启${name}权限`))
  })
}

function finish() {
  completed = true
  hideTopView()
  markPermissionFlowComplete()
}

function watch() {
  let key = ''
  let wasAsked = false
  return watchPermissionRequests({
    request(names) {
      logNote('permission request', names)
      completed = false
      wasAsked = false
      markPermissionFlowStart()
      key = permissionKeyOf(names)
    },
    confirm(names) {
      logNote('permission confirm', names)
      markPermissionFlowStart()
      wasAsked = true
      key ||= permissionKeyOf(names)
      if (key) showTopView(key)
    },
    async complete(names) {
      const asked = key
      if (names.length && !wasAsked && permissionExplanations[asked]) {
        const state = await permissionState(`android.permission.${asked}` as AndroidPermission)
        if (state !== 'granted') void offerSettings(asked)
      }
      finish()
    },
  })
}

/** On every show of the app. */
export function listenerFunc(): void {
  stopFunc()
  if (isFlowActive) markPermissionFlowComplete()
  if (!stopWatching && !isIOS()) stopWatching = watch()
}

/** On every hide; a request that is under way goes on being heard. */
export function stopFunc(): void {
  if (!completed || !stopWatching) return
  hideTopView()
  stopWatching()
  stopWatching = undefined
}

export const permissionListener = {
  listenerFunc,
  stopFunc,
  showTopView,
  hideTopView,
  markPermissionFlowStart,
  markPermissionFlowComplete,
  isPermissionFlowActive,
}
