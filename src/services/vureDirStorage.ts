/** What the data cards keep on the phone. The choices follow the user across the projects of a tenant. */
import type { OrgNode } from '@/api/vureDir'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { isRecord } from '@/utils/looseFields'
import { scopedValue } from './scopedStorage'

export const vureDirStorageKeys = {
  org: '_DATA_MAX_ORG',
  time: '_DATA_MAX_TIME',
  base: '_DATA_MAX_BASE',
  realTime: '_DATA_MAX_REAL_TIME',
  transferProcess: '_DATA_MAX_TRANSFER_PROCESS',
  customerSource: '_DATA_MAX_CUSTOMER_SOURCE',
  whyNotBuy: '_DATA_MAX_WHY_NOT_BUY',
  budgetRange: '_DATA_MAX_BUDGET_RANGE',
  riskWarning: '_DATA_MAX_RISK_WARNING',
  tipShown: '_DATA_MAX_TIP_SHOWN',
} as const

export type SelectedOrgs = Partial<Record<'groups' | 'regions' | 'cities' | 'projects' | 'others', OrgNode[]>>
export interface OrgSelection {
  selectedOrgs: SelectedOrgs
  /** The highest chosen nodes, or the children of a chosen group. */
  topOrg: OrgNode[]
  /** The chosen projects. */
  endOrg: OrgNode[]
  topOrgName: string
  endOrgName: string
}

export interface TimeSelection {
  pdate: string[]
  /** "0" day, "1" week, "2" month, "3" year, "4" total. */
  ptabIndex: string
  /** The day on which it was stored, "YYYY-MM-DD". */
  storedOn?: string
}

export interface TabChoice {
  value: string
  index: number
}

export interface BaseConfig {
  /** The visit stage; all visits when absent. */
  condition?: string
  dimension?: string
  dataConfig?: { key: string; hasHide: number; rank: number }[]
  sortField?: { field?: string }
  typeTab?: TabChoice
}

export interface RankingConfig {
  /** "1" ascending, "-1" descending. */
  sort: string
  field: string
  typeTab: TabChoice
  sortName: string
}

export function vureDirScopeKey() {
  const { userinfo, tenant } = getLoginInfoSync()
  return userinfo && tenant ? `_vuredir_${userinfo.phone}_${tenant.id}` : '_vuredir_'
}

function entry<T>(key: string) {
  const stored = scopedValue<Partial<T>>(key, vureDirScopeKey)
  function get(): Partial<T> {
    const value = stored.get()
    return isRecord(value) ? value : {}
  }
  return [get, (value: Partial<T> = {}) => stored.set(value)] as const
}

const keys = vureDirStorageKeys
export const [getOrgSelection, setOrgSelection] = entry<OrgSelection>(keys.org)
export const [getTimeSelection, setTimeSelection] = entry<TimeSelection>(keys.time)
export const [getBaseConfig, setBaseConfig] = entry<BaseConfig>(keys.base)
export const [getRealTimeConfig, setRealTimeConfig] = entry<{ type: string }>(keys.realTime)
export const [getTransferProcessConfig, setTransferProcessConfig] = entry<RankingConfig>(keys.transferProcess)
export const [getCustomerSourceConfig, setCustomerSourceConfig] = entry<{
  typeTab: TabChoice
  classifyTab: TabChoice
}>(keys.customerSource)
export const [getWhyNotBuyConfig, setWhyNotBuyConfig] = entry<OrgNode>(keys.whyNotBuy)
export const [getBudgetRangeConfig, setBudgetRangeConfig] = entry<{ typeTab: TabChoice }>(keys.budgetRange)
export const [getRiskWarningConfig, setRiskWarningConfig] = entry<RankingConfig>(keys.riskWarning)

// Without a session the phone lookup throws, so nothing is read or stored.
const tipShown = scopedValue<boolean>(keys.tipShown, () => getLoginInfoSync().userinfo!.phone)
export const isTipShown = () => Boolean(tipShown.get())
export const setTipShown = (isShown = true) => tipShown.set(isShown)
