import { phoneFacts, storage } from '@/platform/storage'

type ByUser<T> = Record<string, T>

/** Older versions of the app kept them among its own values. */
const readAll = <T>(key: string): ByUser<T> => phoneFacts.get(key) ?? storage.get(key) ?? {}

/** Values that outlive a logout. They are stored by user id, so one user never reads or replaces another's. */
export const userRecord = {
  get: <T>(key: string, userId: string): T | undefined => readAll<T>(key)[userId],
  /** `undefined` removes the value. */
  set(key: string, userId: string, value: unknown) {
    const all = { ...readAll(key), [userId]: value }
    phoneFacts.set(key, Object.values(all).some(one => one !== undefined) ? all : undefined)
    storage.remove(key)
  },
}
