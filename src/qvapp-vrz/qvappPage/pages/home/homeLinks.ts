import { openPage, pageUrl, switchTab } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { openConfiguredPage } from '@/qv-base/webPages'
import { vrzGlobalData } from '@/qvapp-vrz/util/globalData'
import { pageEnumRoutes } from '@/vorenza/qv-base/utils/pageEnumRoutes'
import { subAppRoutes } from '@/vorenza/qv-base/utils/routes'
import { type HomeTool, readStoredJson, subAppStorageKeys } from '@/vorenza/qv-base/utils/storage'

/** Opens a tool or a to-do entry; both come from the app's own servers. */
export function openEntry({ pageEnum = '', url }: HomeTool) {
  const route = pageEnumRoutes[pageEnum]?.ZYGW
  if (route?.params) storage.set(subAppStorageKeys.tabParams, route.params)
  if (route?.pageType === 'tabbar') return switchTab(route.url)
  const target = route?.url || url
  if (target) return openConfiguredPage(target)
}

export function jumpSearch() {
  vrzGlobalData._QV_PHONE_CUSTOMERLISTPARAMS = { openSearch: true }
  return switchTab(`${subAppRoutes.consultantCustomers}?openSearch=1`)
}

/** Opens the customer page that the sibling app asked for. The request stays stored until the page is open. */
export async function followHandOver() {
  const { siblingJump } = subAppStorageKeys
  const { path, oppId, cusId } = readStoredJson<Record<'path' | 'oppId' | 'cusId', string>>(siblingJump) ?? {}
  if (path && (await openPage(pageUrl(path, { oppId, cusId, souceType: 'ivorane' }))).ok)
    storage.remove(siblingJump)
}
