import { cutText, shorten } from '@/utils/cutText'
import type { TextSegment } from '@/utils/highlight'
import { findMatchPhoneIndex } from '@/utils/phone'

const longestName = 14

const pieces = (before: string, hit = '', after = ''): TextSegment[] =>
  [before, hit, after].map((text, at) => ({ text, active: at === 1 })).filter(piece => piece.text)

/** A name cut to 14 characters. The search text is marked only where it starts within the first four. */
export function nameSegments(name: string, match: string): TextSegment[] {
  const start = match ? name.indexOf(match) : -1
  const end = start + match.length
  const dots = name.length > longestName ? '...' : ''
  if (start < 0) return pieces(shorten(name, longestName))
  if (start > 3) return pieces(`${cutText(name, longestName)}...`)
  if (end > longestName) return pieces(`${name.slice(0, start)}...`)
  return pieces(name.slice(0, start), match, cutText(name, longestName).slice(end) + dots)
}

/** Of several numbers the one that holds the search text, as `display` shows it, with the hit marked. */
export function phoneSegments(
  phones: string,
  match: string,
  display: (phone: string) => string,
): TextSegment[] {
  const numbers = phones.split(',')
  const shown = display(numbers.find(number => number.includes(match)) ?? numbers[0])
  const hit = findMatchPhoneIndex(shown, match)
  return hit
    ? pieces(shown.slice(0, hit.index), hit.str, shown.slice(hit.index + hit.str.length))
    : pieces(shown)
}
