/** The entries of a conversation, and how event payloads become parts of them. */
import { firstText, isRecord, parseJsonObject, type LooseRecord } from '@/utils/looseFields'
import { contentTypes, type ClawStreamEvent } from '../protocol'
import type { ChatRequest } from './clawApi'
import type { ClawAttachment } from './clawAttachment'
import { parseClawMessageText, type ClawSegment, type SkillReference } from './clawMessageText'
import { uniqueId } from './clawRequest'

export interface ClawToolCall {
  callId: string
  name: string
  type: string
  status: string
}

type ClawProcessItem =
  { id: string; type: 'reasoning'; text: string } | { id: string; type: 'tool_call'; toolCall: ClawToolCall }

export interface ClawProcess {
  reasoningText: string
  toolCalls: ClawToolCall[]
  processItems: ClawProcessItem[]
}

export interface ClawMessageFile {
  id?: string
  fileId?: string
  name: string
  fileName?: string
  artifactSource?: string
  available?: boolean
  url?: string
  mimeType?: string
  size?: number | null
}

interface Entry {
  messageId: string
  /** Stays the same when the service names the message later. */
  _localKey: string
  createdAt: string | number | null
}

export interface ClawUserMessage extends Entry {
  role: 'user'
  text: string
  files?: ClawAttachment[]
  skills?: SkillReference[]
  rawText?: string
  displayRawText?: string
  segments?: ClawSegment[]
  unplacedFiles?: ClawAttachment[]
}

export interface ClawReply extends Entry, ClawProcess {
  role: 'assistant'
  text: string
  files: ClawMessageFile[]
  streaming: boolean
  phase: 'answering' | 'reasoning' | 'tool' | 'done'
  error: string | null
  errorRetrying: boolean
  turnId?: string
  /** Of the stored conversation; the one on screen gets a new id when it is continued. */
  conversationId?: string
  /** The question's request until the service has begun to answer it; it can be sent again. */
  request?: Omit<ChatRequest, 'conversationId'>
  processAvailable?: boolean
  processLoaded?: boolean
  processLoading?: boolean
  processError?: string
}

export type ClawMessage = ClawUserMessage | ClawReply | (Entry & { role: 'divider' })

export const localId = (mark: string) => `${mark}_${uniqueId()}`
export const isReply = (message?: ClawMessage): message is ClawReply => message?.role === 'assistant'
export const emptyProcess = (): ClawProcess => ({ reasoningText: '', toolCalls: [], processItems: [] })

export function payloadOf({ data }: ClawStreamEvent): LooseRecord | undefined {
  const payload = parseJsonObject(data) ?? data
  return isRecord(payload) ? payload : undefined
}

export function newReply(payload: LooseRecord = {}, eventId = ''): ClawReply {
  const given = firstText(payload, 'messageId')
  const messageId = given || localId('assistant')
  return {
    ...emptyProcess(),
    role: 'assistant',
    messageId,
    _localKey: `assistant_${given || eventId || messageId}`,
    createdAt: payload.createdAt ?? null,
    text: '',
    files: [],
    streaming: true,
    phase: 'answering',
    error: null,
    errorRetrying: false,
  }
}

export function settle(reply: ClawReply) {
  reply.streaming = false
  reply.phase = 'done'
}

export function clearRetryNotice(reply: ClawReply) {
  if (reply.errorRetrying) Object.assign(reply, { error: null, errorRetrying: false })
}

const itemsOf = ({ content }: LooseRecord) => (Array.isArray(content) ? content.filter(isRecord) : [])
const fileItemsOf = (payload: LooseRecord) =>
  itemsOf(payload).filter(
    item =>
      item.type !== contentTypes.text && firstText(item, 'fileId', 'id', 'name', 'fileName', 'filename'),
  )

export function userMessageOf(payload: LooseRecord, eventId: string): ClawUserMessage {
  const said = Array.isArray(payload.content)
    ? itemsOf(payload)
        .filter(
          ({ type, text }) =>
            type === contentTypes.text && typeof text === 'string' && !/^\s*<system>/.test(text),
        )
        .at(-1)?.text
    : payload.text
  const { text, files, skills, ...raw } = parseClawMessageText(
    typeof said === 'string' ? said : '',
    fileItemsOf(payload),
  )
  const messageId = firstText(payload, 'messageId')
  return {
    role: 'user',
    messageId: messageId || eventId || localId('user'),
    _localKey: eventId || messageId || localId('user-local'),
    createdAt: payload.createdAt ?? null,
    text,
    ...(files.length > 0 && { files }),
    ...(skills.length > 0 && { skills }),
    ...(raw.rawText !== text && raw),
  }
}

const fileKey = ({ fileId, id, name }: ClawMessageFile) => fileId || id || `name:${name}`

function addFile({ files }: ClawReply, file: ClawMessageFile) {
  return !files.some(other => fileKey(other) === fileKey(file)) && !!files.push(file)
}

/** Returns whether the file was new. */
export function addArtifact(reply: ClawReply, payload: LooseRecord) {
  const id = firstText(payload, 'fileId')
  if (!id) return false
  const { mimeType, size } = payload
  const name = firstText(payload, 'filename') || id
  const details = { ...(mimeType && { mimeType }), ...(size != null && { size }) }
  return addFile(reply, { id, fileId: id, artifactSource: 'qoder', name, fileName: name, ...details })
}

export function addSnapshotFiles(reply: ClawReply, payload: LooseRecord) {
  for (const item of fileItemsOf(payload)) {
    const id = firstText(item, 'fileId', 'id')
    const name = firstText(item, 'name', 'fileName', 'filename') || id
    addFile(reply, {
      ...item,
      ...(id && { id, fileId: id }),
      artifactSource: item.artifactSource || 'file-center',
      name,
      fileName: name,
      available: item.available !== false,
    })
  }
}

function addReasoning(process: ClawProcess, text: unknown, eventId: string) {
  if (typeof text !== 'string' || !text) return
  const items = process.processItems
  const last = items.at(-1)
  process.reasoningText += text
  if (last?.type === 'reasoning') last.text += text
  else items.push({ id: `reasoning_${eventId || items.length}`, type: 'reasoning', text })
}

function updateToolStep(process: ClawProcess, payload: LooseRecord) {
  const callId = String(payload.callId || payload.messageId || payload.sequenceNumber || `tool_${Date.now()}`)
  const status = firstText(payload, 'status') || 'completed'
  const name = firstText(payload, 'name')
  const known = process.toolCalls.find(call => call.callId === callId)
  if (known) return void Object.assign(known, { status, name: name || known.name })
  const toolCall = {
    callId,
    name: name || '工具调用',
    type: firstText(payload, 'type', 'contentType'),
    status,
  }
  process.toolCalls.push(toolCall)
  process.processItems.push({ id: `tool_${callId}`, type: 'tool_call', toolCall })
}

/** Applies reasoning or tool content; other content is ignored. */
export function applyProcessContent(process: ClawProcess, payload: LooseRecord, eventId: string) {
  const type = payload.contentType
  if (type === contentTypes.reasoning) addReasoning(process, payload.text, eventId)
  else if (type === contentTypes.toolCall || type === contentTypes.toolResult)
    updateToolStep(process, payload)
}
