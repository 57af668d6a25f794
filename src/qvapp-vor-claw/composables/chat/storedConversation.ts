import { showToast } from '@/platform/dialogs'
import { failureText } from '@/qv-base/http/failure'
import type { ClawMessage } from '../clawMessage'
import type { ClawStreamReducer } from '../clawStreamReducer'
import { loadHistory } from '../useClawHistory'
import type { ChatState } from './chatState'
import type { createReplyStream } from './replyStream'

/** Loads pages of the conversation whose id is in `state`. */
export function createStoredConversation(
  state: ChatState,
  reducer: ClawStreamReducer,
  stream: ReturnType<typeof createReplyStream>,
) {
  /** A continued conversation has a new id, but its older pages still belong to this one. */
  let storedId = ''

  async function loadLatest() {
    const revision = state.conversationRevision
    const loaded: ClawMessage[] = []
    storedId = state.conversationId
    state.history.loading = true
    const page = await loadHistory(storedId, loaded)
    if (revision !== state.conversationRevision) return
    state.history.loading = false
    if (!page.ok) return void (state.history.error = failureText(page.error, '历史会话加载失败'))

    const { conversationKind, readOnly, lastEventId, olderCursor, hasOlder } = page
    state.messages.push(...loaded)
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

  return { loadLatest, loadOlder }
}
