/** The notice that the server puts on a user: shown once, and again when its text has changed. */
import { ask } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { getUserInfoSync } from '@/qv-base/utils/store'

const shownKey = 'NOTICE_SHOWN'

interface NoticeConfig {
  title: string
  subTitle: string
  leftButtonText: string
  closeOnClickOverlay: boolean
}

/** What a page that shows the notice holds, as reactive fields. */
export interface NoticePage {
  showNoticePopup: boolean
  noticePopupConfig: Partial<NoticeConfig>
  noticeConfirming?: boolean
}

const currentNotice = () => String(getUserInfoSync().notice ?? '')

const setNoticeShown = (notice = '') => storage.set(shownKey, notice)

function getNoticeShown(): string {
  try {
    return storage.get(shownKey) || ''
  } catch (error) {
    reportError('notice', error)
    return ''
  }
}

/** Returns whether the page now shows the notice. */
export function checkAndShowNotice(
  page: NoticePage,
  options: { title?: string; buttonText?: string; closeOnClickOverlay?: boolean } = {},
): boolean {
  try {
    const notice = currentNotice()
    if (!notice.trim() || notice === getNoticeShown()) return false
    page.noticePopupConfig = {
      title: options.title || '温馨提示',
      subTitle: notice,
      leftButtonText: options.buttonText || '知道了',
      closeOnClickOverlay: options.closeOnClickOverlay ?? false,
    }
    page.showNoticePopup = true
    return true
  } catch (error) {
    reportError('notice', error)
    return false
  }
}

/** What the user record says at this moment counts as seen. */
export function handleNoticeConfirm(page: NoticePage): boolean {
  try {
    const notice = currentNotice()
    try {
      setNoticeShown(notice)
    } catch (error) {
      reportError('notice not stored', error)
    }
    page.showNoticePopup = false
    return true
  } catch (error) {
    reportError('notice', error)
    return false
  }
}

/** Shows the notice as a dialog, one at a time. Returns whether the user has confirmed it. */
export async function confirmAndHandleNoticeClose(
  page: NoticePage | undefined,
  options: { title?: string; content?: string; confirmText?: string } = {},
): Promise<boolean> {
  if (!page || page.noticeConfirming) return false
  page.noticeConfirming = true
  try {
    const isConfirmed = await ask({
      title: options.title || '温馨提示',
      content: options.content || page.noticePopupConfig?.subTitle || '',
      confirmText: options.confirmText || '我知道了',
      showCancel: false,
    })
    return isConfirmed && handleNoticeConfirm(page)
  } catch (error) {
    reportError('notice', error)
    return false
  } finally {
    page.noticeConfirming = false
  }
}
