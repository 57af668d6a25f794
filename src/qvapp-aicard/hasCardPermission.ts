/*
 * Waits for the card rights to load, then checks the code.
 */
import { checkCardPermission } from '@/utils/cardPermission'
import { loadCardPermission } from '@/services/cardRights'

export async function hasCardPermission(code: string) {
  await loadCardPermission()
  return checkCardPermission(code)
}
