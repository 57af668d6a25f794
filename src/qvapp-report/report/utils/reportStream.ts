import { firstText, isRecord } from '@/utils/looseFields'

export interface TodoItem {
  content: string
  status: string
  displayIndex: number
}

export interface ReportProgress {
  markdown: string
  todos: TodoItem[]
  isDone: boolean
}

export const noProgress: ReportProgress = { markdown: '', todos: [], isDone: false }

const contentKinds = ['', 'ai', 'aimessage', 'aimessagechunk', 'assistant', 'message', 'text', 'content']

/**
 * A list is flattened at any depth. A record gives at most one text, with `text` preferred to
 * `value`.
 */
function textsOf(content: unknown): string[] {
  if (Array.isArray(content)) return content.flatMap(textsOf)
  const candidates = isRecord(content) ? [content.text, content.value] : [content]
  return candidates.filter(text => typeof text === 'string').slice(0, 1)
}

/** A value ends at the kind of quote that opened it, so apostrophes inside it survive. */
const quotedValue = (item: string, key: string) =>
  new RegExp(`['"]${key}['"]\\s*:\\s*(['"])((?:\\\\.|(?!\\1)[^\\\\])*)\\1`)
    .exec(item)?.[2]
    .replace(/\\(['"\\])/g, '$1') ?? ''

/** The agent prints its plan as almost-JSON, with either kind of quotes. */
function parseTodos(text: string): TodoItem[] {
  const list = /\[\s*\{[\s\S]*?\}\s*\]/.exec(text)?.[0] ?? ''
  return (list.match(/\{[^}]*\}/g) ?? [])
    .map(item => ({ content: quotedValue(item, 'content'), status: quotedValue(item, 'status') }))
    .filter(({ content }) => content)
    .map((item, at) => ({ ...item, displayIndex: at + 1 }))
}

export function reduceReport(progress: ReportProgress, payload: unknown): ReportProgress {
  // A batch is folded in order, each message building on the result of the one before.
  if (Array.isArray(payload)) return payload.reduce(reduceReport, progress)
  if (!isRecord(payload)) return progress
  const kind = firstText(payload, 'type', 'message_type', 'event', 'data.type').toLowerCase()
  const texts = textsOf(payload.content)
  if (kind === 'tool') {
    const todos = parseTodos(texts.join(''))
    return todos.length ? { ...progress, todos } : progress
  }
  if (!contentKinds.includes(kind)) return progress
  // The marker counts only when it is a whole text of its own; inside a longer text it stays in
  // the markdown.
  const added = texts.filter(text => text !== '[DONE]').join('')
  return {
    ...progress,
    markdown: progress.markdown + added.replace(/\r\n/g, '\n'),
    isDone: progress.isDone || texts.includes('[DONE]'),
  }
}
