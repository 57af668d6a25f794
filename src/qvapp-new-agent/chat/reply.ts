/** How the active reply starts, grows and ends. */
import { failureText } from '@/qv-base/http/failure'
import { firstText } from '@/utils/looseFields'
import { cardTypes } from '../protocol'
import { hasRenderableReply, parseFinalMessage } from '../utils/blocks'
import { replaceCard, type AgentComponent } from '../utils/cards'
import { withCommentTarget } from '../utils/comment'
import { classifyComponentEvent, deltaText, finalMessageOf, type AgentStreamEvent } from '../utils/events'
import { closeProcessSteps, lastStepDetail, mergeProcessStep, processStepOf, toolNote } from '../utils/steps'
import { echoesPendingCard, type RunRequest } from './message'
import { activeReply, patchReply, type Draft } from './state'

/**
 * A card that arrives again under the same `event_id` replaces the old one in its place, so the
 * order of the cards stays stable.
 */
const storeCard = (cards: AgentComponent[], card: AgentComponent) =>
  cards.some(({ event_id }) => event_id === card.event_id)
    ? cards.map(old => (old.event_id === card.event_id ? card : old))
    : [...cards, card]

/** Makes a reply the one that the next stream writes. What the user has read stays until its first event. */
export function activate(
  draft: Draft,
  id: string,
  { request, isRejoin, appends }: { request?: RunRequest; isRejoin?: boolean; appends?: boolean },
) {
  // A retry that joins a run still has the answer that it was to replace.
  if (!isRejoin || draft.replyBefore?.id !== id)
    draft.replyBefore = draft.messages.find(message => message.id === id) ?? null
  // A resumed reply goes on below its earlier content. A rejoin without a last event id replaces
  // the content, because the run is replayed from its start and would otherwise appear twice.
  draft.onFirstEvent = appends ? 'append' : 'replace'
  draft.activeAssistantMessageId = id
  // Cards and errors left over from an earlier stream must not end up in this reply.
  draft.pendingComponents = []
  draft.streamError = ''
  draft.loading = true
  // `request` is patched only when given, so a rejoin leaves the one that the reply already holds.
  patchReply(draft, { status: 'streaming', error: '', ...(request && { request }) })
}

/**
 * Works once per stream: afterwards `onFirstEvent` is empty and both branches are skipped. When
 * appending, the old content is still part of the reply, so there is no need to keep a copy for
 * `restoreReply`.
 */
function takeFirstEvent(draft: Draft) {
  if (draft.onFirstEvent === 'append') draft.replyBefore = null
  if (draft.onFirstEvent === 'replace') {
    const { request, answers } = activeReply(draft)!
    patchReply(draft, {
      text: '',
      blocks: [],
      components: [],
      reasoningText: '',
      reasoningCollapsed: false,
      processSteps: [],
      processStepsCollapsed: false,
      // A retried run asks its questions again.
      answers: request?.kind === 'retry' ? [] : answers,
    })
  }
  draft.onFirstEvent = ''
}

/** After a failure or a stop, gives back what the user had read unless the stream has brought something better. */
export function restoreReply(draft: Draft, error = '') {
  // Both fields are read before they are cleared, and cleared before any early return, so a stale
  // copy can't be restored by a later failure.
  const { replyBefore: before, onFirstEvent } = draft
  const reply = activeReply(draft)
  draft.replyBefore = null
  draft.onFirstEvent = ''
  if (!before || !reply || !hasRenderableReply(before)) return
  // A retry of a finished answer that fails halfway gets the old answer back, as half a new one is
  // worth less than a whole old one. If the user stops the same retry, `error` is empty and the
  // new text stays.
  const wasWhole = before.status === 'done' || before.status === 'queued'
  if (!onFirstEvent && hasRenderableReply(reply) && !(error && wasWhole)) return
  // Nobody asked for the run that a queued question waits for, so its failure leaves no mark.
  const isUnmarked = error && before.status === 'done' && draft.queuedRunRequest
  // These three come from the current reply, not from the copy, so a further retry goes by the
  // latest run or by the request that no run has taken. The copy's interrupt is dropped too, or a
  // reply that was once paused would get its old question back.
  const { runId, request, status } = reply
  patchReply(draft, {
    ...before,
    runId,
    request,
    interrupt: null,
    ...(!isUnmarked && { status, error }),
  })
}

