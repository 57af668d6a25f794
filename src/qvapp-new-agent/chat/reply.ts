/** How the active reply starts, grows and ends. */
import { firstText } from '@/utils/looseFields'
import { cardTypes } from '../protocol'
import { hasRenderableReply, parseFinalMessage } from '../utils/blocks'
import { replaceCard, type AgentComponent } from '../utils/cards'
import { withCommentTarget } from '../utils/comment'
import { classifyComponentEvent, deltaText, finalMessageOf, type AgentStreamEvent } from '../utils/events'
import { closeProcessSteps, lastStepDetail, mergeProcessStep, processStepOf, toolNote } from '../utils/steps'
import { echoesPendingCard } from './message'
import { activeReply, patchReply, type Draft } from './state'

const storeCard = (cards: AgentComponent[], card: AgentComponent) =>
  cards.some(({ event_id }) => event_id === card.event_id)
    ? cards.map(old => (old.event_id === card.event_id ? card : old))
    : [...cards, card]

export function activate(draft: Draft, id: string, question = '') {
  draft.activeAssistantMessageId = id
  draft.activeRunRequestText = question
  draft.pendingComponents = []
  draft.loading = true
  patchReply(draft, { status: 'streaming', error: '' })
}

function startQueuedRunRequest(draft: Draft) {
  const queued = draft.queuedRunRequest
  draft.queuedRunRequest = null
  if (!queued || !draft.messages.some(({ id }) => id === queued.assistantMessageId)) return
  activate(draft, queued.assistantMessageId, queued.text)
  draft.effects.push(
    { type: 'scrollToBottom' },
    { type: 'open', request: { kind: 'run', text: queued.text } },
  )
}

function placeCards(draft: Draft) {
  patchReply(draft, { components: draft.pendingComponents.reduce(storeCard, activeReply(draft)!.components) })
  draft.pendingComponents = []
  if (echoesPendingCard(activeReply(draft)!)) patchReply(draft, { text: '', blocks: [] })
}

/** Ends the reply with whatever it holds. */
export function settleReply(draft: Draft, error = '') {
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

export function failReply(draft: Draft, error: string) {
  settleReply(draft, error)
  startQueuedRunRequest(draft)
}

/** The run is over: a reply without any content counts as failed. */
export function finishReply(draft: Draft) {
  placeCards(draft)
  const reply = activeReply(draft)!
  if (!hasRenderableReply(reply))
    return failReply(draft, lastStepDetail(reply.processSteps) || '未生成有效回复，请重试')
  settleReply(draft)
  draft.lastStreamEventId = ''
  startQueuedRunRequest(draft)
}

function completeReply(draft: Draft, event: AgentStreamEvent) {
  const reply = activeReply(draft)!
  const final = finalMessageOf(event.data)
  // The stream's closing "end" event must neither turn a failure into a success nor drop a pending question.
  if (reply.status === 'error' || (reply.status === 'paused' && !final)) return
  patchReply(draft, {
    runId: event.runId || firstText(final, 'run_id', 'runId') || reply.runId,
    threadId: event.threadId || firstText(final, 'thread_id', 'threadId') || reply.threadId,
    conversationId:
      event.conversationId || firstText(final, 'conversation_id', 'conversationId') || reply.conversationId,
    blocks: final || reply.text ? parseFinalMessage(final || reply.text).blocks : [],
  })
  finishReply(draft)
}

function applyCardEvent(draft: Draft, event: AgentStreamEvent, targetName: string): boolean {
  const reply = activeReply(draft)!
  const found = classifyComponentEvent(event)
  if (found?.kind === 'text') patchReply(draft, { text: reply.text + found.text })
  if (found?.kind === 'status') {
    const { component_event_id: id, status: streamStatus } = found.event
    const mark = (card: AgentComponent) => (card.event_id === id ? { ...card, streamStatus } : card)
    draft.pendingComponents = draft.pendingComponents.map(mark)
    draft.messages = replaceCard(draft.messages, id, mark)
  }
  if (found?.kind === 'component') {
    const isComment = found.event.component_type === cardTypes.comment
    const card = isComment ? withCommentTarget(found.event, targetName) : found.event
    if (reply.status === 'streaming') draft.pendingComponents = storeCard(draft.pendingComponents, card)
    else patchReply(draft, { components: storeCard(reply.components, card) })
  }
  return !!found
}

export function applyEvent(draft: Draft, event: AgentStreamEvent, targetName: string) {
  const reply = activeReply(draft)
  if (!reply) return
  const { event: name, data } = event
  draft.lastStreamEventId = event.id || draft.lastStreamEventId
  for (const field of ['runId', 'threadId', 'conversationId'] as const)
    if (event[field] && event[field] !== reply[field]) patchReply(draft, { [field]: event[field] })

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
    failReply(draft, firstText(data, 'message') || '生成失败')
  else if (name === 'interrupt.raised') {
    settleReply(draft)
    patchReply(draft, { status: 'paused', interrupt: data.interrupt ?? data })
  }
}
