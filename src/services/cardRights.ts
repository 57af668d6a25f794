import { getAivoicePermission } from '@/api/aiVoicePermission'
import type { HttpRequestOptions } from '@/qv-base/http/http'
import { getCardPermission, setCardPermission } from '@/utils/cardPermission'

/** Loads the user's rights in the project unless they are stored. Never rejects. */
export async function ensureCardPermission(options?: HttpRequestOptions): Promise<void> {
  if (getCardPermission().length) return
  try {
    setCardPermission((await getAivoicePermission({}, options)).data ?? [])
  } catch (error) {
    console.warn('permission codes', error)
  }
}
