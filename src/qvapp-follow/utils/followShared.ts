/*
 * Holds what the follow list and its filter page share: permission codes, options, the shapes of
 * conditions and payloads, the update event, and access to the stored permissions and recent
 * filter. Conditions are saved as JSON and read back through readList, so they must survive that
 * trip.
 */
import { followStorageKeys, type FollowListQuery } from '@/api/follow-api'
import type { DynamicTimeChoice } from '@/components/picker/datetime/dynamicChoice'
import { storage } from '@/platform/storage'
import { followMethodNames } from '@/utils/followMethods'

export const followPermissionCodes = { list: 'app:fl:list', info: 'app:fl:info', chat: 'app:fl:chat:info' }

/**
 * Object.entries turns the numeric codes into strings, so a selection has to be compared as
 * strings.
 */
export const followMethodOptions = Object.entries(followMethodNames).map(([value, { name }]) => ({
  value,
  name,
}))
export const followTypeOptions = [
  { value: '0', name: '主动跟进' },
  { value: '1', name: '被动跟进' },
]

export interface FollowFilterCondition {
  fieldName: string
  fieldCode: string
  /** 2 a choice from a list, 5 a date range. */
  fieldFormat: 2 | 5
  /** Two days, or the chosen option values. */
  defVal: (string | number)[]
  descVal: string
  /** What the list sends. */
  values: (string | number)[]
  optionList?: { value: string; name: string }[]
  otherContent?: string
  checkedOther?: boolean
  dynamicsTime?: DynamicTimeChoice
}
export type FollowFilterPayload = Omit<FollowListQuery, 'page' | 'size' | 'keyword'>

export const followEvents = { UpdateFollowList: 'QV_APP_FOLLOW_UPDATE_CUSTOMER_LIST' } as const
/**
 * Adds the event to the platform's own interface, so its payload is type-checked. The fields may
 * come at the top level or under filters.
 */
declare module '@/platform/events' {
  interface Events {
    [followEvents.UpdateFollowList]: { clear?: boolean; filters?: FollowFilterPayload } & FollowFilterPayload
  }
}

/**
 * Missing, broken or non-list content gives an empty list, and empty entries are dropped. T is
 * just asserted: the entries are not checked against it.
 */
function readList<T>(key: string): T[] {
  try {
    const list = JSON.parse(storage.get(key) || '[]')
    return Array.isArray(list) ? list.filter(Boolean) : []
  } catch {
    return []
  }
}
export const readFollowPermission = () => readList<string>(followStorageKeys.permission)
export const readFollowRecentFilter = () =>
  readList<FollowFilterCondition>(followStorageKeys.listRecentFilter)
export const saveFollowRecentFilter = (conditions: FollowFilterCondition[]) =>
  storage.set(followStorageKeys.listRecentFilter, JSON.stringify(conditions))
