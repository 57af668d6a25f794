/** Where the filter editor keeps its work: for the customer list or for the data board. */
import type { CustomerGroup } from '@/api/customerGroupApi'
import { listOf } from '@/qv-base/http/dataOf'
import * as quantum from '@/services/quantumStorage'
import type { RecentEntry } from '@/services/scopedStorage'
import { sameId } from '@/utils/ids'
import * as customer from '../utils/storage'

export type RecentFilterEntry = RecentEntry<any>
export type TempGroupSource = keyof typeof tempGroupStorage

/**
 * Both sources offer the same five functions, so the editor can switch between them by key alone.
 */
export const tempGroupStorage = {
  customer: {
    getRecentFilters: customer.getRecentFilters,
    saveRecentFilters: customer.saveRecentFilters,
    getTempGroupInfo: customer.getTempGroupInfo,
    setTempGroupInfo: customer.setTempGroupInfo,
    resetTempGroupInfo: customer.resetTempGroupInfo,
  },
  quantum: {
    getRecentFilters: quantum.getQuantumRecentFilters,
    saveRecentFilters: quantum.saveQuantumRecentFilter,
    getTempGroupInfo: quantum.getQuantumTempCondition,
    setTempGroupInfo: quantum.saveQuantumTempCondition,
    resetTempGroupInfo: quantum.clearQuantumTempCondition,
  },
}

/** Nobody is in a deleted group, so a filter that still holds it would find nobody. */
export function forgetGroup({ id, realId, groupName }: CustomerGroup) {
  // A filter may hold a group under either of its two ids, so an entry has to differ from both to
  // stay.
  const isOther = (one: unknown) => !sameId(one, id) && !sameId(one, realId)
  for (const { getTempGroupInfo, setTempGroupInfo } of Object.values(tempGroupStorage)) {
    const info = getTempGroupInfo()
    const groupIds = listOf(info.tempCondition.groupIds)
    // `every` is also true of an empty list, so a filter without groups is not written again.
    if (groupIds.every(isOther)) continue
    // The names are one string joined by "|": without "三房", "学区|三房" becomes "学区".
    const names = (info.tempCondition.groupName ?? '').split('|').filter(name => name !== groupName)
    const tempCondition = {
      ...info.tempCondition,
      groupIds: groupIds.filter(isOther),
      groupName: names.join('|'),
    }
    // The rest of the record goes back as it was read, its conditions included.
    setTempGroupInfo({ ...info, tempCondition } as never)
  }
}
