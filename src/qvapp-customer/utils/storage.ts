/** What the customer pages keep on the phone for one user in one project. */
import type { TempCondition } from '@/api/customerApi'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { recentValues, scopedValue } from '@/services/scopedStorage'
import { isRecord } from '@/utils/looseFields'
import { defaultDetailMenus, withStandingMenus, type DetailMenu } from './detailMenus'

export const customerStorageKeys = {
  cusTempCondition: '_QV_CUSTOMER_TEMP_CONDITION',
  recentFilter: '_QV_CUSTOMER_RECENT_FILTER',
  forceTempFromPortrait: '_QV_CUSTOMER_FORCE_TEMP_FROM_PORTRAIT',
  drillHistory: '_QV_CUSTOMER_DRILL_HISTORY',
  detailMenus: '_QV_CUSTOMER_DETAIL_MENUS',
  detailToolbarMenus: '_QV_CUSTOMER_DETAIL_TOOLBAR_MENUS',
} as const

/** The filter that the user built last or that another page handed over. */
export interface TempGroupState {
  /** The group from which it was started; "0": none. */
  groupId: string
  /** The condition that was added last. */
  actionInfo: Record<string, any>
  /** The user built it in the list's filter editor; no drill-down or link did. */
  isChange: boolean
  tempCondition: TempCondition
}

const tempGroup = scopedValue<TempGroupState>(customerStorageKeys.cusTempCondition)

const listIn = (value: unknown) => (Array.isArray(value) ? value : undefined)

/** Only what has the right shape: a damaged filter must not stop the list. */
function soundCondition(value: unknown): TempCondition {
  if (!isRecord(value)) return {}
  const groupIds = listIn(value.groupIds)?.filter(id => id || id === 0)
  const conditions = listIn(value.conditions)?.filter(isRecord)
  return {
    ...value,
    ...('groupIds' in value && { groupIds: groupIds?.map(String) ?? [] }),
    ...('conditions' in value && { conditions: conditions ?? [] }),
  }
}

export function getTempGroupInfo(): TempGroupState {
  const stored = tempGroup.get()
  const { groupId, actionInfo, isChange, tempCondition } = isRecord(stored) ? stored : {}
  return {
    groupId: String(groupId || '0'),
    actionInfo: isRecord(actionInfo) ? actionInfo : {},
    isChange: isChange === true,
    tempCondition: soundCondition(tempCondition),
  }
}

/** The parts of the condition may also come without the record around them. */
export function setTempGroupInfo(given: Partial<TempGroupState> & TempCondition) {
  const { actionInfo, groupId, isChange, conditions, groupIds, groupName } = given
  const hasParts = conditions || groupIds || groupName
  const tempCondition =
    given.tempCondition ??
    (hasParts && {
      conditions: conditions ?? [],
      groupIds: groupIds ?? [],
      groupName: groupName ?? '',
    })
  tempGroup.set({
    ...tempGroup.get(),
    actionInfo: actionInfo || {},
    groupId: groupId || '0',
    isChange: isChange || false,
    tempCondition: tempCondition || {},
  })
}

export const resetTempGroupInfo = tempGroup.remove

const recent = recentValues<any>(customerStorageKeys.recentFilter)
export const getRecentFilters = recent.list
export const saveRecentFilters = recent.add

/** The customer list opens on the temporary group: call it after `setTempGroupInfo`, before going there. */
export function markForceTempGroup() {
  try {
    storage.set(customerStorageKeys.forceTempFromPortrait, true)
  } catch (error) {
    reportError('temporary group mark', error)
  }
}

/** True once after the mark was set. */
export function takeForceTempFlag(): boolean {
  try {
    const isMarked = Boolean(storage.get(customerStorageKeys.forceTempFromPortrait))
    if (isMarked) storage.remove(customerStorageKeys.forceTempFromPortrait)
    return isMarked
  } catch (error) {
    reportError('temporary group mark', error)
    return false
  }
}

export interface DrillHistory {
  /** The last one is the newest. */
  historyKeys: string[]
  /** `relation`: the earlier entries on which an entry builds. */
  historyMap: Record<string, { relation?: string[]; groupId?: string; tempCondition?: TempCondition }>
}

const drillHistory = scopedValue<DrillHistory>(customerStorageKeys.drillHistory)

export const getDrillHistory = (): DrillHistory => ({
  historyKeys: [],
  historyMap: {},
  ...drillHistory.get(),
})

const detailMenus = scopedValue<DetailMenu[]>(customerStorageKeys.detailMenus)

/** The quick menus of the customer's page. */
export function getCachedDetailMenus(): DetailMenu[] {
  const stored = detailMenus.get()
  return Array.isArray(stored) ? withStandingMenus(stored.filter(isRecord)) : defaultDetailMenus()
}
export const setCachedDetailMenus = detailMenus.set
