/** A tapped notification names a page, which opens as soon as the tab bar is there. */
import { reportError } from '@/platform/log'
import { openPage, switchTab } from '@/platform/pages'
import { subAppMessageApi } from '../api/message'
import { getAuthConfig, type Id, subAppSlots } from './storage'

/**
 * Takes the path and clears it before any await, so overlapping calls open it once. It is also
 * gone when there is no menu or the move fails.
 */
export async function watchPushClick(): Promise<boolean> {
  const path = subAppSlots.pendingPushPath
  subAppSlots.pendingPushPath = ''
  const { menu } = getAuthConfig()
  if (!path || !Array.isArray(menu)) return false
  // An entry that isn't visible has no tab, so its path opens as a page.
  const isTab = menu.some(entry => entry?.visible && entry.pagePath === path)
  const moved = await (isTab ? switchTab(path) : openPage(path))
  if (!moved.ok) reportError('push jump', moved.error)
  return moved.ok
}

/**
 * A new tap replaces a path still waiting. The read mark doesn't wait for the tab bar.
 */
export async function handlePushClick(path: unknown, sendId?: Id): Promise<void> {
  subAppSlots.pendingPushPath = typeof path === 'string' ? path : ''
  if (subAppSlots.tabbarReady) await watchPushClick()
  if (!sendId) return
  await subAppMessageApi
    .msgAppRead({ sendId, type: 'startAPP' })
    .catch(error => reportError('read mark', error))
}
