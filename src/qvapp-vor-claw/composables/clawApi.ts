import { agentStreamRequest } from '@/api/agentStreamRequest'
import { DELETE, FILE, GET, PATCH, POST } from '@/qv-base/http/http'
import { buildAgentUrl, connectAgentStream, type StreamBridgeOptions } from '@/utils/agent-stream-bridge-core'
import { eventKinds, type ClawStreamEvent } from '../protocol'
import {
  checkAnswer,
  clawJsonHeaders,
  clawServiceBase,
  currentProjectId,
  quietly,
  uniqueId,
} from './clawRequest'

const clawConversationBase = `${clawServiceBase}/app/v3/conversations`
const clawStreamBase = `${clawServiceBase}/app/v3/chat/stream`
const clawFileBase = `${clawServiceBase}/app/v2/files`

const conversationUrl = (id: string, tail = '') => `${clawConversationBase}/${encodeURIComponent(id)}${tail}`
const keyedHeaders = (key: string) => ({ ...clawJsonHeaders, 'Idempotency-Key': key })

export interface ClawCredits {
  remaining?: number | string | null
  monthlyLimit?: number | string | null
}
export const fetchCreditMe = (projectId: string) =>
  GET<ClawCredits | null>({ ...quietly, url: `${clawServiceBase}/app/v2/credits/me`, params: { projectId } })

export const initIdentity = () =>
  POST({ ...quietly, url: `${clawServiceBase}/app/v2/identity/init`, header: clawJsonHeaders })
export const fetchContext = () => GET({ ...quietly, url: `${clawServiceBase}/app/v2/context` })

// Conversations

export interface ClawConversationItem {
  conversationId: string
  title?: string | null
  lastActivityAt?: string | null
  conversationKind?: string | null
}
export const fetchConversations = (params: {
  projectId: string
  cursor?: string | null
  titleLike: string
}) =>
  GET<{ items?: ClawConversationItem[]; nextCursor?: string; hasMore?: boolean }>({
    ...quietly,
    url: clawConversationBase,
    params: { limit: 50, ...params },
  })

export const postConversation = (params: { title: string; projectId: string }, key: string) =>
  POST<{ conversationId?: string } | null>({
    ...quietly,
    url: clawConversationBase,
    header: keyedHeaders(key),
    params,
  })

export const postContinuation = (id: string, projectId: string, key: string) =>
  POST<{ conversationId?: string; conversationKind?: string; readOnly?: boolean } | null>({
    ...quietly,
    url: conversationUrl(id, '/continue'),
    header: keyedHeaders(key),
    params: { projectId },
  })

export const interruptReply = (id: string) =>
  POST({ ...quietly, url: conversationUrl(id, '/interrupt'), header: clawJsonHeaders })

export const patchConversationTitle = (id: string, title: string) =>
  PATCH({
    ...quietly,
    url: conversationUrl(id, '/rename'),
    header: clawJsonHeaders,
    params: { title },
    isFormatParams: true,
  })

export const removeConversation = (id: string) => DELETE({ ...quietly, url: conversationUrl(id) })

export const fetchConversationProject = (id: string) =>
  GET<{ projectId?: string; projectName?: string } | null>({
    ...quietly,
    url: conversationUrl(id, '/project'),
  })

export interface ClawHistoryRecord {
  events?: ClawStreamEvent[] | null
  olderCursor?: string | null
  hasOlder?: boolean
  resumeEventId?: string | null
  sessionStatus?: string
  conversationKind?: string
  readOnly?: boolean
}
export const fetchHistoryPage = (id: string, beforeId?: string) =>
  GET<ClawHistoryRecord>({
    ...quietly,
    url: conversationUrl(id, '/history'),
    params: { turnLimit: 5, beforeId },
  })

export const fetchTurnProcess = (id: string, turnId: string) =>
  GET<{ events?: ClawStreamEvent[] | null }>({
    ...quietly,
    url: conversationUrl(id, `/turns/${encodeURIComponent(turnId)}/process`),
  })

