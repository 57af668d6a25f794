import { reactive } from 'vue'
import type { RecommendPrompt } from '@/api/aiAgentApi'
import { durationText, durationWordings } from '@/utils/duration'
import { createMarkdownContent, markdownBlocksOf, type AnswerBlock } from '../answerBlocks'

export interface VisitSummary {
  summary?: string
  details?: { visitId: string; description?: string }[] | null
}

export interface AssistantChatMessage {
  /** Unique in the app; a question and its answer can share a `sentenceId`. */
  key: number
  /** 1 the user, 2 the assistant. */
  chatType: 1 | 2
  /** "loading" until the first event of the answer. */
  sentenceId: number | string
  time: number
  /** After a pause in the conversation. */
  showsTime?: boolean
  type?: 'visit' | 'guide'
  message: string | VisitSummary
  context: string
  contextId?: string
  contextData: AnswerBlock[]
  /** 1 liked, -1 disliked. Without the member the answer can't be rated or regenerated. */
  feedback?: number | null
  showJiaohu?: boolean
  /** The app's own note in place of an answer; it has no action bar. */
  isNotice?: boolean
  isShowMore?: boolean
  /** Unfolded. */
  showMoreStatus?: boolean
  isStreaming?: boolean
  isThinking?: boolean
  /** Offered under the welcome, or as follow-ups under an answer. */
  recommendQuestions?: string[]
  /** Of a guide card: the prompts shown, all prompts of its group, and whether there are more than shown. */
  list?: RecommendPrompt[]
  tempList?: RecommendPrompt[]
  showC?: boolean
}

let lastKey = 0

export function createMessage(chatType: 1 | 2, text: string, fields: Partial<AssistantChatMessage> = {}) {
  const time = Date.now()
  const contextData = chatType === 2 && text ? [createMarkdownContent(text)] : []
  return reactive<AssistantChatMessage>({
    key: ++lastKey,
    chatType,
    sentenceId: time,
    time,
    message: text,
    context: text,
    contextData,
    ...fields,
  }) as AssistantChatMessage
}

/** The placeholder of an answer that was asked for. */
export const createBaseAiMessage = () =>
  createMessage(2, '', { sentenceId: 'loading', feedback: null, isStreaming: true })

export const thoughtsOf = (message: AssistantChatMessage) =>
  message.contextData.find(block => block.type === 'thoughts')?.data

export const streamTexts = {
  stopped: '连接已中断',
  failed: '很抱歉，连接出现异常，请稍后重试。',
  closed: '抱歉，连接已关闭，请重试',
  silent: '响应超时，请重试',
}

/** Ends an unfinished answer with a note. The text received so far stays. */
export function updateMessageOnInterruption(message: AssistantChatMessage, text = streamTexts.stopped) {
  if (!message.isStreaming) return
  message.isStreaming = false
  if (message.sentenceId === 'loading' || message.isThinking) {
    const notice = { sentenceId: Date.now(), message: text, context: text, isNotice: true, isThinking: false }
    Object.assign(message, notice, { contextData: [createMarkdownContent(text)], showJiaohu: false })
    return
  }
  const thoughts = thoughtsOf(message)
  if (thoughts) thoughts.status = 'error'
  const last = markdownBlocksOf(message.contextData).at(-1)
  if (last) last.data.content = `${last.data.content ?? ''}\n\n**${text}**`
  else message.contextData.push(createMarkdownContent(`**${text}**`))
  message.showJiaohu = true
}

/** Puts back what an unfinished answer was to replace. Returns whether there was anything. */
export function restoreAnswers(
  list: AssistantChatMessage[],
  unfinished: AssistantChatMessage,
  replaced: AssistantChatMessage[],
) {
  const at = list.indexOf(unfinished)
  if (at < 0 || !unfinished.isStreaming || !replaced.length) return false
  list.splice(at, 1, ...replaced)
  return true
}

/** "8 秒" or "1 分 15 秒"; hours are not shown. */
export const elapsedText = (ms: number) => durationText(ms / 1000, durationWordings.thinking)
