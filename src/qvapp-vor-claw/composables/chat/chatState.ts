import { reactive } from 'vue'
import type { ConversationStatus } from '../../protocol'
import type { ClawMessage } from '../clawMessage'

/** What a switch of conversation sets back. */
export const blankConversation = () => ({
  conversationId: '',
  conversationKind: 'workspace',
  readOnly: false,
  /** The resume cursor. */
  lastEventId: '',
  conversationStatus: 'idle' as ConversationStatus,
  streaming: false,
  chatStarted: false,
  creating: false,
  preparingContinuation: false,
  stopping: false,
  expandedProcessKeys: new Set<string>(),
  /** Panels that the user closed; they never open by themselves again. */
  collapsedProcessKeys: new Set<string>(),
  history: {
    loading: false,
    error: '',
    isGone: false,
    loadingOlder: false,
    olderCursor: '',
    hasOlder: false,
  },
})

export const createChatState = () =>
  reactive({
    ...blankConversation(),
    messages: [] as ClawMessage[],
    /** Changes with every switch or reset; a step that noted an older value gives up. */
    conversationRevision: 0,
    inputText: '',
  })

export type ChatState = ReturnType<typeof createChatState>

export interface ChatListeners {
  onStreamSettled?(): void
  onConversationActivity?(conversationId: string): void
  /** Brings the newest message into view. */
  scrollToNewest?(): void
}
