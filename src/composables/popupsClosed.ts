import { until } from '@vueuse/core'
import { newestFrame } from './frames'

/** For a change to the page that would take an open popup away, and with it what is entered there. */
export async function popupsClosed(page: number): Promise<void> {
  const frame = newestFrame(page)
  if (!frame?.isPopup) return
  await until(frame.opening()).toBe(false)
  await popupsClosed(page)
}
