/** The chat as a pure function. `useAgentChat` carries out the effects that it returns. */
import type { StreamCloseInfo, StreamError } from '@/utils/agent-stream-bridge-core'
import { failureText } from '@/qv-base/http/failure'
import type { LooseRecord } from '@/utils/looseFields'
import { replaceCard, type AgentComponent } from '../utils/cards'
import type { AgentStreamEvent } from '../utils/events'
import { isConflictError, type ActiveRun } from './conflict'
import {
  createMessage,
  interruptChoicesOf,
  interruptIdOf,
  interruptQuestionOf,
  isAwaitingAnswer,
  type AgentChatMessage,
  type RunRequest,
} from './message'
import { activate, applyEvent, closeReply, failReply, restoreReply, settleReply } from './reply'
import { activeReply, emptyChat, patchMessage, patchReply, type ChatState, type Draft } from './state'

/** Ids and times come with the action, which keeps the reducer pure. */
type Stamp = { id: string; createdAt: number }

export type ChatAction =
  | { type: 'send'; text: string; stamp: Stamp }
  | { type: 'retry'; message: AgentChatMessage }
  | { type: 'resume'; interrupt?: LooseRecord; value: unknown; isFromHistory: boolean; stamp: Stamp }
  | { type: 'event'; event: AgentStreamEvent; isRepeat: boolean; targetName: string }
  | { type: 'error'; error: StreamError }
  | ({ type: 'close' } & StreamCloseInfo)
  | { type: 'activeRunFound'; run: ActiveRun; stamp: Stamp }
  | { type: 'stop' }
  | { type: 'reset' }
  | { type: 'patch'; id: string; fields: Partial<AgentChatMessage> }
  | { type: 'card'; eventId: string; change(card: AgentComponent): AgentComponent }

const mostConflicts = 3

type ActionOf<T> = Extract<ChatAction, { type: T }>

const newReply = (stamp: Stamp) => createMessage({ ...stamp, status: 'streaming' })
const createQuestion = (text: string, stamp: Stamp) =>
  createMessage({ ...stamp, id: `${stamp.id}-user`, role: 'user', text })

function startRun(draft: Draft, id: string, request: RunRequest) {
  // A question can still be queued behind a paused reply; say so instead of leaving it waiting forever.
  const dropped = draft.queuedRunRequest?.assistantMessageId
  if (dropped) patchMessage(draft, dropped, { status: 'error', error: '该问题未发送，请重新提问' })
  draft.queuedRunRequest = null
  draft.conflicts = 0
  activate(draft, id, { request, appends: request.kind === 'resume' })
  draft.effects.push({ type: 'scrollToBottom' }, { type: 'open', request, afterCancellation: true })
}

function send(draft: Draft, { text, stamp }: ActionOf<'send'>) {
  if (draft.loading) return
  draft.messages = [...draft.messages, createQuestion(text, stamp), newReply(stamp)]
  startRun(draft, stamp.id, { kind: 'run', text })
}

function retry(draft: Draft, { message: { id, runId, request, isHistory } }: ActionOf<'retry'>) {
  if (draft.loading) return void draft.effects.push({ type: 'toast', title: '正在生成内容，请稍后' })
  if (isHistory) return
  if (!request && !runId) return void draft.effects.push({ type: 'toast', title: '当前回答缺少重试信息' })
  if (!draft.messages.some(message => message.id === id)) return
  // The reply is written anew, so a rejoin has to replay the run from its start.
  draft.lastStreamEventId = ''
  startRun(draft, id, request ?? { kind: 'retry', runId })
}

function resume(draft: Draft, { interrupt, value, isFromHistory, stamp }: ActionOf<'resume'>) {
  const interruptId = interruptIdOf(interrupt)
  const paused = draft.messages.find(
    one => isAwaitingAnswer(one) && interruptIdOf(one.interrupt) === interruptId,
  )
  if (draft.loading || !interruptId || !(paused || isFromHistory)) return
  const reply = paused ?? newReply(stamp)
  if (!paused) draft.messages = [...draft.messages, reply]
  const answer = interruptChoicesOf(interrupt).find(choice => choice.value === value)?.label ?? String(value)
  patchMessage(draft, reply.id, {
    answers: [...reply.answers, { question: interruptQuestionOf(interrupt), answer }],
  })
  const request: RunRequest = { kind: 'resume', interruptId, value }
  draft.conflicts = 0
  activate(draft, reply.id, { request, appends: true })
  patchReply(draft, { interrupt: { ...interrupt, status: 'submitting' } })
  draft.lastStreamEventId = ''
  draft.effects.push({ type: 'scrollToBottom' }, { type: 'open', request })
}

