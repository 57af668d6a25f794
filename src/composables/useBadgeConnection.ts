import { onScopeDispose, readonly, ref } from 'vue'
import { badge } from '@/platform/badge'
import { closeBadgeConnection, connectBadgeBySn, initBadgeSdk, type BleAnswer } from '@/utils/bleUtils'

const pageClosed: BleAnswer = { code: 'PAGE_CLOSED', data: null, msg: '' }

/** The phone has one connection at a time; these pages rely on it. */
const holders = new Set<object>()

/**
 * A page's Bluetooth connection to a badge. It closes with the page, unless a page beneath still uses it, and a
 * connection that completes after the page has gone is closed at once.
 */
export function useBadgeConnection() {
  const holder = {}
  const isConnected = ref(false)
  let isGone = false
  let closings = 0

  async function release() {
    holders.delete(holder)
    if (!holders.size) await closeBadgeConnection()
  }

  /** Connects with the library that was selected before. */
  async function connect(sn: string, options?: { searchTimeout?: number }): Promise<BleAnswer> {
    if (isGone) return pageClosed
    holders.add(holder)
    const closedBefore = closings
    const answer = await connectBadgeBySn(sn, options)
    if (isGone) {
      await release()
      return pageClosed
    }
    if (closings !== closedBefore) {
      // Closed while it was connecting, as when its tab was left.
      if (!holders.size) await closeBadgeConnection()
      return pageClosed
    }
    isConnected.value = answer.code === 200
    return answer
  }

  /** Selects the provider's library and connects. */
  async function open(provider: string, sn: string, options?: { searchTimeout?: number }) {
    const library: BleAnswer = isGone ? pageClosed : await initBadgeSdk(provider)
    return library.code === 200 ? connect(sn, options) : library
  }

  /** Closes the connection now, whoever else holds it. */
  function close() {
    closings++
    holders.delete(holder)
    isConnected.value = false
    return closeBadgeConnection()
  }

  const stopListening = badge.onDisconnect(() => (isConnected.value = false))
  onScopeDispose(() => {
    isGone = true
    stopListening()
    if (holders.has(holder)) void release()
  })

  return { isConnected: readonly(isConnected), isGone: () => isGone, open, connect, close }
}
export type BadgeConnection = ReturnType<typeof useBadgeConnection>
