/** Wire names of the workspace service. The local back end imports them too. */

export const eventKinds = {
  ready: 'ready',
  accepted: 'accepted',
  running: 'running',
  done: 'done',
  error: 'error',
  fatalError: 'fatal_error',
  message: 'message',
  file: 'file',
  content: 'content',
} as const

export const contentTypes = {
  text: 'text',
  reasoning: 'reasoning',
  toolCall: 'tool_call',
  toolResult: 'tool_result',
} as const

export type ConversationStatus = 'running' | 'idle'

export interface ClawStreamEvent {
  event: string
  id?: string
  /** A JSON object, parsed or as text. */
  data?: unknown
}

export const isSignal = (kind: string) => kind === eventKinds.ready || kind === eventKinds.accepted

export const conversationStatusOf = (reported: unknown): ConversationStatus =>
  String(reported).toLowerCase() === 'running' ? 'running' : 'idle'
