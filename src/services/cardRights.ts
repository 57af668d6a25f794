import { getAivoicePermission } from '@/api/aiVoicePermission'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import type { HttpRequestOptions } from '@/qv-base/http/http'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { getCardPermission, setCardPermission } from '@/utils/cardPermission'

/** Loads the user's rights in the project and stores them for `checkCardPermission`. Rejects when the request fails. */
export async function loadCardPermission(options?: HttpRequestOptions): Promise<string[]> {
  const { id } = getEstateInfoSync()
  const codes = listOf((await getAivoicePermission({}, options)).data)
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
