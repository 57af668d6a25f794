/** The printable sheet of a customer. */
import type { CustomerRecord } from '@/api/customerApi'
import { formatDate } from '@/utils/date'
import { visitStatusTimeEnum } from '@/utils/visitLabels'

/** One reception in the customer's history. */
export interface ReceptionRecord {
  id?: string
  visitStartTime?: string
  visitCount?: number
  /** 0: an ordinary one. */
  specialVisit?: number
  duration?: string
  specialReason?: string
}

/** "许诺_3月5日_A级_林晓_6620" */
export function exportName(customer: Partial<CustomerRecord>): string {
  // The two names default to empty text and keep their place, while a missing date, level or phone
  // is left out with its separator: a customer with nothing but the name "林晓" gives "_林晓".
  const { consultantName = '', visitTime, intentLevel, cusName = '', cusPhone } = customer
  return [
    consultantName,
    ...(visitTime ? [formatDate(visitTime, 'M月D日')] : []),
    ...(intentLevel ? [`${intentLevel}级`] : []),
    cusName,
    ...(cusPhone ? [cusPhone.slice(-4)] : []),
  ].join('_')
}

/**
 * The label is looked up by the number of visits, capped at 5, so a sixth visit reads like the
 * fifth. A missing count is looked up as 0, and a number without a label adds nothing.
 */
export const receptionTitle = ({ visitStartTime, visitCount }: ReceptionRecord) =>
  `${visitStartTime ?? ''} 客户${visitStatusTimeEnum[Math.min(visitCount ?? 0, 5)] ?? ''}到访`

/**
 * `Number` makes "0" count like 0, and a missing value is ordinary too.
 */
export const receptionNote = ({ specialVisit, duration, specialReason }: ReceptionRecord) =>
  Number(specialVisit ?? 0) === 0 ? `接待时长：${duration ?? ''}` : `备注：${specialReason ?? ''}`

/** What a scanner of the app opens. */
export const customerJump = (vorId: string, estateId = '', tenantId = '') =>
  JSON.stringify({ url: '/qvapp-customer/detail/index', estateId, tenantId, params: { id: vorId } })
