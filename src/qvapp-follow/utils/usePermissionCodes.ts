import { ref } from 'vue'
import { reportError } from '@/platform/log'
import { loadCardPermission } from '@/services/cardRights'
import { getCardPermission } from '@/utils/cardPermission'
import { verifyPermission } from './verifyPermission'

/** The user's permission codes; the stored ones stand in when the request fails. */
export function usePermissionCodes() {
  const codes = ref(getCardPermission())
  async function ensureFetched() {
    try {
      await loadCardPermission()
      codes.value = getCardPermission()
    } catch (thrown) {
      reportError('permission codes', thrown)
    }
  }
  return { has: (code: string) => verifyPermission(codes.value, code), ensureFetched }
}
