/*
 * Rebuilds one customer filter from the stored drill-down history. It picks an entry, puts the
 * entries named in its `relation` before it, gathers their groups and conditions in that order,
 * and then removes duplicate groups and merges the conditions. Errors are reported and not thrown,
 * so a caller receives both lists in any case.
 */
import type { TempCondition } from '@/api/customerApi'
import { reportError } from '@/platform/log'
import { mergeTempConditions, normalizeTempConditions } from '@/utils/temp-condition'
import { getDrillHistory } from './storage'

export interface RebuiltFilter {
  groupId?: string
  tempCondition: Required<Pick<TempCondition, 'groupIds' | 'conditions'>>
}

/** The customer filter of a drill-down: what its entry and those on which it builds have chosen. */
export function buildTempConditionFromHistory(historyKey = ''): RebuiltFilter {
  const rebuilt: RebuiltFilter = { tempCondition: { groupIds: [], conditions: [] } }
  try {
    const { historyKeys, historyMap } = getDrillHistory()
    // An empty key means the newest entry. Without history the key stays '', which finds nothing
    // in an empty map.
    const key = historyKey || historyKeys.at(-1) || ''
    // The entry itself comes last, so its `groupId` overwrites those of the earlier ones in the
    // loop. Names without an entry in the map are dropped.
    const entries = [...(historyMap[key]?.relation ?? []), key].map(name => historyMap[name]).filter(Boolean)
    for (const { groupId = '', tempCondition } of entries) {
      rebuilt.groupId = groupId
      rebuilt.tempCondition.groupIds.push(...(tempCondition?.groupIds ?? []))
      rebuilt.tempCondition.conditions.push(...(tempCondition?.conditions ?? []))
    }
    rebuilt.tempCondition = {
      groupIds: [...new Set(rebuilt.tempCondition.groupIds)],
      conditions: normalizeTempConditions(mergeTempConditions(rebuilt.tempCondition.conditions)),
    }
  } catch (error) {
    reportError('drill-down filter', error)
  }
  return rebuilt
}
