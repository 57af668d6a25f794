/** A plain cold start shows the stored first tab at once, and rebuilds the session behind it. */
import { launchText } from '@/platform/app'
import { loadRoutes, relaunch } from '@/platform/pages'
import { networkType } from '@/platform/system'
import { checkAppOnePage, isPageFor, topRoute } from './appOnePages'
import { firstTab, openFirstTab } from './firstTab'
import { replayOfflinePush } from './navigationTarget'
import { closingAll, firstTabIsThere, returnEnum, upUserInfo } from './session'
import { getHasLaunchSwitchEstate } from './utils/globalData'
import type { MenuItem } from './utils/gutils'
import * as store from './utils/store'

/** A tapped push is not counted: `resumeSession` opens it above the stored tab. */
const hasTarget = () => Boolean(launchText() || JSON.parse(store.getNfcFirstPage()).url)

/** Returns nothing when the full flow must come first: the session is incomplete, or the start has a target. */
export const storedFirstTab = async () => (hasTarget() ? undefined : lastFirstTab())

async function lastFirstTab(): Promise<string | undefined> {
  if (!store.isUserLoginAndEstateReady()) return undefined
  if (store.getLoginInfoSync().userinfo?.forceChangePwd) return undefined
  await loadRoutes().catch(() => {})
  const tabIds = store.getSelfMenuIds()
  return firstTab(store.getAllMenu<MenuItem>().filter(({ id }) => tabIds.includes(id)))?.pagePath
}

let isRunning = false
/** The tab of a start whose flow got no answer, and the session that it belongs to. */
let missed: { shownTab: string; session: string } | undefined
let isStart = true

const currentSession = () => [store.getToken(), store.getEstateInfoSync().id].join()

/** The flow may still close all pages, so pushes and links wait for its end. */
export const isResuming = () => isRunning

export async function resumeSession(shownTab: string, isQuiet = false) {
  isRunning = true
  isStart = false
  missed = undefined
  const outcome = (await upUserInfo(true, { shownTab, isQuiet }))?.customData.returnEnum
  await firstTabIsThere()
  isRunning = false
  if (!outcome || outcome === returnEnum.userFailed) missed = { shownTab, session: currentSession() }
  // The first page explains why there is no project.
  if (outcome === returnEnum.noProject)
    await closingAll(async () => (await relaunch('/pages/index/index')).ok)
  // If the session has ended, the push waits for the next login.
  else if (outcome === returnEnum.held || !store.getToken()) return
  else if (!isPageFor('isOnTheWay', topRoute()) && !checkAppOnePage()) await replayOfflinePush()
}

/**
 * After a start without an answer: shows the last known first tab with what the start was to open, and returns whether
 * there is one. Only for a start, as the server may work in another project after a switch that got no answer.
 */
export async function openLastFirstTab(): Promise<boolean> {
  const shownTab = isStart && !getHasLaunchSwitchEstate() ? await lastFirstTab() : undefined
  isStart = false
  if (!shownTab) return false
  await openFirstTab(shownTab, 0, { splash: Promise.resolve(false) })
  missed = { shownTab, session: currentSession() }
  return true
}

/** Repeats the flow of a start without a network. Returns whether it was still due. */
export async function resumeMissedSession(): Promise<boolean> {
  if (!missed || isRunning || (await networkType()) === 'none') return false
  if (missed?.session !== currentSession()) missed = undefined
  if (!missed) return false
  await resumeSession(missed.shownTab, true)
  return true
}
