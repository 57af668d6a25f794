import { getAivoicePermission } from '@/api/aiVoicePermission'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { isRefusal } from '@/qv-base/http/failure'
import type { HttpRequestOptions } from '@/qv-base/http/http'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { getCardPermission, setCardPermission } from '@/utils/cardPermission'

/**
 * Loads the user's rights in the project and stores them for `checkCardPermission`. When the request fails, the
 * stored ones hold; it rejects when there are none, and after a refusal.
 */
export async function loadCardPermission(options?: HttpRequestOptions): Promise<string[]> {
  const { id } = getEstateInfoSync()
  let codes: string[]
  try {
    codes = listOf((await getAivoicePermission({}, options)).data)
  } catch (error) {
    const stored = getCardPermission()
    if (isRefusal(error) || !stored.length) throw error
    return stored
  }
  // The user may have moved to another project during the request.
  if (id === getEstateInfoSync().id) setCardPermission(codes)
  return codes
}

/** Loads the rights unless they are stored. Never rejects. */
export async function ensureCardPermission(options?: HttpRequestOptions): Promise<void> {
  if (getCardPermission().length) return
  try {
    await loadCardPermission(options)
  } catch (error) {
    reportError('permission codes', error)
  }
}
