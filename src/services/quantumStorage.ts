/** What the data board keeps on the phone. */
import { recentValues, scopedValue, userScope } from '@/services/scopedStorage'
import { isRecord } from '@/utils/looseFields'
import type { TempGroupCondition } from '@/utils/temp-condition'

export const quantumStorageKeys = {
  estateInfo: '_QUANTUM_DATA_ESTATE_INFO',
  permission: '_QUANTUM_DATA_PERMISSION',
  indexGuide: '_QUANTUM_DATA_INDEX_GUIDE',
  quantumTempCondition: '_QUANTUM_DATA_TEMP_CONDITION',
  recentFilter: '_QUANTUM_DATA_RECENT_FILTER',
  jumpCache: '_QUANTUM_DATA_JUMP_CACHE',
  /** Scope to true: the board has set its time filter to today once. */
  parkingFollowTimeInitialized: '_QUANTUM_DATA_PARKING_FOLLOW_TIME_INITIALIZED',
} as const

/** phone_tenant_project: tells apart whose value it is, also in the pages' own maps. */
export const quantumScopeKey = userScope

/** The board's filter. */
export interface QuantumTempCondition {
  /** The date tab, "0" to "4". */
  ptabIndex: string
  /** The time field that the range filters on. */
  ptimeType: string
  /** Start and end; empty when the tab implies them. */
  pdate: string[]
  /** "0": no group. */
  groupId: string
  actionInfo: Record<string, any>
  tabIndex: string
  /** When it was saved, in ms. */
  time: number | null
  tempCondition: { groupIds?: string[]; conditions?: TempGroupCondition[]; groupName?: string }
}

const condition = scopedValue<Partial<QuantumTempCondition>>(
  quantumStorageKeys.quantumTempCondition,
  scope => `_quantum_${scope}`,
)

export const getQuantumTempCondition = (): QuantumTempCondition => {
  const stored = condition.get()
  return {
    ptabIndex: '0',
    ptimeType: 'last_event_time',
    pdate: [],
    groupId: '0',
    actionInfo: {},
    tabIndex: '',
    time: null,
    tempCondition: { groupIds: ['0'], conditions: [] },
    ...(isRecord(stored) && stored),
  }
}

export function saveQuantumTempCondition(given: Partial<Record<keyof QuantumTempCondition, any>> = {}) {
  const stored = condition.get()
  condition.set({
    ...(isRecord(stored) && stored),
    groupId: given.groupId || '0',
    actionInfo: given.actionInfo || {},
    ptabIndex: given.ptabIndex || '0',
    ptimeType: given.ptimeType || 'last_event_time',
    pdate: given.pdate || [],
    tabIndex: given.tabIndex || '',
    time: given.time || null,
    tempCondition: given.tempCondition || {},
  })
}

export const clearQuantumTempCondition = condition.remove

const recent = recentValues<any>(quantumStorageKeys.recentFilter, scope => `recent_${scope}`)
export const getQuantumRecentFilters = recent.list
export const saveQuantumRecentFilter = recent.add

const jumpLifetime = 24 * 60 * 60 * 1000
const jumps = scopedValue<Record<string, { time: number; payload: any }>>(
  quantumStorageKeys.jumpCache,
  scope => `jump_${scope}`,
)

/** Keeps a payload for the page that is opened next, which takes it by the key in its `quantumJumpKey`. */
export function createJumpKey(payload: object = {}): string {
  const time = Date.now()
  const key = `${time}_${Math.random().toString(36).slice(2, 10)}`
  // Payloads that no page took would pile up for ever.
  const fresh = Object.entries(jumps.get() ?? {}).filter(([, entry]) => time - entry?.time < jumpLifetime)
  jumps.set({ ...Object.fromEntries(fresh), [key]: { time, payload } })
  return jumps.get()?.[key] ? key : ''
}

export function takeJumpPayload(key?: string): any {
  const kept = { ...jumps.get() }
  const entry = key ? kept[key] : undefined
  if (!entry) return null
  delete kept[key!]
  if (Object.keys(kept).length) jumps.set(kept)
  else jumps.remove()
  return entry.payload ?? null
}
