import type { StreamAbort } from '@/utils/agent-stream-bridge-core'
import type { AgentComponent, ComponentAction } from '../utils/cards'
import { isAwaitingAnswer, type AgentChatMessage } from './message'

/** What a host page can do with its `AgentChatLayout`. */
export interface ChatHandle {
  readonly messages: AgentChatMessage[]
  readonly loading: boolean
  sendMessage(text: string): Promise<void>
  stopStream(): void
  abortStreamConnection(request: StreamAbort): void
  resumeAgentInterrupt(answer: Pick<ComponentAction, 'interrupt' | 'value'>): boolean
  /** Changes a card, in this visit's messages or in the history. */
  updateCard(eventId: string, change: (card: AgentComponent) => AgentComponent): void
}

/** Takes a typed text as the answer to the newest paused reply. Returns false when none is waiting. */
export function answerPausedReply(text: string, chat: ChatHandle): boolean {
  const interrupt = chat.messages.filter(isAwaitingAnswer).at(-1)?.interrupt
  return !!interrupt && chat.resumeAgentInterrupt({ interrupt, value: text })
}
