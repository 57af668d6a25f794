import { firstList, firstText, isRecord, parseJsonObject, type LooseRecord } from '@/utils/looseFields'
import type { AgentMessageBlock } from '../utils/blocks'
import type { AgentComponent } from '../utils/cards'
import type { AgentProcessStep } from '../utils/steps'

/** What the user asks of the service. */
export type RunRequest =
  | { kind: 'run'; text: string }
  | { kind: 'retry'; runId: string }
  | { kind: 'resume'; interruptId: string; value: unknown }

export interface AgentChatMessage {
  id: string
  role: 'user' | 'assistant'
  text: string
  blocks: AgentMessageBlock[]
  components: AgentComponent[]
  reasoningText: string
  reasoningCollapsed: boolean
  processSteps: AgentProcessStep[]
  processStepsCollapsed: boolean
  status: 'done' | 'streaming' | 'error' | 'paused' | 'queued'
  error: string
  createdAt: number | string
  runId: string
  threadId: string
  conversationId: string
  parentCheckpointId: string
  versionCount: number
  versions: LooseRecord[]
  interrupt: LooseRecord | null
  /** The agent's questions in this reply that the user has answered. */
  answers: { question: string; answer: string }[]
  /** The reply's request until a run has taken it; a retry sends it again. */
  request: RunRequest | null
  isHistory?: boolean
  turnId?: string
  historyKey?: string
}

export interface PresetQuestion {
  id: string
  label: string
  text: string
}

export const createMessage = (fields: Partial<AgentChatMessage> & { id: string }): AgentChatMessage => ({
  role: 'assistant',
  text: '',
  blocks: [],
  components: [],
  reasoningText: '',
  reasoningCollapsed: fields.status !== 'streaming',
  processSteps: [],
  processStepsCollapsed: fields.status !== 'streaming',
  status: 'done',
  error: '',
  createdAt: '',
  runId: '',
  threadId: '',
  conversationId: '',
  parentCheckpointId: '',
  versionCount: 1,
  versions: [],
  interrupt: null,
  answers: [],
  request: null,
  ...fields,
})

export const interruptIdOf = (interrupt: unknown) => firstText(interrupt, 'interrupt_id', 'interruptId')

export const interruptQuestionOf = (interrupt: unknown) =>
  firstText(interrupt, 'question', 'message', 'prompt', 'value.question', 'value.message', 'value') ||
  '请补充信息后继续'

/** The choices that the agent offers with its question. */
export const interruptChoicesOf = (interrupt: unknown) =>
  (firstList(interrupt, 'options', 'value.options') ?? [])
    .map(choice =>
      isRecord(choice)
        ? { label: firstText(choice, 'label', 'name', 'value'), value: choice.value ?? choice }
        : { label: String(choice ?? ''), value: choice },
    )
    .filter(({ label }) => label)

/** Only a paused reply waits for an answer; a failed or stopped one no longer does. */
export const isAwaitingAnswer = (message: AgentChatMessage) =>
  message.status === 'paused' && !!interruptIdOf(message.interrupt)

/** Some agents repeat a card's JSON as their reply text; the card already shows it. */
export function echoesPendingCard({ text, blocks, components }: AgentChatMessage): boolean {
  if (!components.length) return false
  const contents = blocks.map(block =>
    block.type === 'json' ? block.data : block.type === 'markdown' && block.text,
  )
  return [text, ...contents]
    .map(content => parseJsonObject(content) ?? content)
    .some(value => value?.status === 'pending_confirmation' || value?.requires_confirmation === true)
}
