import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'

/** Runs a request behind a mask and toasts its success; the HTTP layer toasts a failure. */
export async function runMasked(title: string, success: string, request: () => Promise<unknown>) {
  try {
    await masked(title, request)
  } catch (thrown) {
    reportError(title, thrown)
    return false
  }
  showToast({ title: success, icon: 'success' })
  return true
}
