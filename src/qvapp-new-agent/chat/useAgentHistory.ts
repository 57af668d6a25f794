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

  function messagesOf(turns: unknown[]) {
    const { context } = conversation()
    return parseHistoryTurns(turns, {
      targetEmployeeId: firstText(context, 'target_employee_id', 'active_scope.employee_id'),
      targetEmployeeName: firstText(context, 'target_employee_name'),
    })
  }

  function addPage({ turns, cursor, hasMore }: ReturnType<typeof parseTurnsPage>) {
    const wasVisible = history.messages.length > 0
    if (wasVisible) list.keepPlace()
    const messages = mergeHistoryMessages(history.messages, messagesOf(turns), 'prepend')
    const recordCount = new Set(messages.map(({ turnId }) => turnId)).size
    Object.assign(history, { messages, recordCount, hasMore, beforeSeq: cursor })
    const newestQuestion = messages.find(({ turnId }) => turnId === messages.at(-1)!.turnId)
    if (!wasVisible && newestQuestion) list.showMessage(newestQuestion.id)
  }

  /** Hands a page to `use`. Returns false when the request failed or a reset overtook it. */
  async function readTurns(
    beforeSeq: number | undefined,
    use: (answer: object) => void,
    { quiet = false } = {},
  ) {
    const token = ++historyLoadToken
    history.loading = true
    try {
      const answer = await getAgentTurns(conversation().id, { limit: historyLimit, beforeSeq })
      if (token !== historyLoadToken) return false
      if (String(answer.code ?? 0) !== '0') throw firstText(answer, 'msg', 'error')
      use(answer)
      return true
    } catch (error) {
      if (token === historyLoadToken && !quiet) showToast(failureText(error, '历史加载失败'))
      return false
    } finally {
      if (token === historyLoadToken) history.loading = false
    }
  }

  const countTurns = (options?: { quiet: boolean }) =>
    readTurns(
      undefined,
      answer => {
        const { turns, hasMore } = parseTurnsPage(answer, historyLimit, 0)
        Object.assign(history, { loaded: true, recordCount: turns.length, hasMore })
      },
      options,
    )

  const loadPage = () =>
    readTurns(history.beforeSeq, answer =>
      addPage(parseTurnsPage(answer, historyLimit, history.messages.length ? history.recordCount : 0)),
    )

  async function loadOlderHistory() {
    if (history.loading || history.refreshing) return
    history.refreshing = true
    if (history.loaded || (await countTurns())) {
      if (!history.recordCount) showToast('暂无历史对话')
      else if (history.hasMore || !history.messages.length) await loadPage()
    }
    // After a reset, a running load belongs to the new conversation and owns the indicator.
    if (!history.loading) history.refreshing = false
  }

  /** Reads the newest turns again: a reply among them was still being written. */
  async function refreshHistory() {
    if (history.loading) return
    await readTurns(undefined, answer => {
      const newest = messagesOf(parseTurnsPage(answer, historyLimit, 0).turns)
      history.messages = history.messages.map(
        old => newest.find(({ role, turnId }) => role === old.role && turnId === old.turnId) ?? old,
      )
    })
  }

  function resetHistoryState() {
    Object.assign(history, emptyHistory())
    // Nobody asked for this read. The next pull repeats it if it fails, and reports its failure.
    void countTurns({ quiet: true })
  }

  onScopeDispose(() => historyLoadToken++)
  return { history, loadOlderHistory, refreshHistory, resetHistoryState }
}
