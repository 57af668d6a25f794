import type { StreamAbort, StreamError } from '@/utils/agent-stream-bridge-core'
import type { AgentComponent } from '../utils/cards'
import type { AgentChatMessage, RunRequest } from './message'

export interface ChatState {
  messages: AgentChatMessage[]
  loading: boolean
  activeAssistantMessageId: string
  /** The active reply as it was before the current stream. */
  replyBefore: AgentChatMessage | null
  /** What the stream's first event does to the reply's content; empty once it has come. */
  onFirstEvent: 'replace' | 'append' | ''
  /** A request that waits for another run of the conversation to end. */
  queuedRunRequest: { assistantMessageId: string; request: RunRequest } | null
  /** How often the service has refused the current request for another active run. */
  conflicts: number
  /** Cards wait here until their reply has stopped streaming. */
  pendingComponents: AgentComponent[]
  lastStreamEventId: string
  /** What the stream has reported as an error; the run may still complete. */
  streamError: string
  streamRecoveryInFlight: boolean
}

export const emptyChat: ChatState = {
  messages: [],
  loading: false,
  activeAssistantMessageId: '',
  replyBefore: null,
  onFirstEvent: '',
  queuedRunRequest: null,
  conflicts: 0,
  pendingComponents: [],
  lastStreamEventId: '',
  streamError: '',
  streamRecoveryInFlight: false,
}

export type StreamRequest = RunRequest | { kind: 'rejoin'; runId: string; lastEventId: string }

export type ChatEffect =
  | { type: 'open'; request: StreamRequest; afterCancellation?: boolean }
  | ({ type: 'abort' } & StreamAbort)
  | { type: 'cancel'; conversationId: string; runId: string }
  | { type: 'findActiveRun'; error: StreamError }
  | { type: 'toast'; title: string }
  | { type: 'scrollToBottom' }

/** A shallow copy of the state that one action works on, and the effects it has asked for so far. */
export interface Draft extends ChatState {
  effects: ChatEffect[]
}

export const activeReply = (state: ChatState) =>
  state.messages.find(({ id }) => id === state.activeAssistantMessageId)

export function patchMessage(draft: Draft, id: string, fields: Partial<AgentChatMessage>) {
  draft.messages = draft.messages.map(message => (message.id === id ? { ...message, ...fields } : message))
}

export const patchReply = (draft: Draft, fields: Partial<AgentChatMessage>) =>
  patchMessage(draft, draft.activeAssistantMessageId, fields)
