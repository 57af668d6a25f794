import { storage } from '@/platform/storage'
import { storageKeys } from '@/qv-base/utils/store'

/** The record through which other pages tell the chat pages what to open. */
export interface AiAgentStore {
  module?: string
  bizId?: string
  chatId?: string
  agentId?: string
  /** The chat page has started from this record. */
  use?: boolean
}

export const readLaunchRecord = () =>
  (storage.get(storageKeys.aiAgentStore) || undefined) as AiAgentStore | undefined
export const writeLaunchRecord = (record: AiAgentStore) => storage.set(storageKeys.aiAgentStore, record)

/** What the chat page opens: a fresh choice, else the module that its link names, else the last one. */
export function recordToOpen(named: string): AiAgentStore {
  const record = readLaunchRecord()
  const isNamed = !named || record?.module === named
  return isNamed ? { ...record, module: record?.module || 'common' } : { module: named }
}

/** The chat page of a module. Pins are looked up by this exact text. */
export const robotPath = (module: string) => `/qvapp-resources/ai/robot?module=${module}`
