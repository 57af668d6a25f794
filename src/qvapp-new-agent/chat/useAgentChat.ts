/*
 * Connects the pure chat reducer to Vue, the network and the page. `dispatch` computes the next
 * state and then performs the effects that come with it; streams and conflict look-ups report back
 * by dispatching further actions. The reducer works on `current`, while the view reads a shallow
 * ref. Opening a stream first aborts the one before it, so at most one is connected, and the end
 * of the Vue scope aborts the last.
 */
import { onScopeDispose, shallowRef } from 'vue'
import { agentRejoinRequest, agentStreamRequest } from '@/api/agentStreamRequest'
import { useFrames } from '@/components/ai/markdown/useFrames'
import { showToast } from '@/platform/dialogs'
import {
  connectAgentStream,
  type StreamAbort,
  type StreamBridge,
  type StreamError,
} from '@/utils/agent-stream-bridge-core'
import { firstText, type LooseRecord } from '@/utils/looseFields'
import type { SseMessage } from '@/utils/sse'
import * as api from '../api/agent'
import { normalizeAgentEvent } from '../utils/events'
import { activeRunOf } from './conflict'
import { reduceChat, type ChatAction } from './reducer'
import { emptyChat, type ChatEffect, type StreamRequest } from './state'

/**
 * The conflict look-up asks for this many turns. If the active run's turn is not among those
 * returned, its question stays empty.
 */
export const historyLimit = 10

/**
 * Supplied through a getter that is called when a stream opens, so a request carries the values of
 * that moment.
 */
export interface Conversation {
  id: string
  agentId: string
  context?: LooseRecord
  configurable?: LooseRecord
}

function streamOf(request: StreamRequest, { id, agentId, context, configurable }: Conversation) {
  const post = (url: string, body: unknown) => ({ url, options: agentStreamRequest(body) })
  switch (request.kind) {
    case 'run':
      return post(
        api.agentRunStreamUrl(id),
        api.buildRunRequest({ agentId, message: request.text, context, configurable }),
      )
    case 'retry':
      return post(api.agentRunRetryUrl(id, request.runId), api.buildRetryRequest({ agentId }))
    case 'resume':
      return post(
        api.agentRunResumeUrl(id),
        api.buildResumeRequest({ agentId, interruptId: request.interruptId, resumeValue: request.value }),
      )
    case 'rejoin':
      return { url: api.agentRunJoinUrl(id, request.runId), options: agentRejoinRequest(request.lastEventId) }
  }
}

let stamped = 0
/**
 * The counter keeps ids apart within one millisecond; it runs from 0 to 10000 and then starts
 * again.
 */
export const newStamp = () => ({ id: `agent-msg-${Date.now()}-${stamped++ % 10001}`, createdAt: Date.now() })

