import { notePlatform } from '@/config/baseUrl'
import { openApp, openBrowser, openUrl } from '@/platform/apps'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { canShareTo, copyText, share } from '@/platform/share'
import { systemInfo } from '@/platform/system'
import { hostPicture } from '@/utils/pictures'

const schemes = ['xhsdiscover://home', 'xhsdiscover://', 'xiaohongshu://main', 'xiaohongshu://']

/** Tries each way into the note platform's app until one opens. */
export async function openNoteApp() {
  const { platform } = systemInfo()
  const ways =
    platform === 'android'
      ? [() => openApp('com.xingin.xhs'), () => openUrl('xiaohongshu://')]
      : schemes.map(scheme => () => openUrl(scheme))
  if (platform === 'ios') ways.push(() => openBrowser(notePlatform.explorePage))
  for (const way of ways) {
    try {
      return await way()
    } catch (error) {
      reportError('note app not opened', error)
    }
  }
  showToast('请确认已安装小红书App')
}

/** Hands a note to the platform's app. Resolves to whether that took it. */
export async function shareNote(title: string, summary: string) {
  if (!(await canShareTo('notes'))) {
    showToast('请先安装小红书App')
    return false
  }
  const whole = `${title}\n\n${summary}`.trim()
  // On iOS the app receives the picture only, and the user pastes the text.
  if (systemInfo().platform === 'ios' && whole)
    await copyText(whole).then(
      () => showToast('内容已复制'),
      () => showToast('复制失败'),
    )
  try {
    await share('notes', { image: hostPicture(notePlatform.cover), title, summary })
  } catch (error) {
    reportError('note not shared', error)
    if ((error as { reason?: string }).reason !== 'cancelled') showToast('分享失败')
    return false
  }
  showToast({ title: '分享成功', icon: 'success' })
  return true
}
