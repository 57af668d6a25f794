import type { ClawScheduleTask, ClawTaskRun } from '@/qvapp-vor-claw/schedule/composables/clawSchedule'
import type { ClawStreamEvent } from '../../../src/qvapp-vor-claw/protocol'
import { keep } from '#backend/server/kept'

export interface LoggedEvent extends ClawStreamEvent {
  id: string
  data: Record<string, any>
}

/** One question and its reply. The first event is the user's message. */
export interface Turn {
  id: string
  requestId?: string
  events: LoggedEvent[]
}

export interface Conversation {
  conversationId: string
  title: string
  conversationKind: 'workspace' | 'legacy' | 'channel'
  lastActivityAt: string
  channelType?: string
  turns: Turn[]
}

export interface WorkspaceFile {
  id: string
  name: string
  parentId?: string
  isDirectory: boolean
  size: number
  updatedAt: string
  /** The text of a file that the agent wrote; an upload has a `storedId` instead. */
  text?: string
  storedId?: string
  /** A new artifact's first link request finds it still in preparation. */
  preparing?: boolean
}

export interface Task extends ClawScheduleTask {
  TaskId: string
  runs: ClawTaskRun[]
  /** When the rule was last compared with the clock, in ms. */
  checkedAt: number
}

interface Channel {
  channelId: string
  enabled: boolean
  /** The messaging app has ended the binding. */
  expired?: boolean
  /** From this time on the user's first message counts as sent. */
  activeAt: number
}

/** What one user has in one project. */
export interface Workspace {
  credits: number
  conversations: Conversation[]
  files: WorkspaceFile[]
  tasks: Task[]
  channels: Record<string, Channel | undefined>
  /** Results by idempotency key. */
  created: Map<string, unknown>
}

export const monthlyLimit = 5000
export const workspaces = keep('workspaces', () => new Map<string, Workspace>())

const counter = keep('workspace ids', () => ({ last: 0 }))
export const nextId = (kind: string) => `${kind}_${++counter.last}`
export const isoTime = (time = Date.now()) => new Date(time).toISOString()

/** Runs `create` once per "Idempotency-Key". */
export function once<T>({ created }: Workspace, request: Request, create: () => T): T {
  const key = request.headers.get('idempotency-key')
  if (!key) return create()
  if (!created.has(key)) created.set(key, create())
  return created.get(key) as T
}

export function addConversation(space: Workspace, title: string, more: Partial<Conversation> = {}) {
  const conversation: Conversation = {
    conversationId: nextId('conv'),
    title,
    conversationKind: 'workspace',
    lastActivityAt: isoTime(),
    turns: [],
    ...more,
  }
  space.conversations.push(conversation)
  return conversation
}

export function addFile(space: Workspace, wanted: string, more: Partial<WorkspaceFile> = {}) {
  let name = wanted
  for (let copy = 1; space.files.some(file => file.name === name && file.parentId === more.parentId); copy++)
    name = wanted.replace(/(\.[^.]*)?$/, `(${copy})$1`)
  const file: WorkspaceFile = {
    id: nextId('file'),
    name,
    isDirectory: false,
    size: Buffer.byteLength(more.text ?? ''),
    updatedAt: isoTime(),
    ...more,
  }
  space.files.push(file)
  return file
}
