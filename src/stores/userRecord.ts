import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'

type ByUser<T> = Record<string, T>

function readAll<T>(key: string): ByUser<T> {
  const all = storage.get(key)
  return all && typeof all === 'object' ? all : {}
}

/** Values that outlive a logout. They are stored by user id, so one user never reads or replaces another's. */
export const userRecord = {
  get: <T>(key: string, userId: string): T | undefined => readAll<T>(key)[userId],
  /** `undefined` removes the value. A full storage must not stop a recording, so failures are only logged. */
  set(key: string, userId: string, value: unknown) {
    try {
      const all = readAll(key)
      if (value === undefined) delete all[userId]
      else all[userId] = value
      if (Object.keys(all).length) storage.set(key, all)
      else storage.remove(key)
    } catch (error) {
      reportError('value not stored', error, key)
    }
  },
}
