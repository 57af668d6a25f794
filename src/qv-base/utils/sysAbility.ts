/** `hlv.sysAbility`: may the app show notifications, and where that is set. */
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { notificationsAllowed, openSettings } from '@/platform/permissions'
import { failureText } from '../http/failure'
import { getCurrentPlatform } from './tools'

const manualText = '请手动前往系统设置开启通知权限'

export async function getNoticeStatus(): Promise<boolean> {
  try {
    // A failed query counts as "not allowed", so callers get a plain boolean and need no catch of
    // their own.
    return await notificationsAllowed()
  } catch {
    return false
  }
}

export async function setNotice() {
  // On harmonyos the settings are not even tried: the user gets the manual hint for three seconds,
  // and nothing is logged.
  if (getCurrentPlatform() === 'harmonyos') {
    showToast({ title: manualText, icon: 'none', duration: 3000 })
    return
  }
  try {
    await openSettings('notifications')
  } catch (error) {
    reportError('phone settings', error)
    showToast(failureText(error, manualText))
  }
}
