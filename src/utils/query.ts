/** Query texts of addresses that are no moves inside the app; those are written and read by `platform/pages`. */
import { decoded } from '@/platform/pages/query'

export type QueryValues = Record<string, unknown>

const asText = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value))

/** "a=1&b=x%20y"; absent values are left out, records and lists become JSON. */
export const buildQuery = (values: QueryValues): string =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(asText(value))}`)
    .join('&')

/** The decoded query of an address; a value is everything after the first "=". */
export function parseQuery(address: string): Record<string, string> {
  const at = address.indexOf('?')
  if (at < 0) return {}
  const pairs = address
    .slice(at + 1)
    .split('&')
    .filter(Boolean)
    .map(piece => {
      const cut = piece.indexOf('=')
      return cut < 0 ? [decoded(piece), ''] : [decoded(piece.slice(0, cut)), decoded(piece.slice(cut + 1))]
    })
  return Object.fromEntries(pairs)
}

/** The address with these values laid over its query. A hash route ("/#/page?a=1") has its query behind the route. */
export function mergeQuery(address: string, values: QueryValues): string {
  const before = /^[^#]*#!?(?=\/)/.exec(address)?.[0] ?? ''
  const rest = address.slice(before.length)
  const [, path, hash = ''] = /^([^?#]*)[^#]*(#.*)?$/s.exec(rest) as RegExpExecArray
  const query = buildQuery({ ...parseQuery(rest.slice(0, rest.length - hash.length)), ...values })
  return before + path + (query && `?${query}`) + hash
}

/** Lists become texts joined by ",", as the servers expect them in a query. */
export const joinArrayParams = <T extends QueryValues>(params: T): T =>
  Object.fromEntries(
    Object.entries(params).map(([key, value]) => [key, Array.isArray(value) ? value.join(',') : value]),
  ) as T
