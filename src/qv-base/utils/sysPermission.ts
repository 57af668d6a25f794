/*
 * Turns the phone's three lists for a permission request into one value to compare. A failure is
 * returned instead of thrown, so a caller must tell the `{ code, message }` object from the
 * numbers.
 */
import { logNote } from '@/platform/log'
import { askPermissions, type AndroidPermission } from '@/platform/permissions'
import { systemInfo } from '@/platform/system'

export const isIOS = () => systemInfo().platform === 'ios'

/** Asks the phone for one permission: 1 granted, 0 denied now, -1 denied for good, or the failure of the request. */
export async function requestAndroid(
  permission: AndroidPermission,
): Promise<1 | 0 | -1 | { code: number | string; message: string }> {
  try {
    const { granted, deniedPresent, deniedAlways } = await askPermissions([permission])
    for (const name of granted) logNote('permission granted', name)
    for (const name of deniedPresent) logNote('permission refused', name)
    for (const name of deniedAlways) logNote('permission refused for good', name)
    if (deniedAlways.length > 0) return -1
    // Both conditions count: if all three lists come back empty, nothing was refused but nothing
    // was granted either, and the answer is 0.
    return deniedPresent.length === 0 && granted.length > 0 ? 1 : 0
  } catch (error) {
    const { code, message } = error as { code: number | string; message: string }
    return { code, message }
  }
}
