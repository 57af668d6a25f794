/** Values that belong to one user in one project: each kind is a map under one key of the phone's storage. */
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'
import { isRecord } from '@/utils/looseFields'

/** phone_tenant_project; empty without a session. */
export function userScope(): string {
  const { userinfo, tenant } = getLoginInfoSync()
  return userinfo && tenant ? [userinfo.phone, tenant.id, getEstateInfoSync().id ?? ''].join('_') : ''
}

/**
 * None of its functions throws. A damaged map reads as an empty one, and the next write replaces it. `entryOf` runs at
 * each call; a page that may outlive its session notes the owner in its set-up.
 */
export function scopedValue<T>(key: string, entryOf: (scope: string) => string = scope => scope) {
  function guarded<R>(work: (map: Record<string, T>, entry: string) => R, otherwise: R): R {
    try {
      const map = storage.get(key)
      return work(isRecord(map) ? map : {}, entryOf(userScope()))
    } catch (error) {
      reportError('stored value', error, key)
      return otherwise
    }
  }
  return {
    get: () => guarded<T | undefined>((map, entry) => map[entry], undefined),
    set: (value: T) => guarded((map, entry) => storage.set(key, { ...map, [entry]: value }), undefined),
    remove: () =>
      guarded((map, entry) => {
        delete map[entry]
        storage.set(key, map)
      }, undefined),
  }
}

export interface RecentEntry<T> {
  /** When it was used, in ms. */
  time: number
  params: T
}

const mostRecent = 20

/** Equal for filters that are shown alike, whenever their relative times were worked out. */
const filterText = (params: any) =>
  JSON.stringify(params?.tempCondition ?? params, (_, value) => {
    const { timeType, variable } = value?.dynamicsTime ?? {}
    return timeType ? { ...value, dynamicsTime: [timeType, variable], values: [] } : value
  })

/** The filters that the user applied last, newest first. Each is listed once. */
export function recentValues<T>(key: string, entryOf?: (scope: string) => string) {
  const stored = scopedValue<RecentEntry<T>[]>(key, entryOf)
  const list = () => [stored.get() ?? []].flat().filter(isRecord) as RecentEntry<T>[]
  return {
    list,
    add(params: T) {
      const others = list().filter(one => filterText(one.params) !== filterText(params))
      stored.set([{ time: Date.now(), params }, ...others].slice(0, mostRecent))
    },
  }
}
