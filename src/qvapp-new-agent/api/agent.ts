/*
 * Builds the URLs and request bodies for agent runs and makes the plain requests around them:
 * cancelling a run, reading earlier turns and choosing a scope. The stream functions return only a
 * URL, since the chat opens the connection itself. Bodies use snake_case keys, and the builders
 * translate the camelCase options into them.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { buildAgentUrl } from '@/utils/agent-stream-bridge-core'
import type { LooseRecord } from '@/utils/looseFields'

export interface AgentRunRequest {
  agent_id: string
  message: string
  context: LooseRecord
  configurable: LooseRecord
  multitask_strategy: string
  on_disconnect: string
  stream_resumable: boolean
}

const silent = { isShowToast: 'none', isReject: false } as const
/**
 * Encoding keeps an id within one path segment: "a/b" becomes "a%2Fb".
 */
const conversation = (id = '') => `${servicePrefixes.NEW_AGENT}/conversations/${encodeURIComponent(id)}`
const run = (conversationId: string, runId = '') =>
  `${conversation(conversationId)}/runs/${encodeURIComponent(runId)}`

export const agentRunStreamUrl = (id: string) => buildAgentUrl(`${conversation(id)}/runs/stream`)
export const agentRunResumeUrl = (id: string) => buildAgentUrl(`${conversation(id)}/runs/resume`)
export const agentRunRetryUrl = (id: string, runId: string) => buildAgentUrl(`${run(id, runId)}/retry`)
export const agentRunJoinUrl = (id: string, runId: string) => buildAgentUrl(`${run(id, runId)}/stream`)

/**
 * The defaults replace only undefined, so an explicit false for `streamResumable` is sent as
 * false.
 */
export const buildRetryRequest = ({ agentId = '', onDisconnect = 'continue', streamResumable = true }) => ({
  agent_id: agentId,
  on_disconnect: onDisconnect,
  stream_resumable: streamResumable,
})

/**
 * Takes the agent id and the two stream options from `buildRetryRequest`, so both bodies share the
 * same defaults. An empty string for `multitaskStrategy` is kept, because `??` replaces only null
 * and undefined.
 */
export const buildRunRequest = (request: {
  agentId: string
  message: string
  context?: LooseRecord
  configurable?: LooseRecord
  multitaskStrategy?: string
  onDisconnect?: string
  streamResumable?: boolean
}): AgentRunRequest => ({
  ...buildRetryRequest(request),
  message: request.message,
  context: request.context ?? {},
  configurable: request.configurable ?? {},
  multitask_strategy: request.multitaskStrategy ?? 'reject',
})

export const buildResumeRequest = (request: {
  agentId: string
  interruptId: string
  resumeValue: unknown
}) => ({
  agent_id: request.agentId,
  interrupt_id: request.interruptId,
  resume_value: request.resumeValue,
})

export async function cancelAgentRun(conversationId: string, runId: string) {
  // Without both ids there is no run to address, so this resolves without a request, for example
  // when a stop comes before the run's id is known.
  if (!conversationId || !runId) return { skipped: true }
  return POST({ url: `${run(conversationId, runId)}/cancel`, params: { action: 'interrupt' }, ...silent })
}

export async function getAgentTurns(id: string, page: { limit?: number; beforeSeq?: number | '' } = {}) {
  // Unlike the cancellation, a missing id rejects here.
  if (!id) throw new Error('缺少 conversationId')
  const params = { limit: page.limit, before_seq: page.beforeSeq }
  return GET({ url: `${conversation(id)}/turns`, params, ...silent })
}

export const requestScopeSelection = (context: LooseRecord) =>
  POST({
    url: `${servicePrefixes.NEW_AGENT}/api/employee-assistant/scope-selection`,
    params: { context },
    ...silent,
  })
