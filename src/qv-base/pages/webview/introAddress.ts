import { queryText, type Query } from '@/platform/pages'
import { getToken } from '../../utils/store'
import { isTrustedAddress } from '../../webPages'

/** Adds the session token to a trusted address. */
export function introAddress(query: Query, configured: boolean): string {
  const address = queryText(query, 'url')
  const token = getToken()
  if (!address || !token || !isTrustedAddress(address, configured)) return address
  const [, path, fragment = ''] = /^([^#]*)(#.*)?$/s.exec(address)!
  return `${path}${path.includes('?') ? '&' : '?'}token=${encodeURIComponent(token)}${fragment}`
}
