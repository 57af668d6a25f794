import { onScopeDispose, shallowReactive } from 'vue'
import { showToast } from '@/platform/dialogs'
import { failureText } from '@/qv-base/http/failure'
import { firstText } from '@/utils/looseFields'
import { getAgentTurns } from '../api/agent'
import { mergeHistoryMessages, parseHistoryTurns, parseTurnsPage } from '../utils/history'
import type { AgentChatMessage } from './message'
import { historyLimit, type Conversation } from './useAgentChat'

const emptyHistory = () => ({
  messages: [] as AgentChatMessage[],
  loading: false,
  /** The user asked for a page; the list shows its indicator. */
  refreshing: false,
  /** The first read, which only counts, is done. */
  loaded: false,
  hasMore: true,
  recordCount: 0,
  beforeSeq: undefined as number | undefined,
})
export type AgentHistory = ReturnType<typeof emptyHistory>

interface ListPosition {
  /** Runs just before a later page is put above the rows on screen. */
  keepPlace(): void
  showMessage(id: string): void
}

/** The earlier turns of a conversation, one page at a time. */
export function useAgentHistory(conversation: () => Conversation, list: ListPosition) {
  const history = shallowReactive(emptyHistory())
  let historyLoadToken = 0

  function addPage({ turns, cursor, hasMore }: ReturnType<typeof parseTurnsPage>) {
    const { context } = conversation()
    const added = parseHistoryTurns(turns, {
      targetEmployeeId: firstText(context, 'target_employee_id', 'active_scope.employee_id'),
      targetEmployeeName: firstText(context, 'target_employee_name'),
    })
    const wasVisible = history.messages.length > 0
    if (wasVisible) list.keepPlace()
    const messages = mergeHistoryMessages(history.messages, added, 'prepend')
    const recordCount = new Set(messages.map(({ turnId }) => turnId)).size
    Object.assign(history, { messages, recordCount, hasMore, beforeSeq: cursor })
    const newestQuestion = messages.find(({ turnId }) => turnId === messages.at(-1)!.turnId)
    if (!wasVisible && newestQuestion) list.showMessage(newestQuestion.id)
  }

  /** Returns false when the request failed or a reset overtook it. */
  async function loadHistoryTurns({ reset = false } = {}) {
    const token = ++historyLoadToken
    history.loading = true
    try {
      const answer = await getAgentTurns(conversation().id, {
        limit: historyLimit,
        beforeSeq: history.beforeSeq,
      })
      if (token !== historyLoadToken) return false
      if (String(answer.code ?? 0) !== '0') throw firstText(answer, 'msg', 'error')
      const page = parseTurnsPage(answer, historyLimit, history.messages.length ? history.recordCount : 0)
      if (reset)
        Object.assign(history, { loaded: true, recordCount: page.turns.length, hasMore: page.hasMore })
      else addPage(page)
      return true
    } catch (error) {
      if (token === historyLoadToken) showToast(failureText(error, '历史加载失败'))
      return false
    } finally {
      if (token === historyLoadToken) history.loading = false
    }
  }

  async function loadOlderHistory() {
    if (history.loading || history.refreshing) return
    history.refreshing = true
    if (history.loaded || (await loadHistoryTurns({ reset: true }))) {
      if (!history.recordCount) showToast('暂无历史对话')
      else if (history.hasMore || !history.messages.length) await loadHistoryTurns()
    }
    // After a reset, a running load belongs to the new conversation and owns the indicator.
    if (!history.loading) history.refreshing = false
  }

  function resetHistoryState() {
    Object.assign(history, emptyHistory())
    void loadHistoryTurns({ reset: true })
  }

  onScopeDispose(() => historyLoadToken++)
  return { history, loadOlderHistory, resetHistoryState }
}
