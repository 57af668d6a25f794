/*
 * Turns raw input into what the note pages use: received text into paragraphs and tags, those into
 * the text to share, a page query into generation options, and stored records into rows for a
 * list. The functions are pure and keep no state. Missing fields end in a default or an empty text
 * instead of an error.
 */
import { queryText, type Query } from '@/platform/pages'
import { formatDate } from '@/utils/date'
import type { NoteRecord } from './noteApi'

export const defaultIndustry = '房地产-新房'

export interface Note {
  title: string
  paragraphs: string[]
  tags: string[]
  /** The stream ended before the service had said that the note was complete. */
  isIncomplete?: boolean
}

/** Lines that begin with "#" hold the tags; the other lines are paragraphs. */
export function readNoteText(received: string): Omit<Note, 'title'> {
  const text = received.trim()
  // Text without a line break stays one paragraph, even when it begins with "#".
  if (!text.includes('\n')) return { paragraphs: text ? [text] : [], tags: [] }
  const lines = text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)
  // Splitting '#湖景 #三房' at "#" gives an empty piece, '湖景 ' and '三房'; trimming and dropping the
  // empty piece leaves the two tags.
  const tagLines = lines.filter(line => line.startsWith('#'))
  return {
    paragraphs: lines.filter(line => !line.startsWith('#')),
    tags: tagLines.flatMap(line => line.split('#').map(tag => tag.trim())).filter(Boolean),
  }
}

export function sharedText({ paragraphs, tags }: Note) {
  const whole = paragraphs.join('\n\n')
  const mark = '【正文】'
  // Whatever precedes the first body mark, such as the title line, is left out. Without the mark
  // the whole text is shared.
  const body = whole.includes(mark) ? whole.slice(whole.indexOf(mark) + mark.length).trim() : whole
  return `${body}\n\n${tags.map(tag => `#${tag}`).join(' ')}`.trimEnd()
}

/** The writing options of a generation request, from the page's query. */
export function generationParams(query: Query) {
  const flag = (key: string) => {
    // An empty text would convert to 0 and switch the option off, so it is replaced by NaN, which
    // becomes 1 below. The text '0' is truthy and stays 0.
    const value = Number(queryText(query, key) || NaN)
    return Number.isNaN(value) ? 1 : value
  }
  return {
    industry: queryText(query, 'industry') || defaultIndustry,
    knowBaseFileName: queryText(query, 'knowBaseFileName'),
    knowBaseFileId: queryText(query, 'knowBaseFileId'),
    intelSentenceEable: flag('intelSentenceEable'),
    lanStyleEnable: flag('lanStyleEnable'),
    imageAssistant: flag('imageAssistant'),
    hotKnowledge: flag('hotKnowledge'),
    contentType: queryText(query, 'contentType') || undefined,
  }
}

export function noteTime({ updateTime, createTime }: NoteRecord) {
  const time = updateTime || createTime || ''
  // The time is shown as it came when formatDate returns nothing for it.
  return formatDate(time, 'YYYY-MM-DD HH:mm') || time
}

const publishedStates = ['1', 'PUBLISHED', 'PUBLISH_SUCCESS', 'SUCCESS', 'COMPLETED']

export function noteRow(note: NoteRecord) {
  // The first field that isn't null decides, so a status of 0 hides a publishStatus beside it.
  // Upper case lets 'success' match the list above.
  const state = String(note.status ?? note.publishStatus ?? note.publishFlag ?? '').toUpperCase()
  const byValue = publishedStates.includes(state) || ['true', '1'].includes(String(note.published))
  const ownText = note.statusLabel || note.statusDesc || note.publishStatusDesc || note.publishDesc
  const stateText = ownText || (byValue ? '已发布至小红书' : '暂未发布')
  // Spreading splits by code point, so cutting at 60 can't tear an emoji's surrogate pair apart.
  const signs = [...(note.content ?? '').replace(/[\r\n]+/g, ' ').trim()]
  return {
    id: String(note.id ?? ''),
    title: note.title || '未命名笔记',
    excerpt: signs.slice(0, 60).join('') + (signs.length > 60 ? '...' : ''),
    time: noteTime(note),
    author: note.author,
    stateText,
    isPublished: byValue || stateText.includes('已发布'),
  }
}

/** The stored note of a conversation. Without a match there is none, so that no other note is marked published. */
export function noteIdOf(notes: NoteRecord[], sessionId: string) {
  const found = notes.find(note =>
    [note.sessionId || note.conversationId, note.id].map(String).includes(sessionId),
  )
  // The conversation id stands in when the matching note has no id of its own; '' means that no
  // note was found.
  return String(found?.id || found?.conversationId || '')
}
