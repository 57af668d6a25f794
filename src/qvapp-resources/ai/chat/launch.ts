import { storage } from '@/platform/storage'
import { storageKeys } from '@/qv-base/utils/store'
import { userScope } from '@/services/scopedStorage'

/** The record through which other pages tell the chat pages what to open. */
export interface AiAgentStore {
  module?: string
  bizId?: string
  chatId?: string
  agentId?: string
  /** The chat page has started from this record. */
  use?: boolean
}

export function readLaunchRecord(): AiAgentStore | undefined {
  const stored = storage.get<AiAgentStore & { owner?: string }>(storageKeys.aiAgentStore)
  if (!stored) return undefined
  const { owner, ...record } = stored
  // Another account or project may use the same assistant, but not its customers and conversations.
  return owner === userScope() ? record : { module: record.module }
}
export const writeLaunchRecord = (record: AiAgentStore) =>
  storage.set(storageKeys.aiAgentStore, { ...record, owner: userScope() })

/** What the chat page opens: a fresh choice, else the module that its link names, else the last one. */
export function recordToOpen(named: string): AiAgentStore {
  const record = readLaunchRecord()
  const isNamed = !named || record?.module === named
  return isNamed ? { ...record, module: record?.module || 'common' } : { module: named }
}

/** The chat page of a module. Pins are looked up by this exact text. */
export const robotPath = (module: string) => `/qvapp-resources/ai/robot?module=${module}`
