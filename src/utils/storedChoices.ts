/** The stored value of a choice field, read the same way by every editor. */
import { trimmedText } from './looseFields'

/** One chosen option, by its id or its name, or the text of "其他". */
export interface StoredPart {
  id?: string
  text?: string
  isOther?: boolean
}

/** Shown texts name "其他" before what was typed there. */
const withoutMark = (text: string) => text.replace(/(^|[、,，])其他-(?=.)/g, '$1')

/** The values that a text joins. A name or a typed text may hold the very mark with which others are joined. */
export function partsOfText(
  joined: unknown,
  isName: (text: string) => boolean,
  isMultiple = true,
): StoredPart[] {
  const whole = withoutMark(trimmedText(joined))
  if (!whole) return []
  if (!isMultiple) return [{ text: whole }]
  const pieces = whole.split(/([,，;；|、])/)
  const textOf = (from: number, to: number) => pieces.slice(from, to).join('').trim()
  const texts: string[] = []
  let typedFrom = 0
  for (let at = 0; at < pieces.length; at += 2) {
    let end = pieces.length
    while (end > at && !isName(textOf(at, end))) end -= 2
    if (end < at) continue
    texts.push(textOf(typedFrom, Math.max(typedFrom, at - 1)), textOf(at, end))
    typedFrom = end + 1
    at = end - 1
  }
  texts.push(textOf(typedFrom, pieces.length))
  return texts.filter(Boolean).map(text => ({ text }))
}

/**
 * Finds the options that a stored value names. What none of them stands for is kept too: a named id in `missing`, any
 * other text as the text of "其他". An editor shows both until the user takes them back.
 */
export function readChoices<O extends { status?: number }>(
  parts: readonly StoredPart[],
  options: readonly O[],
  keysOf: (option: O) => { id: string; names: readonly string[] },
) {
  const inUseFirst = [...options].sort((a, b) => Number(a.status === 0) - Number(b.status === 0))
  const find = ({ id, text }: StoredPart) =>
    inUseFirst.find(option => id && keysOf(option).id === id) ??
    inUseFirst.find(option => text && keysOf(option).names[0] === text) ??
    inUseFirst.find(option => text && keysOf(option).names.includes(text))
  const chosen = new Set<O>()
  const missing: StoredPart[] = []
  const typed: string[] = []
  for (const part of parts) {
    const option = part.isOther ? undefined : find(part)
    if (option) chosen.add(option)
    else if (part.id && part.text && !part.isOther) missing.push(part)
    else if (part.text) typed.push(part.text)
  }
  return { chosen: [...chosen], missing, otherText: typed.join(',') }
}
