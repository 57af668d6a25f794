import { showToast } from '@/platform/dialogs'
import { failureText } from '@/qv-base/http/failure'
import { isConversationGone } from '../clawError'
import type { ClawMessage } from '../clawMessage'
import type { ClawStreamReducer } from '../clawStreamReducer'
import { loadHistory } from '../useClawHistory'
import type { ChatState } from './chatState'
import type { createReplyStream } from './replyStream'

type LoadedPage = Extract<Awaited<ReturnType<typeof loadHistory>>, { ok: true }>

/** Loads pages of the conversation whose id is in `state`. */
export function createStoredConversation(
  state: ChatState,
  reducer: ClawStreamReducer,
  stream: ReturnType<typeof createReplyStream>,
) {
  /** A continued conversation has a new id, but its older pages still belong to this one. */
  let storedId = ''

  async function fetchLatest() {
    const messages: ClawMessage[] = []
    return { messages, page: await loadHistory(state.conversationId, messages) }
  }

  async function loadLatest() {
    const revision = state.conversationRevision
    state.history.loading = true
    const { messages, page } = await fetchLatest()
    if (revision !== state.conversationRevision) return
    state.history.loading = false
    if (page.ok) show(messages, page)
    else
      Object.assign(state.history, {
        error: failureText(page.error, '历史会话加载失败'),
        isGone: isConversationGone(page.error),
      })
  }

  /** Reads the conversation on screen again. Until `reset` runs, and after a failure, it stays as it is. */
  async function reload(reset: () => void) {
    const revision = state.conversationRevision
    const { messages, page } = await fetchLatest()
    if (revision !== state.conversationRevision) return
    if (!page.ok) return showToast(failureText(page.error, '历史会话加载失败'))
    reset()
    show(messages, page)
  }

  function show(loaded: ClawMessage[], page: LoadedPage) {
    storedId = state.conversationId
    const { conversationKind, readOnly, lastEventId, olderCursor, hasOlder } = page
    state.messages.push(...loaded)
    reducer.skip(page.eventIds)
    Object.assign(state, { conversationKind, readOnly, lastEventId })
    Object.assign(state.history, { olderCursor, hasOlder })
    if (page.status !== 'running') return
    const options = { keepRunningOnFallback: !readOnly }
    if (!stream.resume(options) && !state.streaming) {
      if (readOnly) stream.settleReplies()
      else stream.giveUp(reducer.ensureAssistant(), undefined, options)
    }
  }

  /** `beforeInsert` runs just before the older messages are put on top. */
  async function loadOlder(beforeInsert?: () => void) {
    const { history, conversationRevision: revision } = state
    if (!history.hasOlder || history.loadingOlder) return
    const older: ClawMessage[] = []
    history.loadingOlder = true
    const page = await loadHistory(storedId, older, undefined, { beforeId: history.olderCursor })
    history.loadingOlder = false
    if (revision !== state.conversationRevision) return
    if (!page.ok) return showToast(failureText(page.error, '历史会话加载失败'))
    beforeInsert?.()
    state.messages.unshift(...older)
    Object.assign(history, { olderCursor: page.olderCursor, hasOlder: page.hasOlder })
  }

  return { loadLatest, reload, loadOlder }
}
