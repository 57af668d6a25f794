import { reactive } from 'vue'
import { getChatContextHistory } from '@/api/aiAgentApi'
import { useLatest } from '@/composables/useLatest'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import type { MarkdownBlockParser } from '../answerBlocks'
import type { AssistantChatMessage } from './messages'
import { addTimeLabels, idsImg, storedMessage } from './storedTurns'

const startState = () => ({
  /** Oldest first. */
  historyCount: [] as AssistantChatMessage[],
  showHistory: false,
  historyLoading: false,
  hasMore: false,
  failed: false,
  page: 1,
  /** Turns after this moment are on screen already and must not shift the pages. */
  lastTime: Date.now(),
})

/** The stored turns of a chat, loaded ten at a time from the newest. */
export function useChatHistory(chatId: () => string, parser: MarkdownBlockParser) {
  const history = reactive(startState())
  const { begin, invalidate } = useLatest()

  function resetHistory() {
    invalidate()
    Object.assign(history, startState())
  }

  async function pchatHistoryApi() {
    if (history.historyLoading) return
    const isLatest = begin()
    history.historyLoading = true
    history.failed = false
    try {
      const { page, lastTime } = history
      const { data } = await getChatContextHistory({ size: 10, page, lastTime, chatId: chatId() })
      const messages: AssistantChatMessage[] = []
      for (const turn of listOf(data?.content)) messages.unshift(await storedMessage(turn, parser))
      if (!isLatest() || !data) return
      history.hasMore = data.totalPages > page
      if (history.hasMore) history.page++
      history.historyCount = [...messages, ...history.historyCount]
      addTimeLabels(history.historyCount)
      idsImg(messages).catch(error => reportError('pictures of the chat history', error))
    } catch (error) {
      reportError('chat history', error)
      if (isLatest()) history.failed = true
    } finally {
      if (isLatest()) history.historyLoading = false
    }
  }

  /** The first call reveals the page that is loaded already; later ones load older pages. */
  function showOlder() {
    const isHidden = !history.showHistory && history.historyCount.length > 0
    history.showHistory = true
    if (!isHidden && (history.hasMore || history.failed)) return pchatHistoryApi()
  }

  return { history, resetHistory, pchatHistoryApi, showOlder }
}
