/*
 * Loads the staff list in separate requests: the choices for teams and sorting, a page of staff,
 * and the card data for given user ids. It also reads and saves which metrics a staff card shows,
 * identified by their codes.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { StaffAvatar, StaffMetric } from './staff-center-api'

export interface StaffCard {
  userId: string
  name?: string
  avatar?: StaffAvatar
  teamName?: string
  onlineStatus?: number
  electricity?: number | null
  /**
   * `metrics` is present in every state, so an empty list alone does not tell a pending or failed
   * card from one without metrics.
   */
  cardDataStatus: 'AVAILABLE' | 'PENDING' | 'FAILED'
  metrics: StaffMetric[]
  recording?: boolean
  recordingStartTime?: number | string | null
  recordingText?: string | null
  recordingDurationSeconds?: number | string | null
  recordingVisitId?: string
  recordingVirtuallyVisitId?: string
  recordingDetailVisitId?: string
  recordingDetailVirtuallyVisitId?: string
  recordingCustomerId?: string
  recordingVorId?: string
  recordingCustomerVorId?: string
}
export interface SortOption {
  code: string
  label: string
  valueType?: string
  defaultOrder?: string
}
export interface TeamOption {
  teamId: string
  teamName?: string
}
export interface StaffCardConfig {
  options?: StaffMetric[] | null
  metricCodes?: string[] | null
}

/**
 * A function, so the prefix is read at each request and not once when the module loads.
 */
const base = () => `${servicePrefixes.STAFF}/app/sales-center/staff`

export const getStaffListOptions = () =>
  GET<{ teams?: TeamOption[]; sortOptions?: SortOption[] | null }>({ url: `${base()}/list/options` })

export const pageStaffList = (params: object) => POST<unknown>({ url: `${base()}/list/page`, params })

/**
 * Match the returned cards by `userId`, not by position: `items` can be absent, and its type
 * promises neither the order nor the length of the ids sent.
 */
export const getStaffCardData = (targetUserIds: string[]) =>
  POST<{ items?: StaffCard[] } | null>({
    url: `${base()}/list/card-data`,
    params: { targetUserIds },
    isShowToast: 'none',
  })

export const getStaffCardConfig = (userId: string) =>
  GET<StaffCardConfig>({ url: `${base()}/${userId}/card-config` })

export const saveStaffCardConfig = (userId: string, metricCodes: string[]) =>
  POST({ url: `${base()}/${userId}/card-config`, params: { metricCodes }, isFormatParams: true })
