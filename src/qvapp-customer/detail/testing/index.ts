/** For unit tests: the customer's page with the views that `setup` returns. It can be shown, hidden and closed. */
import { createApp, type VNodeChild } from 'vue'
import { createPinia } from 'pinia'
import { pageKey } from '@/platform/pages/hooks'
import { loadPage, makePage, runHooks } from '@/platform/pages/stack'
import type { Commands } from '../commands'
import { provideDetail, type CustomerDetail } from '../context'

/**
 * Stands for a journey without a chosen track or visit, so parts can call these commands in tests
 * that set up no journey.
 */
const emptyJourney: Partial<Commands> = {
  getActiveTrack: () => undefined,
  getActiveVisitId: () => undefined,
  getActiveVisitTimes: () => undefined,
  refreshCurrentTrackSummary: async () => {},
}

export function openDetail(query: string, setup: (detail: CustomerDetail) => void | (() => VNodeChild)) {
  const page = makePage(`/qvapp-customer/detail/index${query}`, undefined, undefined, 0)
  // Assigned while app.mount runs the set-up, so it is there before openDetail returns.
  let detail!: CustomerDetail
  const app = createApp({
    setup() {
      detail = provideDetail()
      // Offered first, so that the commands exist once the test's own set-up runs.
      detail.offer(emptyJourney)
      const render = setup(detail)
      loadPage(page)
      return render ?? (() => null)
    },
  })
  app.use(createPinia()).provide(pageKey, page)
  const root = document.createElement('div')
  app.mount(root)
  const turn = (isShown: boolean) => () => {
    // Changed before the hooks run, so that they find the new state.
    page.shown.value = isShown
    runHooks(page, isShown ? 'show' : 'hide')
  }
  return {
    detail,
    root,
    show: turn(true),
    hide: turn(false),
    close() {
      // The unload hooks run while the app is still mounted, as unmounting would stop its
      // watchers.
      runHooks(page, 'unload')
      app.unmount()
    },
  }
}
