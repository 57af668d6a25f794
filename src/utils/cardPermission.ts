/** The permission codes of the badge module, and the one test of a code against any such list. */
import { shallowRef } from 'vue'
import { persistPrefix } from '@/constants/storage'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'

export const cardStorageKeys = {
  macId: '_AI_CARD_MAC_ID',
  lastConnectWifiTime: '_AI_CARD_LAST_CONNECT_WIFI_TIME',
  estateInfo: '_AI_CARD_ESTATE_INFO',
  permission: '_AI_CARD_PERMISSION',
  marketPinTopFirst: `${persistPrefix}MARKET_PIN_TOP_FIRST`,
} as const

/** A code with "@" must be listed itself; any other passes by itself or by "*". */
export const hasPermissionCode = (codes: readonly string[] | null | undefined, code: string) =>
  Boolean(codes?.includes(code) || (!code.includes('@') && codes?.includes('*')))

/** Storage is not reactive: this makes computed values follow the codes. */
const changes = shallowRef(0)

/** The user's codes in the project; pages store them before they decide what to show. */
export function setCardPermission(codes: string[] = []) {
  storage.set(cardStorageKeys.permission, codes)
  changes.value++
}

export function getCardPermission(): string[] {
  void changes.value
  const codes = storage.get(cardStorageKeys.permission)
  return Array.isArray(codes) ? codes : []
}

export function checkCardPermission(code: string): boolean {
  try {
    return hasPermissionCode(getCardPermission(), code)
  } catch (error) {
    reportError('badge permission', error)
    return false
  }
}

/** Projects whose recordings a language model reads. */
export const getNLP = (codes: readonly string[]) =>
  codes.includes('@av:nlp:zhipu') ||
  (codes.includes('@av:nlp:rcrai') && hasPermissionCode(codes, 'av:panke:1'))
