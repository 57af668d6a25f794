import { literal } from './highlight'

/** Phone texts of the second module: "86", "00852", "00853" and "00886" before the digits. */
type Region = 'dalu' | 'hongkong' | 'macao' | 'taiwan'

const regions: Record<string, Region> = { '00852': 'hongkong', '00853': 'macao', '00886': 'taiwan' }

const formats: Record<Region, [pattern: RegExp, shown: string]> = {
  dalu: [/^(\d{3})(\d{0,4})(\d{0,4})$/, '$1 $2 $3'],
  hongkong: [/^.*?\d{5}(\d{4})(\d{4})$/, '+852 $1 $2'],
  macao: [/^.*?\d{5}(\d{4})(\d{4})$/, '+853 $1 $2'],
  taiwan: [/^.*?\d{5}(\d{3})(\d{3})(\d{3})$/, '+886 $1 $2 $3'],
}

export const withoutBlanks = (phone: unknown) => String(phone ?? '').replace(/\s/g, '')

/** Chinese keyboards also write full-width digits. */
export const digitsOf = (typed: string) => typed.normalize('NFKC').replace(/\D/g, '')

/** A typed or pasted text without its blanks and hyphens. */
export const unspaced = (typed: unknown) =>
  String(typed ?? '')
    .normalize('NFKC')
    // Contacts copied on a phone come with invisible direction marks.
    .replace(/[\s\u202a-\u202e\u2066-\u2069\p{Pd}]/gu, '')

/** A typed or pasted number without its blanks, hyphens and code of the mainland. The stars of hidden digits stay. */
export const plainNumber = (typed: unknown) => unspaced(typed).replace(/^(?:\+|00)86|^86(?=1[\d*]{10}$)/, '')

/** What to search for. Of a text that is more than a phone number, only the outer blanks go. */
export function searchKeyword(typed: string): string {
  const number = plainNumber(typed)
  // "3-1201" is a house, and "0086" may end a number. Only a whole number may be written with hyphens and code.
  const isPhone = /^1[\d*]{10}$/.test(number) || (/^[\d*]+$/.test(number) && !/-|^\s*0086/.test(typed))
  return isPhone ? number : typed.trim()
}

const withoutPrefix = (phone: string) => phone.replace(/^\d+_/, '')

/** The first three and the last four digits, "####" between them. */
export function maskPhoneMiddle(phone: unknown): string {
  const digits = withoutBlanks(phone)
  return /^\d{8,}$/.test(digits) ? `${digits.slice(0, 3)}####${digits.slice(-4)}` : digits
}

export const phoneRegionOf = (phone: unknown): Region => regions[String(phone ?? '').slice(0, 5)] ?? 'dalu'

export function formatPhoneByRegion(phone: unknown): string {
  const digits = withoutBlanks(phone)
  const [pattern, shown] = formats[phoneRegionOf(digits)]
  return digits.replace(pattern, shown)
}

/** Where a searched number stands in a shown one, whose digits may be grouped by blanks. */
export function findMatchPhoneIndex(
  shown: unknown,
  searched: unknown,
): { index: number; str: string } | undefined {
  const text = String(shown ?? '')
  const find = (digits: string) => {
    const characters = Array.from(digits, literal)
    const match = characters.length ? new RegExp(` ?${characters.join(' ?')} ?`).exec(text) : null
    return match ? { index: match.index, str: match[0] } : undefined
  }
  const whole = withoutBlanks(text)
  const wanted = withoutBlanks(searched)
  return find(wanted) ?? (whole && whole !== wanted && wanted.includes(whole) ? find(whole) : undefined)
}

/** The first of several stored numbers that are joined by ",", without the area before "_". */
export const firstNumber = (phones: unknown): string => withoutPrefix(withoutBlanks(phones).split(',')[0])

/** The visible ends of the one number with hidden digits, and how many are hidden. */
export function splitHiddenPhone(phone: unknown) {
  const hidden = withoutBlanks(phone)
    .split(',')
    .find(one => one.includes('*'))
  const [, start = '', stars = '', end = ''] = /^([^*]*)(\*+)(.*)$/.exec(withoutPrefix(hidden ?? '')) ?? []
  return { tel_1: start, tel_2: stars.length, tel_3: end }
}

/**
 * The hidden digits out of what was typed for them, which may be the whole number. Undefined when there are too many
 * digits and they don't fit the visible ends.
 */
export function hiddenDigits(typed: string, start: string, count: number, end: string): string | undefined {
  const digits = digitsOf(typed)
  if (digits.length <= count) return digits
  const number = plainNumber(digits)
  const rest = number.slice(start.length)
  return number.startsWith(start) && end.startsWith(rest.slice(count)) ? rest.slice(0, count) : undefined
}
