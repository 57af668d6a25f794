import { menuCatalogue } from '@/qv-base/utils/menuCatalogue'
import { redirectTab } from '@/qv-base/utils/tools'
import { markForceTempGroup } from './storage'

/** The customer tab with the temporary group that is stored. */
export async function openTemporaryGroup() {
  markForceTempGroup()
  await redirectTab(menuCatalogue.APP_CUSTOMER.pagePath)
}
