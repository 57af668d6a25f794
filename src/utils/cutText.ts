const segmenter = new Intl.Segmenter('zh')

/**
 * The start of a text, with at most `length` code units, as `maxlength` counts them.
 * An emoji is kept whole or left out, but the first character always stays.
 */
export function cutText(text: string | null | undefined, length = Infinity): string {
  if (!text || text.length <= length) return text ?? ''
  const { index, segment } = segmenter.segment(text).containing(length)!
  return text.slice(0, index || segment.length)
}

/** Cuts a text of more than `longest` code units to `kept`, and shows that there is more. */
export function shorten(text: string | null | undefined, longest: number, kept = longest, dots = '...') {
  if (!text || text.length <= longest) return text ?? ''
  const start = cutText(text, kept)
  return start === text ? text : start + dots
}
