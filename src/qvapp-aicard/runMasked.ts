import { showLoading, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'

/** Runs a request behind a mask and toasts its success; the HTTP layer toasts a failure. */
export async function runMasked(title: string, success: string, request: () => Promise<unknown>) {
  const hide = showLoading({ title, mask: true })
  try {
    await request()
  } catch (thrown) {
    reportError(title, thrown)
    return false
  } finally {
    hide()
  }
  showToast({ title: success, icon: 'success' })
  return true
}
