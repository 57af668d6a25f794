import { isOwnAddress } from '@/config/baseUrl'
import { queryText, type Query } from '@/platform/pages'
import { getToken } from '../../utils/store'
import { isFromOutside } from '../../webPages'

/** The address with the session's token, unless a jump from outside leads to somebody else's host. */
export function introAddress(query: Query): string {
  const address = queryText(query, 'url')
  const token = getToken()
  if (!address || !token || (isFromOutside(query) && !isOwnAddress(address))) return address
  const [, path, fragment = ''] = /^([^#]*)(#.*)?$/s.exec(address)!
  return `${path}${path.includes('?') ? '&' : '?'}token=${encodeURIComponent(token)}${fragment}`
}
