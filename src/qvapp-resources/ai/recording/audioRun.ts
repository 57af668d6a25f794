/*
 * Applies the server events of one running answer to its chat entry. Text accumulates in received
 * and is repaired and parsed afresh with each piece, while thoughts gather in one block at the
 * front. An end event cleans and folds the entry, then calls onFinish. If the connection closes
 * without one, hasAnswer tells the caller whether the text so far may count as complete.
 */
import type { SseMessage } from '@/utils/sse'
import { createMarkdownContent, markdownBlocksOf } from '../answerBlocks'
import { thoughtsOf, type AssistantChatMessage } from '../chat/messages'
import { collectText, normalizeStreamingMarkdown } from './answerText'
import { cleanContextData, isCollapsible, tryParseContextDataFromText } from './audioAnswer'

/** Writes the events of one run into its answer entry. `onFinish` runs when the answer is complete. */
export function audioRun(entry: AssistantChatMessage, onFinish: () => void) {
  /** Kept as received: repairing repaired text would depend on where the pieces were cut. */
  let received = ''
  let hasFailed = false

  function appendAiText(text: string) {
    if (!text) return
    received += text
    const content = normalizeStreamingMarkdown(received)
    const blocks = tryParseContextDataFromText(content)
    const [first] = markdownBlocksOf(entry.contextData)
    // Blocks read from JSON replace the whole list, thoughts included; otherwise the text goes
    // into the first markdown block.
    if (blocks) entry.contextData = blocks
    else if (first) first.data.content = content
    else entry.contextData.push(createMarkdownContent(content))
  }

  function appendThought(text: string, status: 'thinking' | 'completed') {
    if (!thoughtsOf(entry))
      entry.contextData.unshift({ type: 'thoughts', data: { thoughts: [], thinkTime: '' } })
    const data = thoughtsOf(entry)
    // The new piece is joined without a separator, so a word cut between two events stays whole.
    // Runs of line breaks shrink to one: '\n想\n\n一想' becomes '想\n一想'.
    const joined = [data.thoughts ?? []].flat().join('\n') + text
    if (text) data.thoughts = [joined.replace(/\r\n/g, '\n').replace(/\n+/g, '\n').trimStart()]
    data.status = status
  }

  function finishAiMessage() {
    const thoughts = thoughtsOf(entry)
    // A run can end without a thinking event that says done.
    if (thoughts?.status === 'thinking') thoughts.status = 'completed'
    entry.contextData = cleanContextData(entry.contextData)
    entry.message = entry.context = collectText(entry.contextData)
    entry.isShowMore = isCollapsible(entry.contextData)
    entry.isStreaming = false
    entry.showJiaohu = entry.showMoreStatus = true
    onFinish()
  }

  function onSseMessage({ event, data, rawData }: Pick<SseMessage, 'event' | 'data' | 'rawData'>) {
    if (!data && !rawData) return
    const name = event.toLowerCase()
    // Stays set for the rest of the run: the error's text is shown like an answer, so received
    // alone could not tell a broken run from a complete one.
    hasFailed ||= name === 'error'
    if (name === 'custom') {
      const type = String(data?.type ?? '').toLowerCase()
      const content = collectText(data?.content ?? data)
      if (type.includes('thinking')) appendThought(content, type.includes('done') ? 'completed' : 'thinking')
      else appendAiText(type === 'answer' ? content : collectText(data))
    } else if (/messages\/(?:partial|complete)/.test(name)) {
      appendAiText(
        [data]
          .flat()
          .map(part => collectText(part?.content ?? part))
          .join(''),
      )
      if (name.includes('messages/complete')) finishAiMessage()
    } else if (name === 'end' || name === 'done') finishAiMessage()
    else if (name !== 'metadata' && !name.includes('messages/metadata')) appendAiText(collectText(data))
  }

  return { entry, onSseMessage, finishAiMessage, hasAnswer: () => received.trim() !== '' && !hasFailed }
}
