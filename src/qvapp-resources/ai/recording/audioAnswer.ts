/*
 * Turns whatever form a recording answer has (plain text, text holding JSON, an array of parts,
 * ready blocks) into typed answer blocks, and stored thread messages into chat entries. An
 * assistant message goes through blocksOf, which picks the reading, and then cleanContextData,
 * which repairs the markdown; its plain text is collected from the cleaned blocks. A running
 * answer passes through the same parsing, cleaning and folding functions.
 */
import { isRecord } from '@/utils/looseFields'
import { createMarkdownContent, markdownBlocksOf, type AnswerBlock } from '../answerBlocks'
import { createMessage } from '../chat/messages'
import { collectText, normalizeStreamingMarkdown, tryParseJsonLoosely } from './answerText'
import type { AudioThreadMessage } from './audioAgentApi'

const longText = 300

const isThinking = (item: any) => /thinking/i.test(String(item?.type ?? ''))
const isTyped = (item: unknown): item is AnswerBlock => isRecord(item) && typeof item.type === 'string'
const thoughtsBlock = (text: string): AnswerBlock => ({
  type: 'thoughts',
  data: { thoughts: [text], status: 'completed', thinkTime: '' },
})

/** The blocks of an answer that was written as JSON. */
export function tryParseContextDataFromText(text: string) {
  const blocks = [tryParseJsonLoosely(text)]
    .flat()
    .filter(isTyped)
    .map(item => {
      // An item without a data object is rebuilt from its text: {"type":"thinking","text":"想"}
      // becomes a thoughts block, any other type becomes markdown.
      if (!item.data || typeof item.data !== 'object')
        return (isThinking(item) ? thoughtsBlock : createMarkdownContent)(collectText(item))
      const { content, picInfoList } = item.data
      return item.type === 'markdown'
        ? { type: item.type, data: { content: content ?? '', picInfoList: picInfoList ?? [] } }
        : item
    })
  // Undefined instead of an empty array lets blocksOf fall back with ?? to plain markdown.
  return blocks.length ? blocks : undefined
}

export const cleanContextData = (blocks: unknown[]): AnswerBlock[] =>
  (blocks.filter(isRecord) as AnswerBlock[]).map(block => {
    if (block.type !== 'markdown') return block
    const content = normalizeStreamingMarkdown(collectText(block.data?.content))
    return { ...block, data: { ...block.data, content, picInfoList: block.data?.picInfoList ?? [] } }
  })

function blocksOf(content: unknown): AnswerBlock[] {
  if (!Array.isArray(content)) {
    const text = collectText(content).trim()
    return tryParseContextDataFromText(text) ?? [createMarkdownContent(text)]
  }
  const typed = content.filter(isTyped)
  // Ready blocks are used only if every element is a record and each typed one has data; untyped
  // records are then dropped. A single typed part without data sends the whole array down the text
  // path.
  if (content.every(isRecord) && typed.length && typed.every(item => 'data' in item)) return typed
  const text = content
    .filter(item => !isThinking(item))
    .map(collectText)
    .filter(Boolean)
    .join('\n\n')
    .trim()
  // Thoughts come first wherever they stood in the array.
  return [
    ...content.filter(isThinking).map(collectText).map(thoughtsBlock),
    ...(text ? [createMarkdownContent(text)] : []),
  ]
}

function normalizeAssistantContent(content: unknown) {
  const blocks = cleanContextData(blocksOf(content))
  return { blocks, text: collectText(blocks) }
}

/**
 * Without a thoughts block the markdown must be longer than 300, so exactly 300 stays unfolded.
 */
export const isCollapsible = (blocks: AnswerBlock[]) =>
  blocks.some(({ type }) => type === 'thoughts') || collectText(markdownBlocksOf(blocks)).length > longText

/** A thread's stored messages as chat entries, with long answers folded. */
export const transformMessages = (messages: AudioThreadMessage[]) =>
  messages.filter(Boolean).map((stored, index) => {
    // The index keeps generated ids apart when several messages are converted within one
    // millisecond.
    const sentenceId = stored.id || stored.message_id || stored.sentenceId || `${Date.now()}_${index}`
    const content = stored.content ?? stored.message ?? stored
    if (!['assistant', 'ai', 'system'].includes(stored.role || stored.from || stored.type || ''))
      return createMessage(1, collectText(content), { sentenceId })
    const { blocks, text } = normalizeAssistantContent(content)
    const isShowMore = isCollapsible(blocks)
    return createMessage(2, text, {
      sentenceId,
      contextId: String(sentenceId),
      contextData: blocks.length ? blocks : [createMarkdownContent(text)],
      showJiaohu: true,
      isShowMore,
      showMoreStatus: !isShowMore,
      feedback: null,
    })
  })
