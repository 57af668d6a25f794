import { storage } from '@/platform/storage'
import { pankeRuntimeId, pankeSessionKey } from '@/services/pankeRuntime'

/** A session of an earlier run stays stored: the customer's page still has to send its recording or text. */
export function hasRunningPankeSession(): boolean {
  try {
    const stored = storage.get(pankeSessionKey)
    const cache = typeof stored === 'string' ? JSON.parse(stored) : stored
    return cache?.pankeSession?.status === 'running' && cache.runtimeId === pankeRuntimeId()
  } catch {
    return false
  }
}