/**
 * The queue is emptied first, so a request is sent from it only once. `conflicts` is not reset
 * here, unlike in `startRun`: a request that keeps being refused is put back in the queue three
 * times at most, and the fourth refusal fails it.
 */
function startQueuedRunRequest(draft: Draft) {
  const queued = draft.queuedRunRequest
  draft.queuedRunRequest = null
  if (!queued || !draft.messages.some(({ id }) => id === queued.assistantMessageId)) return
  const { assistantMessageId, request } = queued
  activate(draft, assistantMessageId, { request, appends: request.kind === 'resume' })
  draft.effects.push({ type: 'scrollToBottom' }, { type: 'open', request })
}

/**
 * The cards have to be in the reply before the echo check, which is false for a reply without
 * components.
 */
function placeCards(draft: Draft) {
  patchReply(draft, { components: draft.pendingComponents.reduce(storeCard, activeReply(draft)!.components) })
  draft.pendingComponents = []
  if (echoesPendingCard(activeReply(draft)!)) patchReply(draft, { text: '', blocks: [] })
}

/** Ends the reply with whatever it holds. */
export function settleReply(draft: Draft, error = '') {
  // Cleared even when there is no active reply, since `loading` blocks sending, retrying and
  // resuming.
  draft.loading = false
  const reply = activeReply(draft)
  if (!reply) return
  placeCards(draft)
  patchReply(draft, {
    status: error ? 'error' : 'done',
    error,
    interrupt: null,
    processSteps: closeProcessSteps(reply.processSteps, error ? 'error' : 'completed'),
    processStepsCollapsed: true,
    reasoningCollapsed: true,
  })
}

/**
 * The order matters. Settling puts the waiting cards into the reply, so that restoring can judge
 * all that the stream has brought. The queued request comes last, because it makes another message
 * the active one and empties the queue that `restoreReply` looks at.
 */
export function failReply(draft: Draft, error: string) {
  settleReply(draft, error)
  restoreReply(draft, error)
  startQueuedRunRequest(draft)
}

/** The stream has closed without the outcome of its run. */
export function closeReply(draft: Draft) {
  if (draft.streamError) failReply(draft, draft.streamError)
  else finishReply(draft)
}

/** The run is over: a reply without any content counts as failed. */
function finishReply(draft: Draft) {
  // Cards that still wait are placed first, so the content check below takes them into account.
  placeCards(draft)
  const reply = activeReply(draft)!
  // Without a single event, the reply still shows what the run was to replace or continue.
  if (draft.onFirstEvent || !hasRenderableReply(reply)) {
    // Before the first event the steps still belong to the earlier content, so they can't explain
    // this failure.
    const detail = draft.onFirstEvent ? '' : lastStepDetail(reply.processSteps)
    return failReply(draft, failureText(detail, '未生成有效回复，请重试'))
  }
  settleReply(draft)
  draft.replyBefore = null
  // The id belongs to the finished run and must not serve as the starting point of a later rejoin.
  draft.lastStreamEventId = ''
  startQueuedRunRequest(draft)
}

/**
 * The final message takes precedence over the streamed text when the blocks are built. `request`
 * is kept if no run id is known, as a retry then has nothing else to go by.
 */
function completeReply(draft: Draft, event: AgentStreamEvent) {
  const reply = activeReply(draft)!
  const final = finalMessageOf(event.data, reply.text)
  // The stream's closing "end" event must neither turn a failure into a success nor drop a pending question.
  if (reply.status === 'error' || (reply.status === 'paused' && !final)) return
  const runId = event.runId || firstText(final, 'run_id', 'runId') || reply.runId
  patchReply(draft, {
    runId,
    request: runId ? null : reply.request,
    threadId: event.threadId || firstText(final, 'thread_id', 'threadId') || reply.threadId,
    conversationId:
      event.conversationId || firstText(final, 'conversation_id', 'conversationId') || reply.conversationId,
    blocks: final || reply.text ? parseFinalMessage(final || reply.text).blocks : [],
  })
  finishReply(draft)
}

