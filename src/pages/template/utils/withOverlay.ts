import { withReread } from '@/composables/useReread'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'

/** Runs `task` under a loading overlay and returns whether it succeeded. A failure is shown as a toast. */
export async function withOverlay(title: string, fallback: string, task: () => Promise<unknown>) {
  try {
    await withReread(() => masked(title, task))
    return true
  } catch (thrown) {
    reportError(fallback, thrown)
    showToast(failureText(thrown, fallback))
    return false
  }
}
