/*
 * Wraps the HTTP interface of the recording assistant. Plain calls go through audioAgentRequest,
 * which adds the address and token and turns a bad status into an error; the functions below it
 * unwrap the differing body shapes. A streamed run gets only its address here, by the same address
 * rules. Reading a thread's state or streaming a run needs the id of an existing thread, which
 * threadIdOf takes from a search result or a created thread.
 */
import { apiUrl } from '@/components/ai/chat/useAnswerStream'
import { send } from '@/platform/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { signOut } from '@/qv-base/utils/signOut'
import { getToken } from '@/qv-base/utils/store'

export interface ThreadMetadata {
  user_id: string
  biz_id: string
  type: string | number
}
export interface AudioThread {
  thread_id?: string
  id?: string
  metadata?: ThreadMetadata & { title?: string }
  created_at?: string
  updated_at?: string
}
export interface AudioThreadMessage {
  role?: string
  from?: string
  type?: string
  id?: string
  message_id?: string
  sentenceId?: string | number
  content?: unknown
  message?: unknown
}
/**
 * The tuple types allow exactly one user message with one text part per run.
 */
export interface AudioRunRequest {
  assistant_id: 'audio-agent'
  input: ThreadMetadata & {
    messages: [{ role: 'user'; content: [{ type: 'text'; text: string }] }]
    tenant_id: string
    estate_id: string
    context_id?: string
  }
  config: { configurable: { enable_thinking: boolean; thinking_budget_tokens: number } }
  stream_mode: string[]
}

const prefix = servicePrefixes.AUDIO_AGENT

/** The token goes with every request, so an absolute address must lie on the main API. */
function addressOf(path: string) {
  // A path may come with or without the prefix or a leading slash: "threads" and "/threads" give
  // the same address, as doubled slashes are collapsed.
  if (!/^https?:\/\//i.test(path))
    return apiUrl((path.startsWith(prefix) ? path : `${prefix}/${path}`).replace(/\/{2,}/g, '/'))
  // The page's address is the base in case apiUrl gives a relative one. An origin covers scheme,
  // host and port, so a different port is refused as well.
  if (new URL(path).origin !== new URL(apiUrl('/'), location.href).origin) throw new Error('foreign address')
  return path
}

/** This service has no response envelope, so it bypasses `hlv.http` and shows no toast. */
export async function audioAgentRequest(
  path: string,
  method: 'GET' | 'POST' = 'GET',
  params = {},
  headers = {},
) {
  const token = getToken()
  // The token comes last, so a caller's headers can't replace it.
  const header = { ...headers, 'x-auth-token': token }
  const { status, data } = await send({ url: addressOf(path), method, data: params, header, timeout: 60_000 })
  // A late 401 for an earlier token must not end a session that has begun since. The error below
  // is thrown in either case: 404 carries 404 as its cause, 503 carries none.
  if (status === 401 && token === getToken()) void signOut({ expired: true, reason: data?.msg })
  // With a cause that is no error, the log takes the failure for a refusal and sends no report.
  if (status < 200 || status > 299)
    throw new Error(`recording assistant: HTTP ${status}`, { cause: status < 500 ? status : undefined })
  return data
}

/**
 * The first array wins even when it is empty; undefined means that no candidate was a list.
 */
const firstList = <T>(...candidates: unknown[]) => candidates.find(Array.isArray) as T[] | undefined
const threadsOf = (body: any) => firstList<AudioThread>(body, body?.threads, body?.data)

/**
 * Blank when there is no id, which audioRunStreamUrl refuses.
 */
export const threadIdOf = (thread?: AudioThread | null) => String(thread?.thread_id || thread?.id || '')

export const searchAudioThreads = async (body: { metadata: ThreadMetadata; limit?: number }) =>
  (threadsOf(await audioAgentRequest('/threads/search', 'POST', body)) ?? []).filter(Boolean)

export async function createAudioThread(body: {
  metadata: ThreadMetadata
}): Promise<AudioThread | undefined> {
  const created = await audioAgentRequest('/threads', 'POST', body)
  // The service may answer with a list or with the thread itself.
  return threadsOf(created)?.[0] ?? created
}

export async function getAudioThreadState(threadId: string) {
  // Encoding keeps an id with a slash in one path segment.
  const state = await audioAgentRequest(`/threads/${encodeURIComponent(threadId)}/state`)
  return firstList<AudioThreadMessage>(state?.values?.messages, state?.data?.values?.messages) ?? []
}

export async function searchAudioStoreItems(type: string | number) {
  const body = { namespace_prefix: ['default_questions'], filter: { type }, limit: 3 }
  const found = await audioAgentRequest('/store/items/search', 'POST', body)
  return firstList<unknown>(found?.data?.items, found?.items) ?? []
}

export function audioRunStreamUrl(threadId: string) {
  // With a blank id the doubled slash would collapse and the path would become
  // "/threads/runs/stream", another address altogether.
  if (!threadId) throw new Error('缺少threadId')
  return addressOf(`/threads/${encodeURIComponent(threadId)}/runs/stream`)
}
