/** Masks secrets in logs and usage events, and personal data in error reports. */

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

const maskPairs = (text: string) =>
  text
    .replace(plainPair, `$1=${hidden}`)
    .replace(encodedPair, `$1$2${hidden}`)
    .replace(jsonPair, `$1${hidden}`)

/** The same text or record with tokens, passwords and codes unreadable, also inside an encoded address. */
export function maskSecrets<T>(value: T, depth = 0): T {
  if (typeof value === 'string') return maskPairs(value) as T
  if (typeof value !== 'object' || value === null || value instanceof Blob || value instanceof Error)
    return value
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

/** Characters. Any message fits; masking much longer texts would be slow. */
const longest = 1000
const alone = (digits: string) => new RegExp(`(^|\\D)${digits}(?!\\d)`, 'g')
const personal: [RegExp, string][] = [
  // A signed address opens its file for everybody.
  [/(https?:\/\/[^\s?#"'<>]+)[?#][^\s"'<>]*/gi, '$1?…'],
  // A JSON error quotes the text that it could not parse, which has quotes of its own.
  [/"(.*"|.*$)/gs, '"…"'],
  // Names and texts, also inside an address.
  [/(%(25)*[89A-F][\dA-F]){2,}/gi, '…'],
  [/\p{Script=Han}[^\s&=:;,'"(){}[\]]*/gu, '…'],
  [/[\w.+-]{1,64}@[\w-]+\.[\w.]+/g, hidden],
  [alone(String.raw`(\+?86[ -]?)?1[3-9]\d([ -]?\d{4}){2}`), `$1${hidden}`],
  [alone(String.raw`0\d{2,3}[ -]?\d{7,8}`), `$1${hidden}`],
  // An identity card holds the day of birth.
  [alone(String.raw`\d{6}(19|20)\d\d(0\d|1[0-2])([0-2]\d|3[01])\d{3}[\dXx]`), `$1${hidden}`],
]
/** A long id of letters and digits may be a token; its beginning is enough to compare two. */
const shortenTokens = (text: string) =>
  text.replace(/[\w-]{20,}/g, word =>
    /\d/.test(word) && /[a-z]/i.test(word) ? `${word.slice(0, 6)}…` : word,
  )

/** Removes names, phone numbers, sentences and secrets from a text; ids, codes and technical words stay. */
export const maskPersonal = (text: string): string =>
  shortenTokens(
    personal.reduce(
      (masked, [pattern, by]) => masked.replace(pattern, by),
      maskPairs(text.slice(0, longest)),
    ),
  )
