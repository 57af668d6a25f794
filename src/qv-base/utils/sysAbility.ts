/** `hlv.sysAbility`: may the app show notifications, and where that is set. */
import { showToast } from '@/platform/dialogs'
import { notificationsAllowed, openSettings } from '@/platform/permissions'
import { getCurrentPlatform } from './tools'

export async function getNoticeStatus(): Promise<boolean> {
  try {
    return await notificationsAllowed()
  } catch {
    return false
  }
}

export async function setNotice() {
  if (getCurrentPlatform() === 'harmonyos') {
    showToast({ title: '请手动前往系统设置开启通知权限', icon: 'none', duration: 3000 })
    return
  }
  try {
    await openSettings('notifications')
    console.log('打开设置成功')
  } catch (error) {
    console.error('打开设置失败', error)
  }
}
