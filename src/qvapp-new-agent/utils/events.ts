/*
 * Turns stream messages into events with one set of field names and reads their meaning.
 * `normalizeAgentEvent` starts from the record that `payloadOf` finds; `classifyComponentEvent`
 * then separates cards and card statuses from other events, while `deltaText` and `finalMessageOf`
 * read the text and the end of a reply from the event's data. Nothing is remembered between calls,
 * so the text written so far has to be passed in.
 */
import {
  firstFilled,
  firstPresent,
  firstText,
  isRecord,
  parseJsonObject,
  readRecord,
  type LooseRecord,
} from '@/utils/looseFields'
import type { SseMessage } from '@/utils/sse'
import { cardTypes, protocolVersion } from '../protocol'
import { isCardType, type AgentComponent } from './cards'
import { normalizeEmployeeCommentComponent } from './comment'

export interface AgentStreamEvent {
  id: string
  conversationId: string
  threadId: string
  runId: string
  threadEventSeq: number
  seq: number
  event: string
  ts: string
  data: any
  raw: LooseRecord
}

type PluginMessage = Partial<SseMessage> & { rawText?: string }

function payloadOf(message: PluginMessage): LooseRecord {
  // Data that is already an object is used as it is; otherwise the raw text is preferred to
  // `data`.
  if (typeof message.data === 'object' && message.data) return message.data
  const payload = firstFilled(message, 'rawData', 'rawText', 'data') ?? '{}'
  // Only records are events. Anything else, such as "3.50" or "true", is a piece of a reply as sent.
  return readRecord(payload) ?? { data: payload === 'null' ? null : payload }
}

/**
 * Used only when the payload has no `event` of its own: { type: 'end' } becomes "run.completed". A
 * type not listed here gives way to the payload's `name`, if it has one.
 */
const namesOfTypes: Record<string, string> = { message: 'message.delta', end: 'run.completed' }

export function normalizeAgentEvent(message: PluginMessage): AgentStreamEvent {
  const raw = payloadOf(message)
  const type = raw.type || message.event || ''
  const seqPaths = ['thread_event_seq', 'threadEventSeq', 'data.thread_event_seq', 'data.threadEventSeq']
  // A sequence number that is missing or unreadable becomes 0. A payload without `data` serves as
  // its own data, so flat and nested events are read alike.
  return {
    id: firstText(raw, 'id') || message.id || '',
    conversationId: firstText(raw, 'conversation_id', 'conversationId'),
    threadId: firstText(raw, 'thread_id', 'threadId'),
    runId: firstText(raw, 'run_id', 'runId', 'data.run_id', 'data.runId', 'data.task_id'),
    threadEventSeq: Number(firstPresent(raw, ...seqPaths)) || 0,
    seq: Number(raw.seq || raw.sequence) || 0,
    event: String(raw.event || namesOfTypes[type] || raw.name || type || 'message'),
    ts: firstText(raw, 'ts', 'timestamp'),
    data: raw.data ?? raw,
    raw,
  }
}

type ComponentEvent =
  | { kind: 'component'; event: AgentComponent }
  | { kind: 'status'; event: LooseRecord }
  | { kind: 'text'; text: string; event: LooseRecord }

export function classifyComponentEvent({ data, raw }: AgentStreamEvent): ComponentEvent | undefined {
  // The card may be the data, JSON text inside it, or the payload itself. The first record with a
  // `type` wins, from the inside out.
  const event = [data, raw.data, raw]
    .map(candidate => parseJsonObject(candidate) ?? candidate)
    .find(candidate => isRecord(candidate) && candidate.type)
  if (event?.type !== 'component' && event?.type !== 'component_status') return undefined
  // An event that fails this test, or has an unknown card type or status, is not dropped: it falls
  // through to the text at the end.
  const isCurrent = event.protocol_version === protocolVersion && event.event_id
  if (event.type === 'component_status') {
    if (
      isCurrent &&
      event.component_event_id &&
      ['started', 'completed', 'incomplete'].includes(event.status)
    )
      return { kind: 'status', event }
  } else if (
    isCurrent &&
    isCardType(event.component_type) &&
    (isRecord(event.props) || isRecord(event.data))
  ) {
    const isComment = event.component_type === cardTypes.comment
    return { kind: 'component', event: isComment ? normalizeEmployeeCommentComponent(event) : event }
  }
  const text = firstText(event, 'fallback_text', 'text', 'props.draft', 'data.draft', 'message')
  // The blank lines keep the notice a paragraph of its own in the markdown around it.
  return { kind: 'text', text: `\n\n${text || '有一项内容暂时无法显示'}\n\n`, event }
}

/** Not trimmed: a delta may be a single space or line break. */
export function deltaText(data: unknown): string {
  // Records and booleans found here give an empty string, so no "[object Object]" gets into the
  // reply.
  const piece = isRecord(data) ? firstFilled(data, 'delta', 'content', 'text', 'message', 'output') : data
  return typeof piece === 'string' || typeof piece === 'number' ? String(piece) : ''
}

/**
 * The final message of "run.completed", with the structured response added as a JSON item, if need be to the text
 * `written` so far.
 */
export function finalMessageOf(data: any, written = ''): unknown {
  const message = firstFilled(
    data,
    'final_message',
    'finalMessage',
    'message.final_message',
    'message.finalMessage',
  )
  if (!data?.structured_response) return message
  const block = { type: 'json', data: data.structured_response, metadata: { kind: 'structured_response' } }
  // A bare message becomes the content of a new record. Without a message the written text takes
  // its place, and if that is empty too, the JSON item stands alone.
  const record = isRecord(message)
    ? message
    : { role: 'assistant', content: message ?? (written || undefined) }
  const content = [firstPresent(record, 'content', 'contents', 'text') ?? []].flat()
  // A reply written as JSON is the structured response itself.
  const isShown = content.some(item => item?.type === 'json' || parseJsonObject(item?.text ?? item))
  // When the JSON is already there, the message goes back unchanged, so the structured response is
  // not shown twice.
  return isShown ? message : { ...record, content: [...content, block] }
}
