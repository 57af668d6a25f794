/** The start of a text that fits `maxWidth`, where an ASCII character counts 1 and any other 16-bit unit 2. */
export function cutByWidth(text: string, maxWidth: number): string {
  let width = 0
  let kept = ''
  for (const character of text) {
    width += character.charCodeAt(0) < 128 ? 1 : 2 * character.length
    if (width > maxWidth) break
    kept += character
  }
  return kept
}
