/** `hlv.tools`: small things that every page uses. None throws; a failure is logged and a neutral value answered. */
import { openBrowser } from '@/platform/apps'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { relaunch } from '@/platform/pages'
import { openSettings } from '@/platform/permissions'
import { pxToRpx as toRpx, rpxToPx as toPx, screenInfo } from '@/platform/screen'
import { systemInfo, vibrate } from '@/platform/system'
import { feature } from '../features'
import { failureText } from '../http/failure'
import { setActiveTabId, tabBarEvents } from './globalData'
import { getTabMenus, menuCatalogue, type MenuItem } from './gutils'
import { getAllMenu, isUserLoginAndEstateReady } from './store'
import { requestAndroid } from './sysPermission'

export { getDataType } from '@/utils/dataType'
export { createMacId } from './store'

/** Compares dotted versions: 1 when `a` is higher, -1 when lower, 0 when equal or no texts. */
export function checkVersion(a: unknown, b: unknown): 1 | 0 | -1 {
  if (typeof a !== 'string' || typeof b !== 'string') return 0
  // A part that is no number counts as 0, so "1.2.beta" is read as 1, 2, 0.
  const [left, right] = [a, b].map(version => version.split('.').map(part => Number(part) || 0))
  // Runs to the end of the longer version and fills the shorter with zeros: "1.2" equals "1.2.0".
  // Parts compare as numbers, so "1.10" is higher than "1.9".
  for (let part = 0; part < Math.max(left.length, right.length); part++) {
    const difference = (left[part] ?? 0) - (right[part] ?? 0)
    if (difference !== 0) return difference > 0 ? 1 : -1
  }
  return 0
}

/** "13800000001" becomes "138 0000 0001". */
export const formatPhone = (phone: unknown) =>
  String(phone ?? '')
    .replace(/\s/g, '')
    .replace(/(\d{3})(\d{0,4})(\d{0,4})/, '$1 $2 $3')

export const getCurrentPlatform = (): string => systemInfo().platform

/**
 * iOS answers 1 without asking for anything here. Elsewhere the result may also be the failure
 * object of `requestAndroid`, so test for 1 and not for a truthy value.
 */
export const getLocation = async () =>
  getCurrentPlatform() === 'ios' ? 1 : requestAndroid('android.permission.ACCESS_FINE_LOCATION')

// The page unit is the rpx.
export const pxToRpx = (px: number) => toRpx(px)
export const rpxToPx = (value = 0) => toPx(value)
export const getSafeHeight = () => pxToRpx(screenInfo().safeAreaInsets?.bottom ?? 0)
export const getStatusBarHeight = () => pxToRpx(screenInfo().statusBarHeight ?? 0)
export const getStatusH = getStatusBarHeight

export async function openSetBlue() {
  try {
    await openSettings('bluetooth')
  } catch (error) {
    reportError('bluetooth settings', error)
    // Other platforms only get the log entry. On iOS the dialog merely explains the way, and its
    // answer is not used.
    if (getCurrentPlatform() !== 'ios') return
    await ask({
      title: '需要手动开启蓝牙',
      content: '由于iOS系统限制，需要您手动前往：设置 > 蓝牙，开启蓝牙功能',
      cancelText: '稍后设置',
      confirmText: '我知道了',
    })
  }
}

export async function openSystemBrowser(url: string) {
  if (!url) return
  try {
    await openBrowser(url)
  } catch (error) {
    showToast({ title: `打开浏览器失败：${JSON.stringify(error)}`, icon: 'none', duration: 3000 })
  }
}

export async function openSystemSetting() {
  try {
    await openSettings('app')
  } catch (error) {
    reportError('app settings', error)
    showToast(failureText(error, '请手动前往系统设置'))
  }
}

/**
 * "/pages/a?x=1" becomes "/pages/a", the form in which `openTab` compares a path with the menus.
 */
export const withoutQuery = (path: string) => path.split('?')[0]

async function relaunchTab(path: string, id: string) {
  // A failed move comes back as a result and is not thrown. The active tab changes only after
  // success, so the bar keeps its state when the page did not open.
  const moved = await relaunch(path)
  if (!moved.ok) return reportError('tab', moved.error, path)
  // Set before the event, so that a listener which reads the id finds the new one.
  setActiveTabId(id)
  events.emit(tabBarEvents.upTabBar, {})
}

/** Relaunches the app on a tab page, which closes all others. */
export async function openTab(path: string) {
  if (!path) return
  // The query is dropped for the lookup alone; the relaunch gets the full path. A page outside the
  // tab menus opens too, with "" as the active id.
  const menu = getTabMenus().find(({ pagePath }) => pagePath === withoutQuery(path))
  await relaunchTab(path, menu?.id ?? '')
}

/** For a tap: asks first when something entered would be lost. */
export async function redirectTab(path: string) {
  // Only a plain `false` stops the move. Without the forms feature the answer is `undefined`, and
  // the tab opens unasked.
  if (path && (await feature('forms')?.mayCloseAll({ savesGoOn: true })) !== false) await openTab(path)
}

/** The first page of the app's menus. The workbench where the company has the sales module alone. */
export function homeTab(): MenuItem | undefined {
  const isHome = ({ contentType, pageType }: MenuItem) =>
    contentType === 'page' && pageType !== 'subApplication'
  // The order matters: a page in the tab bar wins over one found only in the full menu, and the
  // workbench comes last. If all three fail the result is `undefined`, and `redirectToHome` stays
  // where it is.
  return (
    getTabMenus().find(isHome) ??
    getAllMenu<MenuItem>().find(isHome) ??
    (isUserLoginAndEstateReady() ? menuCatalogue.workbench : undefined)
  )
}

export async function redirectToHome() {
  const tab = homeTab()
  // Passes the id along instead of calling `openTab`, which searches the tab menus alone and would
  // lose the id of a page found elsewhere.
  if (tab) await relaunchTab(tab.pagePath, tab.id)
}

export const sleep = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))

export const vibrateShort = () => vibrate()
