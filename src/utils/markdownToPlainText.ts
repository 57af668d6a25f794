const entities: Record<string, string> = {
  '&nbsp;': ' ',
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
}

const escapable = '\\`*{}[]()#+-.!_>'
const kept = 0xe000

const isRule = (line: string) => /^\s*([-*_])(\s*\1){2,}\s*$/.test(line)
const isTableRule = (line: string) => /^[\s|:-]+$/.test(line) && /\|/.test(line) && /-{3}|:-|-:/.test(line)

const listMark = /^\s*(?:[-*+]|\d+\.)\s+/

function plainRow(text: string): string {
  const row = /^\s*\|(.*)\|\s*$/.exec(text)
  if (!row) return text.trimEnd()
  const cells = row[1].split('|').map(cell => cell.trim())
  return cells.filter(Boolean).join('  ')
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
    lines.push(plainRow(text.replace(listMark, '')))
  }
  return lines.join('\n')
}

/** A markdown answer as people paste it into a chat. */
export function markdownToPlainText(markdown: unknown): string {
  let text = String(markdown ?? '').replace(/\r\n/g, '\n')
  text = /^\s*```(?:markdown|md)?\n([\s\S]*?)\n?```\s*$/i.exec(text)?.[1] ?? text
  text = text
    .replace(/\\([\\`*{}[\]()#+\-.!_>])/g, (_, mark) => String.fromCharCode(kept + escapable.indexOf(mark)))
    .replace(/```[\w-]*\n([\s\S]*?)```/g, '$1')
    .replace(/`([^`\n]+)`/g, '$1')
    .replace(/!?\[([^[\]]*)\](?:\([^()\n]*\)|\[[^[\]]*\])/g, '$1')
  return plainLines(text)
    .replace(/\*\*(?=\S)((?:[^*\n]|\*(?!\*))+)\*\*/g, '$1')
    .replace(/__(?=\S)((?:[^_\n]|_(?!_))+)__/g, '$1')
    .replace(/\*(?=\S)([^*\n]*\S)\*/g, '$1')
    .replace(/(^|\W)_(?=\S)([^_\n]*[^_\s])_(?!\w)/gm, '$1$2')
    .replace(/~~([^~\n]+)~~/g, '$1')
    .replace(/<\/?[a-z!][^<>]*>/gi, '')
    .replace(/&(?:nbsp|amp|lt|gt|quot|#39);/g, entity => entities[entity])
    .replace(/[\ue000-\ue00f]/g, mark => escapable[mark.charCodeAt(0) - kept])
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}
