/** The chat as a pure function. `useAgentChat` carries out the effects that it returns. */
import type { StreamCloseInfo, StreamError } from '@/utils/agent-stream-bridge-core'
import type { LooseRecord } from '@/utils/looseFields'
import { replaceCard, type AgentComponent } from '../utils/cards'
import type { AgentStreamEvent } from '../utils/events'
import { isConflictError } from './conflict'
import { createMessage, interruptIdOf, isAwaitingAnswer, type AgentChatMessage } from './message'
import { activate, applyEvent, failReply, finishReply, settleReply } from './reply'
import {
  activeReply,
  emptyChat,
  patchMessage,
  patchReply,
  type ChatState,
  type Draft,
  type StreamRequest,
} from './state'

/** Ids and times come with the action, which keeps the reducer pure. */
type Stamp = { id: string; createdAt: number }

export type ChatAction =
  | { type: 'send'; text: string; stamp: Stamp }
  | { type: 'retry'; message: AgentChatMessage; stamp: Stamp }
  | { type: 'resume'; interrupt?: LooseRecord; value: unknown; isFromHistory: boolean; stamp: Stamp }
  | { type: 'event'; event: AgentStreamEvent; targetName: string }
  | { type: 'error'; error: StreamError }
  | ({ type: 'close' } & StreamCloseInfo)
  | { type: 'activeRunFound'; runId: string }
  | { type: 'stop' }
  | { type: 'reset' }
  | { type: 'patch'; id: string; fields: Partial<AgentChatMessage> }
  | { type: 'card'; eventId: string; change(card: AgentComponent): AgentComponent }

const mostConflicts = 3

type ActionOf<T> = Extract<ChatAction, { type: T }>

const newReply = (stamp: Stamp) => createMessage({ ...stamp, status: 'streaming' })

function startRun(draft: Draft, id: string, request: StreamRequest) {
  // A question can still be queued behind a paused reply; say so instead of leaving it waiting forever.
  const dropped = draft.queuedRunRequest?.assistantMessageId
  if (dropped) patchMessage(draft, dropped, { status: 'error', error: '该问题未发送，请重新提问' })
  draft.queuedRunRequest = null
  draft.conflicts = 0
  activate(draft, id, request.kind === 'run' ? request.text : '')
  draft.effects.push({ type: 'scrollToBottom' }, { type: 'open', request, afterCancellation: true })
}

function send(draft: Draft, { text, stamp }: ActionOf<'send'>) {
  if (draft.loading) return
  const question = createMessage({ ...stamp, id: `${stamp.id}-user`, role: 'user', text })
  draft.messages = [...draft.messages, question, newReply(stamp)]
  startRun(draft, stamp.id, { kind: 'run', text })
}

function retry(draft: Draft, { message: { id, runId, isHistory }, stamp }: ActionOf<'retry'>) {
  if (draft.loading) return void draft.effects.push({ type: 'toast', title: '正在生成内容，请稍后' })
  if (isHistory) return
  if (!runId) return void draft.effects.push({ type: 'toast', title: '当前回答缺少重试信息' })
  if (!draft.messages.some(message => message.id === id)) return
  // The run id stays until the new run names its own, so a refused retry can be retried.
  draft.messages = draft.messages.map(message =>
    message.id === id ? { ...newReply(stamp), runId } : message,
  )
  // The new reply is empty, so a rejoin has to replay the run from its start.
  draft.lastStreamEventId = ''
  startRun(draft, stamp.id, { kind: 'retry', runId })
}

function resume(draft: Draft, { interrupt, value, isFromHistory, stamp }: ActionOf<'resume'>) {
  const interruptId = interruptIdOf(interrupt)
  const paused = draft.messages.find(
    one => isAwaitingAnswer(one) && interruptIdOf(one.interrupt) === interruptId,
  )
  if (draft.loading || !interruptId || !(paused || isFromHistory)) return
  if (!paused) draft.messages = [...draft.messages, newReply(stamp)]
  draft.conflicts = 0
  activate(draft, paused?.id ?? stamp.id)
  patchReply(draft, { interrupt: { ...interrupt, status: 'submitting' } })
  draft.lastStreamEventId = ''
  draft.effects.push(
    { type: 'scrollToBottom' },
    { type: 'open', request: { kind: 'resume', interruptId, value } },
  )
}

function handleError(draft: Draft, error: StreamError) {
  if (!draft.loading || draft.streamRecoveryInFlight) return
  if (!isConflictError(error)) return failReply(draft, error.message || '网关连接失败')
  draft.streamRecoveryInFlight = true
  draft.effects.push({ type: 'findActiveRun', error })
}

function takeOverRun(draft: Draft, runId: string) {
  if (!draft.streamRecoveryInFlight) return
  draft.streamRecoveryInFlight = false
  const at = draft.messages.findIndex(({ id }) => id === draft.activeAssistantMessageId)
  // A run may count as active for a moment after its last event, but one that can't be joined must not loop.
  if (!runId || at < 0 || ++draft.conflicts > mostConflicts)
    return failReply(draft, '当前会话已有生成任务，续流失败，请稍后重试')

  const text = draft.activeRunRequestText
  const earlier = draft.messages
    .slice(0, at)
    .filter(({ role }) => role === 'assistant')
    .at(-1)
  if (earlier && text) {
    draft.queuedRunRequest = { assistantMessageId: draft.activeAssistantMessageId, text }
    patchReply(draft, { status: 'queued', error: '' })
    activate(draft, earlier.id)
  }
  const lastEventId = draft.lastStreamEventId
  // Without an event id the run is replayed from its start.
  patchReply(draft, {
    runId,
    blocks: [],
    ...(!lastEventId && { text: '', reasoningText: '', processSteps: [] }),
  })
  draft.effects.push({ type: 'open', request: { kind: 'rejoin', runId, lastEventId } })
}

function stop(draft: Draft) {
  const reply = activeReply(draft)
  draft.effects.push({ type: 'abort', reason: 'manual-stop' })
  if (reply?.status === 'streaming') {
    settleReply(draft)
    if (reply.runId)
      draft.effects.push({ type: 'cancel', conversationId: reply.conversationId, runId: reply.runId })
  }
  if (draft.queuedRunRequest)
    patchMessage(draft, draft.queuedRunRequest.assistantMessageId, { status: 'done' })
  Object.assign(draft, { loading: false, queuedRunRequest: null, streamRecoveryInFlight: false })
}

function apply(draft: Draft, action: ChatAction) {
  switch (action.type) {
    case 'send':
      return send(draft, action)
    case 'retry':
      return retry(draft, action)
    case 'resume':
      return resume(draft, action)
    case 'event':
      return applyEvent(draft, action.event, action.targetName)
    case 'error':
      return handleError(draft, action.error)
    case 'close':
      if (action.error) return handleError(draft, action.error)
      if (draft.loading && !draft.streamRecoveryInFlight) finishReply(draft)
      return
    case 'activeRunFound':
      return takeOverRun(draft, action.runId)
    case 'stop':
      return stop(draft)
    case 'reset':
      Object.assign(draft, emptyChat)
      draft.effects.push({ type: 'abort', silent: true, reason: 'switch-conversation' })
      return
    case 'patch':
      return patchMessage(draft, action.id, action.fields)
    case 'card':
      draft.messages = replaceCard(draft.messages, action.eventId, action.change)
  }
}

export function reduceChat(before: ChatState, action: ChatAction) {
  const draft: Draft = { ...before, effects: [] }
  apply(draft, action)
  const { effects, ...state } = draft
  return { state: state as ChatState, effects }
}
