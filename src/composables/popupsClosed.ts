import { until } from '@vueuse/core'
import { newestForm } from './forms'

/** For a change to the page that would take an open popup away, and with it what is entered there. */
export async function popupsClosed(page: number): Promise<void> {
  const form = newestForm(page)
  if (!form?.isPopup) return
  await until(form.opening()).toBe(false)
  await popupsClosed(page)
}
