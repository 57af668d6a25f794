import { queryText, type Query } from '@/platform/pages'
import { mergeQuery } from '@/utils/query'
import { getToken } from '../../utils/store'
import { isTrustedAddress } from '../../webPages'

/** Adds the session token to a trusted address. */
export function introAddress(query: Query, configured: boolean): string {
  const address = queryText(query, 'url')
  const token = getToken()
  if (!address || !token || !isTrustedAddress(address, configured)) return address
  return mergeQuery(address, { token })
}
