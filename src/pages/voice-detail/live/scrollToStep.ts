import type { ThisPage } from '@/platform/pages'
import { screenInfo } from '@/platform/screen'

/** Brings a step below the title bar; one that is not drawn gives way to `otherwise`. */
export function scrollToStep({ find, scrollTo }: ThisPage, fileId: string, otherwise?: string) {
  const step = `#step-${CSS.escape(fileId)}`
  const selector = find(step) ? step : otherwise
  if (selector) scrollTo({ selector, top: -(screenInfo().statusBarHeight + 56) })
}
