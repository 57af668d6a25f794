import { reportError } from '@/platform/log'
import type { StreamAbort, StreamBridge, StreamCloseInfo } from '@/utils/agent-stream-bridge-core'
import { firstFilled, firstText } from '@/utils/looseFields'
import { isSignal, type ClawStreamEvent } from '../../protocol'
import { connectChatResumeStream, type StreamListeners } from '../clawApi'
import { isTaskInProgress, normalizeClawError } from '../clawError'
import { clearRetryNotice, isReply, settle, type ClawReply } from '../clawMessage'
import type { ClawStreamReducer } from '../clawStreamReducer'
import type { ChatListeners, ChatState } from './chatState'

/** Wait before each resume attempt; the count starts again with every new event. */
export const resumeDelays = [500, 1000, 2000, 4000, 8000]
const finalReasons = ['manual-stop', 'manual-abort', 'dispose-abort']
const endedEarly = '流连接意外结束，请重试'

export interface ResumeOptions {
  conversationId?: string
  lastEventId?: string
  assistantMsg?: ClawReply
  onFallback?(): void
  /** Giving up leaves the conversation running instead of showing a failure. */
  keepRunningOnFallback?: boolean
}

function isRefusal(failure: unknown) {
  const status = Number(firstFilled(failure, 'statusCode', 'status', 'raw.statusCode', 'raw.status'))
  return status >= 400 && status < 500 && status !== 429
}

const hasNothing = (reply: ClawReply) =>
  !(reply.text || reply.error || reply.files.length || reply.processItems.length)

/** Owns the one stream that may change the conversation, and resumes it when it breaks. */
export function createReplyStream(state: ChatState, reducer: ClawStreamReducer, listeners: ChatListeners) {
  let owner: object | undefined
  let handle: StreamBridge | undefined
  let attempts = 0
  let resumeTimer: ReturnType<typeof setTimeout> | undefined

  /** Later callbacks of the stream are ignored, and no scheduled resume runs. */
  function release(abort: StreamAbort = { silent: true }) {
    owner = undefined
    attempts = 0
    clearTimeout(resumeTimer)
    handle?.abort(abort)
    handle = undefined
  }

  function settleReplies() {
    for (const reply of state.messages.filter(isReply)) {
      clearRetryNotice(reply)
      settle(reply)
    }
  }

  function endReply(keepRunning = false) {
    release()
    settleReplies()
    state.streaming = false
    state.conversationStatus = keepRunning ? 'running' : 'idle'
    listeners.onStreamSettled?.()
    listeners.onConversationActivity?.(state.conversationId)
  }

  function giveUp(reply: ClawReply, failure: unknown, options: ResumeOptions) {
    const { keepRunningOnFallback, onFallback } = options
    clearRetryNotice(reply)
    if (!keepRunningOnFallback) {
      if (!reply.text) reply.error = failure ? normalizeClawError(failure) : endedEarly
    } else if (hasNothing(reply) && state.messages.at(-1) === reply) state.messages.pop()
    endReply(keepRunningOnFallback || isTaskInProgress(failure))
    onFallback?.()
  }

  function tryResumeStream(reply: ClawReply, { reason, error }: StreamCloseInfo, options: ResumeOptions) {
    if (!state.lastEventId || attempts >= resumeDelays.length) return false
    if (finalReasons.includes(reason.toLowerCase()) || isRefusal(error)) return false
    const { onFallback, keepRunningOnFallback } = options
    resumeTimer = setTimeout(
      () => resume({ assistantMsg: reply, onFallback, keepRunningOnFallback }),
      resumeDelays[attempts++],
    )
    return true
  }

  /** Makes the stream that `connect` opens the owner. `resuming` is absent for a stream that sends. */
  function follow(
    reply: ClawReply,
    connect: (listeners: StreamListeners) => StreamBridge,
    resuming?: ResumeOptions,
  ) {
    const token = (owner = {})
    let ended = false
    // Until its first event a send has only the previous reply's cursor, and may never have arrived.
    let isResumable = !!resuming
    // A service that has begun to answer goes on without a listener.
    let options = resuming ?? {}
    let remembered: StreamCloseInfo['error'] = null
    state.streaming = true
    state.conversationStatus = 'running'

    function applyStreamEvent(event: ClawStreamEvent) {
      const { applied, terminal } = reducer.applyEvent(event)
      const id = firstText(event, 'id')
      ended ||= terminal
      if (!applied || isSignal(event.event)) return
      delete reply.request
      if (!resuming) options = { keepRunningOnFallback: true }
      if (terminal || !id) return
      state.lastEventId = id
      attempts = 0
      if (!isResumable) listeners.onConversationActivity?.(state.conversationId)
      isResumable = true
    }

    handle = connect({
      onEvent: event => owner === token && applyStreamEvent(event),
      onError(error) {
        if (owner !== token) return
        reportError('stream', error)
        remembered = error
        if (!resuming && !ended && !reply.text) reply.error = normalizeClawError(error)
      },
      onClose({ reason, error: closeError }) {
        if (owner !== token) return
        if (ended) return endReply()
        const error = remembered ?? closeError
        if (isResumable && tryResumeStream(reply, { reason, error }, options)) return
        giveUp(reply, error, options)
      },
    })
  }

  /** Re-attaches to the running reply from the cursor. Returns whether the stream was opened. */
  function resume(options: ResumeOptions = {}) {
    const { conversationId = state.conversationId, lastEventId = state.lastEventId } = options
    if (state.readOnly || !conversationId || !lastEventId) return false
    const reply = options.assistantMsg ?? reducer.ensureAssistant()
    clearTimeout(resumeTimer)
    Object.assign(state, { conversationId, lastEventId, chatStarted: true })
    Object.assign(reply, { streaming: true, error: null, errorRetrying: false })
    try {
      follow(reply, hear => connectChatResumeStream(conversationId, lastEventId, hear), options)
      return true
    } catch (error) {
      reportError('resume', error)
      giveUp(reply, error, options)
      return false
    }
  }

  return { follow, resume, release, settleReplies, giveUp }
}
