/** The management report. */
import { GET, PUT } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { ConsultantWork, ReportUser } from '../weeklyReport/api/weeklyReportApi'

export interface SpecialVisit {
  customerInfo?: { name?: string; phone?: string; gender?: number; avatar?: { url?: string } | null } | null
  visitInfo?: {
    id?: string
    visitTime?: string
    cusStatus?: number
    specialReason?: string
    majorSaleUser?: ReportUser | null
  } | null
}
export interface ManageReport {
  estateName?: string
  periodText?: string
  visitCus?: {
    allCount?: number
    firstCount?: number
    repeatCount?: number
    specialVisits?: SpecialVisit[] | null
  } | null
  audioCover?: { bindCount?: number; unbindCount?: number; coverRate?: number } | null
  saleMange?: ConsultantWork[] | null
}

/**
 * The keys equal the section fields of ManageReport, spelling included, and also serve as the
 * default list of chosen sections. Changing a key here alone would cut a section off from its data
 * in the report.
 */
export const reportPreferenceKeys = {
  visitCus: '来访客户',
  audioCover: '录音覆盖',
  saleMange: '销售顾问管理',
}

const prefix = `${servicePrefixes.DEFAULT}/app/report`
export const getManageReport = (params: { reportId?: string }) =>
  GET<ManageReport>({ url: `${prefix}/mange/detail`, params })

/** The chosen sections; all of them while none is. */
export async function getManagePreference() {
  const { data } = await GET<{ select?: string[] | null } | null>({ url: `${prefix}/get-preference-config` })
  // Null data, a missing list and an empty list all lead to ['visitCus', 'audioCover',
  // 'saleMange'], so an empty choice reads as every section.
  return data?.select?.length ? data.select : Object.keys(reportPreferenceKeys)
}
/**
 * Expects keys of reportPreferenceKeys, not their Chinese labels, as getManagePreference hands
 * back the same kind of value.
 */
export const saveManagePreference = (configKey: string[]) =>
  PUT({ url: `${prefix}/preference-config`, params: { configKey }, isFormatParams: true })
