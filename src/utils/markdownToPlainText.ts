import { emphasisAt, hideMarks, hideTextMarks, showMarks } from './markdownMarks'

const entities: Record<string, string> = {
  '&nbsp;': ' ',
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
}

const isRule = (line: string) => /^\s*([-*_])(\s*\1){2,}\s*$/.test(line)
const isTableRule = (line: string) => /^[\s|:-]+$/.test(line) && /\|/.test(line) && /-{3}|:-|-:/.test(line)

const listMark = /^\s*(?:[-*+]|\d+\.)\s+/

function withoutEmphasis(line: string): string {
  const pieces = line.split(/(\*+|_+|~~+)/)
  const opened = new Map<string, number>()
  let end = 0
  pieces.forEach((piece, index) => {
    const start = end
    end += piece.length
    if (index % 2 === 0) return
    const { opens, closes } = emphasisAt(line, start, end)
    const opening = closes ? opened.get(piece) : undefined
    if (opening !== undefined) {
      pieces[opening] = pieces[index] = ''
      opened.delete(piece)
    } else if (opens) opened.set(piece, index)
  })
  return pieces.join('')
}

function plainRow(text: string): string {
  const row = /^\s*\|(.*)\|\s*$/.exec(text)
  if (!row) return text.trimEnd()
  const cells = row[1].split('|').map(cell => cell.replace(/<br\s*\/?>\s*$/i, '').trim())
  // An empty cell keeps its place, or the next column's value would be read as its own.
  return cells.some(Boolean) ? cells.map(cell => cell || '-').join('  ') : ''
}

function plainLines(source: string): string {
  const lines: string[] = []
  let blanks = 0
  for (const line of source.split('\n')) {
    if (isTableRule(line)) continue
    const text = isRule(line) ? '' : line.replace(/^\s{0,3}#{1,6}\s+/, '').replace(/^\s{0,3}>\s?/, '')
    // A list item moves up over the empty lines before it.
    if (listMark.test(text)) lines.length -= blanks
    blanks = line.trim() ? 0 : blanks + 1
    lines.push(withoutEmphasis(plainRow(text.replace(listMark, ''))))
  }
  return lines.join('\n')
}

/** A markdown answer as people paste it into a chat. */
export function markdownToPlainText(markdown: unknown): string {
  let text = String(markdown ?? '').replace(/\r\n/g, '\n')
  text = /^\s*```(?:markdown|md)?\n([\s\S]*?)\n?```\s*$/i.exec(text)?.[1] ?? text
  text = hideTextMarks(text)
    .replace(/\\([\\`*{}[\]()#+\-.!_>])/g, (_, mark) => hideMarks(mark))
    .replace(/```[\w-]*\n([\s\S]*?)```/g, '$1')
    .replace(/`([^`\n]+)`/g, '$1')
    .replace(/!?\[(?!\d+\]\[)([^[\]]*)\](?:\([^()\n]*\)|\[\d+\])/g, '$1')
  const plain = plainLines(text)
    .replace(/ ?<br\s*\/?> ?/gi, '\n')
    .replace(/<[/!]?[a-z-]+\d?(?:[\s/][^<>]*)?>/gi, '')
    .replace(/&(?:nbsp|amp|lt|gt|quot|#39);/g, entity => entities[entity])
    .replace(/\n{3,}/g, '\n\n')
    .trim()
  return showMarks(plain)
}

/** An answer of an assistant; unlike a summary it keeps the numbers of its lists and the addresses of its links. */
export const answerToPlainText = (markdown: unknown) =>
  markdownToPlainText(
    String(markdown ?? '')
      .replace(/^([ #>]*)(\d+\.)(?=\s)/gm, (_, marks, number) => marks + hideMarks(number))
      .replace(/(!?)\[([^[\]]+)\]\((https?:[^()\s]+)\)/g, (link, picture, text, url) =>
        picture ? link : `${text} ${hideMarks(url)}`,
      ),
  )
