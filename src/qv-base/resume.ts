/** A plain cold start shows the stored first tab at once, and rebuilds the session behind it. */
import { launchText } from '@/platform/app'
import { loadRoutes, relaunch } from '@/platform/pages'
import { checkAppOnePage, isPageFor, topRoute } from './appOnePages'
import { firstTab } from './firstTab'
import { replayOfflinePush } from './navigationTarget'
import { firstTabIsThere, returnEnum, upUserInfo } from './session'
import { getOffLinePushData } from './utils/globalData'
import type { MenuItem } from './utils/gutils'
import * as store from './utils/store'

const hasTarget = () =>
  Boolean(launchText() || Object.keys(getOffLinePushData()).length || JSON.parse(store.getNfcFirstPage()).url)

/** Returns nothing when the full flow must come first: the session is incomplete, or the start has a target. */
export async function storedFirstTab(): Promise<string | undefined> {
  if (!store.isUserLoginAndEstateReady() || hasTarget()) return undefined
  if (store.getLoginInfoSync().userinfo?.forceChangePwd) return undefined
  await loadRoutes().catch(() => {})
  const tabIds = store.getSelfMenuIds()
  return firstTab(store.getAllMenu<MenuItem>().filter(({ id }) => tabIds.includes(id)))?.pagePath
}

let isRunning = false

/** The flow may still close all pages, so pushes and links wait for its end. */
export const isResuming = () => isRunning

export async function resumeSession(shownTab: string) {
  isRunning = true
  const outcome = (await upUserInfo(true, { shownTab }))?.customData.returnEnum
  await firstTabIsThere()
  isRunning = false
  // The first page explains why there is no project.
  if (outcome === returnEnum.noProject) await relaunch('/pages/index/index')
  else if (outcome !== returnEnum.held && !isPageFor('isOnTheWay', topRoute()) && !checkAppOnePage())
    await replayOfflinePush()
}
