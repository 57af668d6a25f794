/*
 * Compares the current role code with fixed codes, giving a computed flag for each of three roles
 * and one for all three together.
 */
import { computed } from 'vue'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

export function useRoleFlags() {
  const isOneOf = (...codes: string[]) => computed(() => codes.includes(getCurrentIdsSync().roleCode))
  return {
    isSaleManager: isOneOf('XSJL'),
    isTeamManager: isOneOf('TDJL'),
    isConsultant: isOneOf('ZYGW'),
    isSaleManagerOrTeamManagerOrConsultant: isOneOf('XSJL', 'TDJL', 'ZYGW'),
  }
}
