/** Query texts of addresses that are no moves inside the app; those are written and read by `platform/pages`. */

export type QueryValues = Record<string, unknown>

function decode(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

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
      return cut < 0 ? [decode(piece), ''] : [decode(piece.slice(0, cut)), decode(piece.slice(cut + 1))]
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

const hidden = '***'
const secretName =
  /(token|ticket|password|credential)$|^((sms|verify|verification)?code|pwd|sign|authorization|cookie)$/i
/** Addresses that let their holder write to the storage: hidden whatever their form. */
const signedName = /^preSignedUrls?$/i
// Each pattern begins with fixed text: one that began with a repetition would take minutes on a very long word.
const secretEnd = 'token|ticket|password|credential'
const shortName = 'code|pwd|sign'
const names = String.raw`${secretEnd}|(?:\b|%(?:25)*(?:3F|26|23))(?:${shortName})`
const plainPair = new RegExp(`(${names})=[^&#\\s"']+`, 'gi')
const encodedPair = new RegExp(`(${names})(%(?:25)*3D)(?:(?!%(?:25)*(?:26|23|22|7D))[^&#\\s"'])+`, 'gi')
const jsonPair = new RegExp(`("(?:[\\w-]*(?:${secretEnd})|${shortName})\\\\*"\\s*:\\s*\\\\*")[^"\\\\]+`, 'gi')

const maskText = (text: string) =>
  text
    .replace(plainPair, `$1=${hidden}`)
    .replace(encodedPair, `$1$2${hidden}`)
    .replace(jsonPair, `$1${hidden}`)

/** The same text or record with tokens, passwords and codes unreadable, also inside an encoded address. */
export function maskSecrets<T>(value: T, depth = 0): T {
  if (typeof value === 'string') return maskText(value) as T
  if (typeof value !== 'object' || value === null || value instanceof Blob) return value
  if (depth > 8) return '…' as T
  if (Array.isArray(value)) return value.map(item => maskSecrets(item, depth + 1)) as T
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => {
      const isSecret =
        signedName.test(key) ||
        (secretName.test(key) && ['string', 'number'].includes(typeof item) && item !== '')
      return [key, isSecret ? hidden : maskSecrets(item, depth + 1)]
    }),
  ) as T
}
