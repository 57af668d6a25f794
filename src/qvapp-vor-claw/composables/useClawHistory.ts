/*
 * Rebuilds the messages of a stored conversation by replaying its events through a stream reducer,
 * and fetches the process steps of a single turn on request. The replay fills an array of its own,
 * and the caller's list is touched only after it succeeded. Finished replies are marked as having
 * steps to load, and loadTurnProcess works with those marks. A failed request is told in the
 * result or on the reply, not thrown.
 */
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { firstText } from '@/utils/looseFields'
import { conversationStatusOf, eventKinds } from '../protocol'
import { fetchHistoryPage, fetchTurnProcess } from './clawApi'
import { normalizeClawError } from './clawError'
import {
  applyProcessContent,
  emptyProcess,
  isReply,
  payloadOf,
  type ClawMessage,
  type ClawReply,
} from './clawMessage'
import { checkAnswer } from './clawRequest'
import { createClawStreamReducer } from './clawStreamReducer'

async function fetchClawHistory(conversationId: string, beforeId?: string) {
  const data = checkAnswer(await fetchHistoryPage(conversationId, beforeId), '历史会话加载失败') ?? {}
  const olderCursor = firstText(data, 'olderCursor')
  // A page that claims older turns must name a new cursor; with the one just used, the same page
  // would come again and again.
  if (data.hasOlder && (!olderCursor || olderCursor === beforeId)) throw new Error('历史轮次分页游标未推进')
  return {
    events: listOf(data.events),
    olderCursor,
    hasOlder: !!data.hasOlder,
    lastEventId: firstText(data, 'resumeEventId'),
    sessionStatus: conversationStatusOf(data.sessionStatus),
    conversationKind: data.conversationKind || 'workspace',
    readOnly: !!data.readOnly,
  }
}

/** Appends one page of a stored conversation to `list`. A failure leaves the list as it was. */
export async function loadHistory(
  conversationId: string,
  list: ClawMessage[],
  onAdded?: () => void,
  { beforeId, replace }: { beforeId?: string; replace?: boolean } = {},
) {
  if (!conversationId) return { ok: false as const, count: 0 }
  try {
    const { events, sessionStatus, ...page } = await fetchClawHistory(conversationId, beforeId)
    const messages: ClawMessage[] = []
    const reducer = createClawStreamReducer({ messages, conversationStatus: { value: 'idle' } })
    events.forEach(reducer.applyEvent)
    // The reported status belongs to the present, so it is applied only to the page loaded without
    // beforeId. Older pages end as idle even while the conversation runs.
    reducer.finalizeReplay(beforeId ? 'idle' : sessionStatus)

    for (const reply of messages.filter(isReply)) {
      reply.conversationId = conversationId
      // The steps are requested by turn id and only for a finished turn, so other replies get no
      // offer to load them.
      if (page.readOnly || !reply.turnId || reply.streaming) continue
      Object.assign(reply, {
        processAvailable: true,
        processLoaded: false,
        processLoading: false,
        processError: '',
      })
    }
    if (replace) list.length = 0
    list.push(...messages)
    if (messages.length) onAdded?.()
    const eventIds = events.map(event => firstText(event, 'id')).filter(Boolean)
    return { ok: true as const, count: messages.length, status: sessionStatus, eventIds, ...page }
  } catch (error) {
    reportError('loadHistory', error)
    return { ok: false as const, count: 0, error }
  }
}

/** Fills the reasoning and tool steps of a finished turn. */
export async function loadTurnProcess(conversationId: string, reply: ClawReply) {
  if (!reply.turnId || reply.streaming || reply.processLoaded || reply.processLoading) return
  reply.processLoading = true
  reply.processError = ''
  try {
    const data = checkAnswer(await fetchTurnProcess(conversationId, reply.turnId), '过程加载失败')
    const process = emptyProcess()
    const seen = new Set<string>()
    for (const event of listOf(data?.events)) {
      const id = firstText(event, 'id')
      const payload = payloadOf(event)
      if (event.event !== eventKinds.content || !payload || seen.has(id)) continue
      // An event without an id isn't remembered, so several of them are all applied. With the ids
      // a, a and b, the second a is skipped.
      if (id) seen.add(id)
      applyProcessContent(process, payload, id)
    }
    // The steps are gathered in a fresh process and copied over at the end. A failure halfway
    // leaves the reply's steps and processLoaded alone, so a later call can try again.
    Object.assign(reply, process, { processLoaded: true, processAvailable: process.processItems.length > 0 })
  } catch (error) {
    reply.processError = normalizeClawError(error)
  } finally {
    reply.processLoading = false
  }
}