/**
 * Returns true when the event was about a card, even if it changed nothing, so `applyEvent` looks
 * no further.
 */
function applyCardEvent(draft: Draft, event: AgentStreamEvent, targetName: string): boolean {
  const reply = activeReply(draft)!
  const found = classifyComponentEvent(event)
  if (found?.kind === 'text') patchReply(draft, { text: reply.text + found.text })
  if (found?.kind === 'status') {
    const { component_event_id: id, status: streamStatus } = found.event
    const mark = (card: AgentComponent) => (card.event_id === id ? { ...card, streamStatus } : card)
    // The status may concern a card that still waits or one that is already shown, possibly in
    // another message, so both places are updated.
    draft.pendingComponents = draft.pendingComponents.map(mark)
    draft.messages = replaceCard(draft.messages, id, mark)
  }
  if (found?.kind === 'component') {
    const isComment = found.event.component_type === cardTypes.comment
    const card = isComment ? withCommentTarget(found.event, targetName) : found.event
    // Once the reply has stopped streaming, for example because it is paused, a card goes straight
    // into it instead of waiting for the next `placeCards`.
    if (reply.status === 'streaming') draft.pendingComponents = storeCard(draft.pendingComponents, card)
    else patchReply(draft, { components: storeCard(reply.components, card) })
  }
  return !!found
}

interface Arrival {
  event: AgentStreamEvent
  isRepeat: boolean
  targetName: string
}

export function applyEvent(draft: Draft, { event, isRepeat, targetName }: Arrival) {
  if (!activeReply(draft)) return
  const { event: name, data } = event
  // These must return before `takeFirstEvent`, or a mere sign of life would wipe the answer that a
  // retry is to replace.
  if (name === 'heartbeat' || name === 'ping') return
  takeFirstEvent(draft)
  // The error is only noted here. `closeReply` turns it into a failure if the stream closes before
  // the run has reported its outcome.
  if (name === 'error') {
    const reason = failureText(data, '')
    draft.streamError = reason ? `回答中断：${reason}` : '回答中断，内容不完整'
  }
  // A repeated event still counts as the first one of its stream, but its content is not added
  // again.
  if (isRepeat) return
  draft.lastStreamEventId = event.id || draft.lastStreamEventId
  for (const field of ['runId', 'threadId', 'conversationId'] as const)
    if (event[field] && event[field] !== activeReply(draft)![field])
      patchReply(draft, { [field]: event[field] })
  // A run has taken the request, so a later retry refers to that run instead of sending the
  // request anew.
  if (event.runId && activeReply(draft)!.request) patchReply(draft, { request: null })
  // Read again because each patch puts a new object into `messages`; an older reference would lack
  // the ids set above.
  const reply = activeReply(draft)!

  const step = processStepOf(event, reply.processSteps.length)
  if (step) return patchReply(draft, { processSteps: mergeProcessStep(reply.processSteps, step) })
  if (applyCardEvent(draft, event, targetName)) return

  if (/^(?:reasoning|thinking)/i.test(name))
    patchReply(draft, { reasoningText: reply.reasoningText + deltaText(data) })
  else if (/^tool/i.test(name)) patchReply(draft, { reasoningText: reply.reasoningText + toolNote(event) })
  else if (name === 'message.delta' || name === 'message')
    patchReply(draft, { text: reply.text + deltaText(data) })
  else if (name === 'run.completed') completeReply(draft, event)
  else if (name === 'run.failed' || name === 'run.cancelled')
    failReply(draft, failureText(firstText(data, 'message'), '生成失败'))
  else if (name === 'interrupt.raised') {
    // Settling sets the status to done and clears the interrupt, so the pause has to be patched in
    // afterwards. It also ends `loading`, without which `resume` would refuse the user's answer.
    settleReply(draft)
    patchReply(draft, { status: 'paused', interrupt: data.interrupt ?? data })
  }
}
