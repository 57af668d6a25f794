import { isRecord } from '@/utils/looseFields'

/** The text of a value in any of the shapes that the recording assistant sends. */
export function collectText(value: unknown): string {
  if (value === null || value === undefined) return ''
  if (Array.isArray(value)) return value.map(collectText).filter(Boolean).join('\n')
  if (!isRecord(value)) return String(value)
  const { text } = value
  const own = [text, value.value, value.content, text?.value || undefined, text?.content, text?.value].find(
    candidate => typeof candidate === 'string',
  )
  return own ?? collectText(value.data || value.delta || value.output || value.message)
}

const isJsonShaped = (text: string) => ['{}', '[]'].includes(text.charAt(0) + text.slice(-1))

export function tryParseJsonLoosely(text: unknown): unknown {
  if (typeof text !== 'string' || !isJsonShaped(text.trim())) return undefined
  for (const candidate of [text.trim(), text.trim().replace(/[\r\n]/g, '')]) {
    try {
      return JSON.parse(candidate)
    } catch {
      // Models break lines inside strings; the next candidate has no line breaks.
    }
  }
  return undefined
}

/** What a line starts with: `*emphasis*`, which stays as it is, or a list mark that lacks its space. */
const emphasisOrListMark = /^(\*(?![\s*])(?:[^*\n]|\*\*)*(?:[^\s*]|\*\*)\*(?!\*))|^([-+*])(?!\2)(?=[^\s\d])/gm

/** Repairs the markdown of an answer so far: wrapping fences, escaped list marks, missing spaces. */
export const normalizeStreamingMarkdown = (text: string) =>
  text
    .replace(/\r\n/g, '\n')
    .replace(/^\s*```(?:markdown|md)[ \t]*\n([\s\S]*)\n```\s*$/i, '$1')
    .replace(/^```(?:markdown|md)[ \t]*\n/i, '')
    .replace(/\n```[ \t]*$/, (fence, _, whole: string) => (whole.match(/^```/gm)!.length % 2 ? '' : fence))
    .replace(/^[ \t]*markdown[ \t]*$/gim, '')
    .replace(/^(\d+)\\\.(?=\s|$)/gm, '$1.')
    .replace(/^\\([-+*])(?= )/gm, '$1')
    .replace(/^(?!#\d)(#{1,6})(?=[^\s#])/gm, '$1 ')
    .replace(/^(\d+\.)(?=[^\s\d.])/gm, '$1 ')
    .replace(emphasisOrListMark, (mark, emphasis) => (emphasis ? mark : `${mark} `))
