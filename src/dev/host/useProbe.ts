import { onMounted, onUnmounted } from 'vue'
import * as pages from '@/platform/pages'

declare global {
  interface Window {
    /** For the console and the browser tests: what the pages of this folder have gone through. */
    host: typeof pages & { log: string[]; reachedBottom: number; refreshed: number }
  }
}

window.host ??= { ...pages, log: [], reachedBottom: 0, refreshed: 0 }

/** Notes each step of a page's life as "a1 load" in the log. */
export function useProbe(name: string) {
  const page = pages.usePage()
  const note = (step: string) => window.host.log.push(`${name}${page.entry.query.n ?? ''} ${step}`)
  note('setup')
  pages.onPageLoad(() => note('load'))
  onMounted(() => note('mounted'))
  pages.onPageShow(() => note('show'))
  pages.onPageReady(() => note('ready'))
  pages.onPageHide(() => note('hide'))
  pages.onPageUnload(() => note('unload'))
  onUnmounted(() => note('unmounted'))
  return page
}
