import { getAivoicePermission } from '@/api/aiVoicePermission'
import { setCardPermission } from '@/utils/cardPermission'

/** Loads the user's badge rights and stores them for `checkCardPermission`. Rejects when the request fails. */
export async function loadCardPermission() {
  const { data } = await getAivoicePermission()
  setCardPermission(data ?? [])
}
