/** List filters kept per phone number, across tenants and projects. */
import { persistPrefix } from '@/constants/storage'
import { storage } from '@/platform/storage'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'

/**
 * These strings are the endings of the stored keys. Changing one, even the small l in lIST, leaves
 * the filters saved under it unread.
 */
export const pankeStorageKeys = {
  estateInfo: '_AI_PANKE_ESTATE_INFO',
  permission: '_AI_PANKE_PERMISSION',
  listRecentFilter: '_AI_PANKE_lIST_RECENT_FILTER',
  saleRecordingFilter: '_AI_PANKE_SALE_RECORDING_FILTER',
} as const

export interface SavedFilterCondition {
  fieldCode: string
  defVal?: any[] | null
  [field: string]: any
}

/**
 * The phone number enters the key once user, tenant and estate are all known; until then the key
 * has no phone part. It is worked out anew for each read and write, so another login gets another
 * list.
 */
function keyOf(name: string) {
  const { userinfo, tenant } = getLoginInfoSync()
  const phone = userinfo && tenant && getEstateInfoSync().id ? userinfo.phone : ''
  return `${persistPrefix}${phone ?? ''}${name}`
}

/** Anything but a list (damaged text, the `{ clear: true }` marker) means no filter. */
function read<T>(name: string): T[] {
  try {
    const list = JSON.parse(storage.get(keyOf(name)) || '[]')
    // Empty entries such as null are dropped, so callers can read fields of what is left.
    return Array.isArray(list) ? list.filter(Boolean) : []
  } catch {
    return []
  }
}
const write = (name: string, list: readonly unknown[]) => storage.set(keyOf(name), JSON.stringify(list))

export const getRecentFilter = <T = SavedFilterCondition>() => read<T>(pankeStorageKeys.listRecentFilter)
/**
 * Called without a list it stores '[]', which reads back as no filter.
 */
export const setRecentFilter = (list: readonly object[] = []) =>
  write(pankeStorageKeys.listRecentFilter, list)

export const getSaleRecordingFilter = () => read<SavedFilterCondition>(pankeStorageKeys.saleRecordingFilter)
export const setSaleRecordingFilter = (list: readonly SavedFilterCondition[] = []) =>
  write(pankeStorageKeys.saleRecordingFilter, list)
