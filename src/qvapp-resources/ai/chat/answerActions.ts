import { inject, type InjectionKey } from 'vue'
import type { RecommendPrompt } from '@/api/aiAgentApi'
import type { AssistantChatMessage } from './messages'

/** What the user can do in a chat's messages. The list provides the page's handlers to all of its rows. */
export interface AnswerActions {
  copy(item: AssistantChatMessage): unknown
  /** Resolves to whether the vote was taken. */
  chatUp(item: AssistantChatMessage, value: 1 | -1, reason?: string): boolean | Promise<boolean>
  regenerate(item: AssistantChatMessage): unknown
  ask(question: { context: string } | RecommendPrompt): unknown
}

/** `open` asks for the reason of a dislike. */
export const answerActionsKey: InjectionKey<AnswerActions & { open(item: AssistantChatMessage): void }> =
  Symbol('answerActions')

export const useAnswerActions = () => inject(answerActionsKey)!