/** Runs the chat reducer and its effects: streams, cancellations and conflict look-ups. */
export function useAgentChat(conversation: () => Conversation, scrollToBottom: () => void) {
  // Updated at once with every action, so several events within one frame build on each other.
  let current = emptyChat
  /** What the view shows; it trails `current` by a frame while a reply streams. */
  const state = shallowRef(current)
  const publishSoon = useFrames(() => (state.value = current))
  let streamBridge: StreamBridge | undefined
  /** Changes with every abort; callbacks and awaited work that started under an older token are dropped. */
  let streamToken = 0
  let pendingRunCancelPromise: Promise<unknown> | undefined
  /** Of the run that is on show: a service may repeat its events when it is joined again. */
  const eventIds = new Set<string>()

  function abortStreamConnection(request: StreamAbort) {
    // Raised before the abort, so that anything the bridge reports while it is being aborted
    // already counts as outdated.
    streamToken++
    streamBridge?.abort(request)
    streamBridge = undefined
  }

  async function openAgentStream(request: StreamRequest, afterCancellation?: boolean) {
    abortStreamConnection({ silent: true, reason: 'replace-stream' })
    // Has to be read after the abort above, which has just changed it.
    const token = streamToken
    // A run started right after a stop waits until the cancel request has settled. The token is
    // checked next, because the user may have stopped or left in the meantime.
    if (afterCancellation && pendingRunCancelPromise) await pendingRunCancelPromise
    if (token !== streamToken) return
    const forward = (action: ChatAction) => token === streamToken && dispatch(action)
    const targetName = firstText(conversation().context, 'target_employee_name')
    // True from the start only when a rejoin continues after a known event; the ids seen so far
    // are then kept. Otherwise the first message clears them. This happens on the first message
    // rather than on opening, so a request refused before any event leaves them intact for a
    // rejoin.
    let goesOn = request.kind === 'rejoin' && !!request.lastEventId
    /** An event is recognised by its own id, and only within its run. */
    function isRepeat({ id, inheritsId }: SseMessage) {
      if (!goesOn) eventIds.clear()
      goesOn = true
      // An inherited id belongs to an earlier event, so recording it would make new events look
      // like repeats.
      if (!id || inheritsId) return false
      const isKnown = eventIds.has(id)
      eventIds.add(id)
      return request.kind === 'rejoin' && isKnown
    }
    streamBridge = connectAgentStream({
      ...streamOf(request, conversation()),
      batchDelay: 160,
      onMessage(message) {
        // An id counts as known only if its event is shown.
        if (token !== streamToken) return
        const event = normalizeAgentEvent(message)
        dispatch({ type: 'event', event, isRepeat: isRepeat(message), targetName })
      },
      // If a failure arrives through both callbacks, the second has no effect: by then the reply
      // is settled, recovery is under way or a new stream has changed the token.
      onError: error => forward({ type: 'error', error }),
      onClose: info => forward({ type: 'close', ...info }),
    })
  }

  async function findActiveRun(error: StreamError) {
    abortStreamConnection({ silent: true, reason: 'replace-stream' })
    const token = streamToken
    // A failed look-up gives undefined, and the run can then be known only from the error itself.
    const turns = await api.getAgentTurns(conversation().id, { limit: historyLimit }).catch(() => undefined)
    if (token === streamToken)
      dispatch({ type: 'activeRunFound', run: activeRunOf(error, turns), stamp: newStamp() })
  }

  function queueRunCancellation(conversationId: string, runId: string) {
    // A failed cancellation is swallowed, so it can't keep the next run from starting. The promise
    // is cleared only if it is still the latest, as a newer cancellation may have taken its place.
    const cancellation: Promise<unknown> = api
      .cancelAgentRun(conversationId || conversation().id, runId)
      .catch(() => {})
      .then(() => pendingRunCancelPromise === cancellation && (pendingRunCancelPromise = undefined))
    pendingRunCancelPromise = cancellation
  }

  function perform(effect: ChatEffect) {
    if (effect.type === 'open') void openAgentStream(effect.request, effect.afterCancellation)
    else if (effect.type === 'abort') abortStreamConnection(effect)
    else if (effect.type === 'cancel') queueRunCancellation(effect.conversationId, effect.runId)
    else if (effect.type === 'findActiveRun') void findActiveRun(effect.error)
    else if (effect.type === 'toast') showToast(effect.title)
    else scrollToBottom()
  }

  /** Returns whether the action opened a stream. */
  function dispatch(action: ChatAction): boolean {
    const { state: next, effects } = reduceChat(current, action)
    // Set before the effects are performed, since these may dispatch again and must find the new
    // state.
    current = next
    // Only plain events of a running reply wait for a frame; the end of a reply and the user's own
    // actions show at once. A frame that is still due reads `current` when it runs, so it can't
    // bring back an older state.
    if (action.type === 'event' && next.loading && !effects.length) publishSoon()
    else state.value = next
    // Performed in the reducer's order, for example the abort before the cancellation when the
    // user stops.
    effects.forEach(perform)
    return effects.some(({ type }) => type === 'open')
  }

  // This also changes the token, so a look-up or a wait that is still under way ends without
  // effect.
  onScopeDispose(() => abortStreamConnection({ silent: true }))
  return { state, dispatch, abortStreamConnection }
}
