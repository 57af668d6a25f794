export interface TextSegment {
  text: string
  active: boolean
}

export interface HighlightOptions {
  /** Mark the first hit only. */
  first?: boolean
  ignoreCase?: boolean
}

/** The word as a pattern that matches just itself. */
export const literal = (word: string) => word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** Whether a text holds what somebody typed to find it, in any letter case. */
export const isFoundBy = (typed: string, text: unknown) =>
  String(text ?? '')
    .toLowerCase()
    .includes(typed.trim().toLowerCase())

function hitsOf(text: string, word: string, { first, ignoreCase }: HighlightOptions): [number, number][] {
  const hits: [number, number][] = []
  for (const { index, 0: found } of text.matchAll(new RegExp(literal(word), ignoreCase ? 'gi' : 'g'))) {
    hits.push([index, index + found.length])
    if (first) break
  }
  return hits
}

/** Cuts a text where the words, taken as plain text, stand in it. Hits that touch become one. */
export function buildHighlightSegments(
  text: unknown,
  words: unknown,
  options: HighlightOptions = {},
): TextSegment[] {
  const whole = String(text ?? '')
  const wanted = [words].flat().map(word => String(word ?? '').trim())
  const hits = wanted
    .flatMap(word => (word ? hitsOf(whole, word, options) : []))
    .sort((one, other) => one[0] - other[0])

  const segments: TextSegment[] = []
  let at = 0
  for (const [start, end] of hits) {
    const last = segments.at(-1)
    if (last?.active && start <= at) {
      last.text += whole.slice(at, Math.max(at, end))
    } else {
      if (start > at) segments.push({ text: whole.slice(at, start), active: false })
      segments.push({ text: whole.slice(start, end), active: true })
    }
    at = Math.max(at, end)
  }
  if (at < whole.length || !segments.length) segments.push({ text: whole.slice(at), active: false })
  return segments
}

/** The pieces of each text; only the first text that holds the keyword is marked, at its first hit. */
export function splitByKeyword(texts: unknown[], keyword: unknown): TextSegment[][] {
  let found = false
  return texts.map(text => {
    const segments = buildHighlightSegments(text, found ? '' : keyword, { first: true })
    found ||= segments.some(({ active }) => active)
    return segments
  })
}
