/** A page's part in the analytics plug-in. */
import { analytics } from '@/platform/analytics'
import { logNote } from '@/platform/log'
import { onPageShow, onPageUnload } from '@/platform/pages'
import { getCurrentInstance } from 'vue'

interface PageMixin {
  methods?: Record<string, (...args: any[]) => any>
  onShow?(): void
  onUnload?(): void
}

/** Tells the plug-in when the page is shown and closed; `_setPageProperty` adds properties under the page's name. */
export function useQtAnalyticsPage(pageName: string | (() => string)) {
  const _getInlinePageName = () => (typeof pageName === 'function' ? pageName() : pageName)
  onPageShow(() => analytics.onPageStart(_getInlinePageName()))
  onPageUnload(() => analytics.onPageEnd(_getInlinePageName()))
  return {
    _getInlinePageName,
    _setPageProperty: (properties: Record<string, unknown> = {}) =>
      analytics.setPageProperty(_getInlinePageName(), properties),
  }
}

/** Takes over an options-style page part: its methods bound to the page, its hooks registered. */
export function useQtPageMixins(
  mixin: PageMixin | (() => PageMixin),
): Record<string, (...args: any[]) => any> {
  const page = getCurrentInstance()?.proxy as Record<string, any> | null | undefined
  if (!page) {
    logNote('useQtPageMixins: no page is being set up')
    return {}
  }
  const { methods = {}, onShow, onUnload } = typeof mixin === 'function' ? mixin() : mixin
  const bound = Object.fromEntries(Object.entries(methods).map(([name, method]) => [name, method.bind(page)]))
  // The methods call each other through the page.
  Object.assign(page, bound)
  if (onShow) onPageShow(() => onShow.call(page))
  if (onUnload) onPageUnload(() => onUnload.call(page))
  return bound
}