// Reply streams

export interface ChatRequest {
  conversationId: string
  requestId: string
  userText: string
  fileIds?: string[]
  imageIds?: string[]
  docIds?: number[]
}
export interface StreamListeners extends Pick<StreamBridgeOptions, 'onOpen' | 'onError' | 'onClose'> {
  onEvent(event: ClawStreamEvent): void
}

function openStream(
  path: string,
  body: object,
  { onEvent, ...listeners }: StreamListeners,
  { headers = {}, idleTimeout = 0 } = {},
) {
  return connectAgentStream({
    ...listeners,
    url: buildAgentUrl(path),
    options: agentStreamRequest(body, headers),
    idleTimeout,
    batchDelay: 160,
    onMessage({ event, id, inheritsId, isUnfinished, data }) {
      // The resumed stream repeats an event that was cut off. Only the end of the reply is certain without its rest.
      const isEnd = event === eventKinds.done || (event === eventKinds.fatalError && data)
      if (isUnfinished && !isEnd) return
      // An inherited id would make the event look like a repeat.
      onEvent({ event, id: inheritsId ? '' : id, data })
    },
  })
}

/** No idle limit: the agent may be silent for minutes before its first event or during a long tool step. */
export const connectChatStream = (request: ChatRequest, listeners: StreamListeners) =>
  openStream(clawStreamBase, request, listeners)

export const connectChatResumeStream = (conversationId: string, cursor: string, listeners: StreamListeners) =>
  openStream(`${clawStreamBase}/resume`, { conversationId }, listeners, {
    headers: { 'Last-Event-ID': cursor },
    idleTimeout: 30_000,
  })

// File centre

export interface ClawFileRecord {
  id: string
  name?: string | null
  isDirectory?: boolean
  type?: string
  size?: number | null
  updatedAt?: string | null
}
export const fetchFiles = (params: { parentId?: string; sortOrder: string; page: number; size: number }) =>
  GET<{ items?: ClawFileRecord[]; total?: number }>({
    ...quietly,
    url: clawFileBase,
    params: { includeTenant: true, projectId: currentProjectId(), ...params },
  })

export async function deleteWorkspaceFile(id: string) {
  if (!id) throw new Error('缺少文件 ID')
  checkAnswer(await DELETE({ ...quietly, url: `${clawFileBase}/${encodeURIComponent(id)}` }), '删除失败')
}

/** With a conversation id the file is an artifact of that conversation. */
export function fetchDownloadLink(fileId: string, conversationId?: string) {
  const owner =
    conversationId === undefined ? '' : `/sessions/${encodeURIComponent(conversationId)}/artifacts`
  return GET<{ status?: string; url?: string; filename?: string } | null>({
    ...quietly,
    url: `${clawFileBase}${owner}/${encodeURIComponent(fileId)}/download-url`,
  })
}

export interface WorkspaceUpload {
  filePath: string
  idempotencyKey?: string
  /** ms */
  timeout?: number
  chatUpload?: boolean
  overwrite?: boolean
  projectId?: string
  parentId?: string
  targetScope?: string
  conflictPolicy?: string
  existingFileId?: string
  expectedVersion?: number
}
export async function uploadWorkspaceFile({ filePath, idempotencyKey, timeout, ...fields }: WorkspaceUpload) {
  if (!filePath) throw new Error('缺少本地文件路径')
  const formData = Object.entries({ chatUpload: false, overwrite: false, ...fields })
    .map(([name, value]) => [name, String(value ?? '')])
    .filter(([, text]) => text)
  return FILE<{ id?: string; name?: string; mimeType?: string; size?: number }>({
    url: `${clawFileBase}/upload`,
    isShowToast: 'none',
    timeout,
    header: { 'Idempotency-Key': idempotencyKey || uniqueId() },
    params: { filePath, name: 'file', formData: Object.fromEntries(formData) },
  })
}
