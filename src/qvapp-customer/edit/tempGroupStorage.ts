/** Where the filter editor keeps its work: for the customer list or for the data board. */
import * as quantum from '@/services/quantumStorage'
import type { RecentEntry } from '@/services/scopedStorage'
import * as customer from '../utils/storage'

export type RecentFilterEntry = RecentEntry<any>
export type TempGroupSource = keyof typeof tempGroupStorage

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
