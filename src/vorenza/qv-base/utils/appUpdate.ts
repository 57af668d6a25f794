/** The retrying update check of the standalone module. */
import { reportError } from '@/platform/log'
import { isRecording } from '@/platform/recording'
import { openUpgradePage, upgradeRoutes } from '@/platform/updates'
import { topRoute } from '@/qv-base/appOnePages'
import { sleep } from '@/qv-base/utils/tools'
import { getUpdateAppData, type UpdateResult } from '@/qv-base/utils/updateAppUtils'
import { subAppSlots } from './storage'

const mostRetries = 3
let isChecking = false

/** Offers a waiting update once, unless its page is open already. An update would cut off a recording. */
export function openPendingUpdate(): void {
  const update = subAppSlots.pendingUpdate
  if (!update || isRecording() || upgradeRoutes.includes(topRoute())) return
  subAppSlots.pendingUpdate = undefined
  openUpgradePage(update).catch(error => reportError('update page', error))
}

export async function handleAppUpdate(retries = 0): Promise<UpdateResult | false> {
  if (isChecking) return false
  isChecking = true
  const result = await getUpdateAppData().catch((): UpdateResult => ({ code: -1 }))
  isChecking = false
  subAppSlots.pendingUpdate = result.code > 0 && !result.data?.is_silently ? result.data : undefined
  openPendingUpdate()
  if (result.code >= 0 || retries >= mostRetries) return result
  await sleep(1000)
  return handleAppUpdate(retries + 1)
}
