import type { ThisPage } from '@/platform/pages'
import { screenInfo } from '@/platform/screen'

/** The player lies over the end of the page. */
const playerRoom = 80

/** Brings a step into view, below the title bar; one that is not drawn gives way to `otherwise`. */
export function scrollToStep({ find, scrollTo }: ThisPage, fileId: string, otherwise?: string) {
  const navRoom = screenInfo().statusBarHeight + 56
  const step = `#step-${CSS.escape(fileId)}`
  const box = find(step)?.getBoundingClientRect()
  if (box && box.top >= navRoom && box.bottom <= window.innerHeight - playerRoom) return
  const selector = box ? step : otherwise
  if (selector) scrollTo({ selector, top: -navRoom })
}
