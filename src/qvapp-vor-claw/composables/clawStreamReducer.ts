import { firstText, isRecord, type LooseRecord } from '@/utils/looseFields'
import {
  contentTypes,
  conversationStatusOf,
  eventKinds,
  isSignal,
  type ClawStreamEvent,
  type ConversationStatus,
} from '../protocol'
import { cleanClawText, normalizeClawError } from './clawError'
import {
  addArtifact,
  addSnapshotFiles,
  applyProcessContent,
  clearRetryNotice,
  isReply,
  newReply,
  payloadOf,
  settle,
  userMessageOf,
  type ClawMessage,
  type ClawReply,
} from './clawMessage'

export type Mutation = Partial<Record<'terminal' | 'error' | 'appended' | 'process' | 'snapshot', true>>

interface ReducerOptions {
  messages: ClawMessage[]
  conversationStatus: { value: ConversationStatus }
  normalizeError?(failure: unknown): string
  onAssistantMutation?(reply: ClawReply, mutation: Mutation): void
}

/** Turns events into messages in place, each applied event id once. It has no effects of its own. */
export function createClawStreamReducer({
  messages,
  conversationStatus,
  normalizeError = normalizeClawError,
  onAssistantMutation: report = () => {},
}: ReducerOptions) {
  const seen = new Set<string>()
  let current: ClawReply | undefined
  let turnId: string | undefined
  /** The reply to a question that this device has sent and the service has not yet reported back. */
  let unconfirmed: ClawReply | undefined

  const latestReply = () => current ?? messages.filter(isReply).at(-1)

  function ensureAssistant(payload?: LooseRecord, eventId?: string): ClawReply {
    if (!current || messages.lastIndexOf(current) < 0) {
      if (!isReply(messages.at(-1))) messages.push(newReply(payload, eventId))
      // Read back from the list, which hands out the reactive message.
      current = messages.at(-1) as ClawReply
    }
    current.turnId ||= turnId
    return current
  }

  function takeProgress(payload: LooseRecord, id: string) {
    const reply = ensureAssistant(payload, id)
    clearRetryNotice(reply)
    reply.messageId = firstText(payload, 'messageId') || reply.messageId
    return reply
  }

  function applyError(payload: LooseRecord, id: string) {
    const reply = ensureAssistant(payload, id)
    const error = isRecord(payload.error) ? payload.error : payload
    const retryType = firstText(error, 'retry_status.type') || firstText(payload, 'retry_status.type')
    reply.errorRetrying = retryType.toLowerCase() === 'retrying'
    reply.error = reply.errorRetrying
      ? '服务暂时异常，正在自动重试，请稍候'
      : normalizeError({
          code: firstText(error, 'code', 'qoder_error_code', 'type'),
          message: error.message || payload.message,
        })
    reply.streaming = true
    reply.phase = 'answering'
    conversationStatus.value = 'running'
    report(reply, { error: true })
  }

  function applyFatalError(payload: LooseRecord | undefined, id: string, text: unknown) {
    const reply = ensureAssistant(payload, id)
    settle(reply)
    reply.errorRetrying = false
    reply.error = cleanClawText(normalizeError(payload ?? text))
    conversationStatus.value = 'idle'
    report(reply, { terminal: true, error: true })
  }

  function applyStatus(status: ConversationStatus) {
    const reply = latestReply()
    conversationStatus.value = status
    if (!reply) return
    clearRetryNotice(reply)
    if (status === 'running') return
    settle(reply)
    report(reply, { terminal: true })
  }

  function applyContent(payload: LooseRecord, id: string) {
    const { contentType, text } = payload
    if (!Object.values(contentTypes).includes(contentType)) return false
    const reply = takeProgress(payload, id)
    if (contentType === contentTypes.text) {
      reply.phase = 'answering'
      if (typeof text !== 'string' || !text) return true
      reply.text += text
      report(reply, { appended: true })
    } else {
      reply.phase = contentType === contentTypes.reasoning ? 'reasoning' : 'tool'
      applyProcessContent(reply, payload, id)
      report(reply, { process: true })
    }
    return true
  }

  /** The list already shows a question that was sent from here, so its event only names the turn. */
  function confirmQuestion(messageId: string) {
    const reply = unconfirmed
    unconfirmed = undefined
    const question = messages.at(-2)
    if (!reply || reply !== messages.at(-1) || question?.role !== 'user') return false
    question.messageId = reply.turnId = messageId
    return true
  }

  function applyMessage(payload: LooseRecord, id: string) {
    const role = firstText(payload, 'role').toLowerCase()
    if (role === 'user') {
      const message = userMessageOf(payload, id)
      turnId = message.messageId
      if (confirmQuestion(turnId)) return true
      messages.push(message)
      current = undefined
    } else if (role === 'assistant') {
      const reply = takeProgress(payload, id)
      reply.phase = 'answering'
      // A snapshot that only names files leaves the streamed text.
      if (payload.text != null) reply.text = cleanClawText(String(payload.text))
      reply.createdAt = payload.createdAt ?? reply.createdAt
      addSnapshotFiles(reply, payload)
      report(reply, { appended: true, snapshot: true })
    } else return false
    return true
  }

  /** Returns whether the event is of a kind and form that is handled. */
  function apply(event: ClawStreamEvent, kind: string, id: string) {
    const payload = payloadOf(event)
    if (kind === eventKinds.running) applyStatus('running')
    else if (kind === eventKinds.done) applyStatus('idle')
    else if (kind === eventKinds.error) applyError(payload ?? {}, id)
    else if (kind === eventKinds.fatalError) applyFatalError(payload, id, event.data)
    else if (payload && kind === eventKinds.message) return applyMessage(payload, id)
    else if (payload && kind === eventKinds.content) return applyContent(payload, id)
    else if (payload && kind === eventKinds.file) {
      const reply = ensureAssistant(payload, id)
      if (addArtifact(reply, payload)) report(reply, { appended: true })
    } else return isSignal(kind)
    return true
  }

  function applyEvent(event: ClawStreamEvent) {
    const kind = firstText(event, 'event')
    const id = firstText(event, 'id')
    if (seen.has(id)) return { applied: false, duplicate: true, terminal: false }
    const applied = !!kind && apply(event, kind, id)
    if (applied && id) seen.add(id)
    return { applied, duplicate: false, terminal: kind === eventKinds.done || kind === eventKinds.fatalError }
  }

  function finalizeReplay(status: string = 'idle') {
    conversationStatus.value = conversationStatusOf(status)
    const running = conversationStatus.value === 'running' ? ensureAssistant() : undefined
    for (const reply of messages.filter(isReply)) {
      if (reply === running) reply.streaming = true
      else settle(reply)
    }
  }

  function reset() {
    seen.clear()
    current = unconfirmed = turnId = undefined
  }

  /** Appends an empty reply that the next events go to. */
  function beginReply() {
    current = turnId = undefined
    messages.push(newReply())
    return (unconfirmed = ensureAssistant())
  }

  /** A resumed stream may repeat events whose effect the list already shows. */
  const skip = (ids: string[]) => ids.forEach(id => seen.add(id))

  return { applyEvent, ensureAssistant, finalizeReplay, reset, beginReply, skip }
}

export type ClawStreamReducer = ReturnType<typeof createClawStreamReducer>
