import { checkCardPermission, getCardPermission } from '@/utils/cardPermission'
import { loadCardPermission } from '@/services/cardRights'

/** Asks the server. Without a response the stored codes decide; with none stored, the failure is thrown. */
export async function hasCardPermission(code: string) {
  try {
    await loadCardPermission()
  } catch (error) {
    if (!getCardPermission().length) throw error
  }
  return checkCardPermission(code)
}