function handleError(draft: Draft, error: StreamError) {
  if (!draft.loading || draft.streamRecoveryInFlight) return
  if (!isConflictError(error)) {
    // An answer that the agent no longer waits for can't be sent again, but its run can be repeated.
    const isRefused =
      activeReply(draft)?.request?.kind === 'resume' && /^4\d\d$/.test(String(error.statusCode))
    if (isRefused) patchReply(draft, { request: null })
    return failReply(draft, failureText(error, '网关连接失败'))
  }
  draft.streamRecoveryInFlight = true
  draft.effects.push({ type: 'findActiveRun', error })
}

/** The reply on screen that a run writes, also when the connection broke before the run could name itself. */
function replyOfRun({ messages, activeAssistantMessageId, replyBefore }: Draft, run: ActiveRun) {
  const isUnnamed = (reply: AgentChatMessage, at: number) =>
    !reply.runId &&
    !!run.question &&
    messages[at - 1]?.text === run.question &&
    // A question sent for the first time can't have started it.
    (reply.id !== activeAssistantMessageId || !!replyBefore?.request)
  const replies = messages.filter(({ role }) => role === 'assistant')
  return (
    replies.findLast(({ runId }) => run.runIds.includes(runId)) ??
    replies.findLast(reply => isUnnamed(reply, messages.indexOf(reply)))
  )
}

/** Shows a run that was started elsewhere, or before the page was left, above the question that waits for it. */
function showUnseenRun(draft: Draft, { question }: ActiveRun, stamp: Stamp) {
  const waiting = draft.messages.findIndex(({ id }) => id === draft.activeAssistantMessageId)
  const at = draft.messages[waiting - 1]?.role === 'user' ? waiting - 1 : waiting
  const reply = newReply(stamp)
  const asked = question ? [createQuestion(question, stamp)] : []
  draft.messages = [...draft.messages.slice(0, at), ...asked, reply, ...draft.messages.slice(at)]
  return reply
}

function takeOverRun(draft: Draft, { run, stamp }: ActionOf<'activeRunFound'>) {
  if (!draft.streamRecoveryInFlight) return
  draft.streamRecoveryInFlight = false
  const waiting = activeReply(draft)
  // A run may count as active for a moment after its last event, but one that can't be joined must not loop.
  if (!run.runId || !waiting || ++draft.conflicts > mostConflicts)
    return failReply(draft, '当前会话已有生成任务，续流失败，请稍后重试')

  const { request } = waiting
  const reply = request ? (replyOfRun(draft, run) ?? showUnseenRun(draft, run, stamp)) : waiting
  if (request && reply.id !== waiting.id) {
    draft.queuedRunRequest = { assistantMessageId: waiting.id, request }
    patchReply(draft, { status: 'queued', error: '' })
  }
  // Event ids count within their run; without one it is replayed from its start.
  const lastEventId = reply.runId === run.runId ? draft.lastStreamEventId : ''
  activate(draft, reply.id, { isRejoin: true, appends: !!lastEventId })
  patchReply(draft, { runId: run.runId })
  draft.effects.push({ type: 'open', request: { kind: 'rejoin', runId: run.runId, lastEventId } })
}

function stop(draft: Draft) {
  const reply = activeReply(draft)
  draft.effects.push({ type: 'abort', reason: 'manual-stop' })
  if (reply?.status === 'streaming') {
    settleReply(draft)
    restoreReply(draft)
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
      return applyEvent(draft, action)
    case 'error':
      return handleError(draft, action.error)
    case 'close':
      if (action.error) return handleError(draft, action.error)
      if (draft.loading && !draft.streamRecoveryInFlight) closeReply(draft)
      return
    case 'activeRunFound':
      return takeOverRun(draft, action)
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
