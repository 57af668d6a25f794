import { goBackOrHome } from '@/composables/goBackOrHome'
import { queryTexts, usePage } from '@/platform/pages'
import { upUserInfo } from '@/qv-base/session'

/** The query of a device page, and the way out: the app's first-run flow has to be resumed. */
export function useDeviceEntry() {
  const options: Record<string, string | undefined> = queryTexts(usePage().entry.query)
  const isFormApp = options.source === 'app'
  const hasRefreshPage = options.hasRefreshPage === 'true'

  async function skipInitialCard() {
    if (!isFormApp || !hasRefreshPage) await goBackOrHome()
    if (isFormApp) await upUserInfo(hasRefreshPage)
  }

  return {
    options,
    deviceNo: options.deviceNo ?? '',
    isFormApp,
    skipInitialCard,
    /** The back of a detail page. */
    onBack: () => (isFormApp ? upUserInfo(true) : goBackOrHome()),
  }
}
