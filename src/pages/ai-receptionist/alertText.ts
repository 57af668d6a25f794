import { visitStatusEnum } from '@/utils/visitLabels'
import type { ReceptionAlert } from './api'

const alerts: Record<number, string> = { 20: '逼单', 30: '丢单风险', 40: '风险' }

export const alertText = (tagValue: unknown) => alerts[Number(tagValue)] ?? ''

/** 0 and nothing: the customer has just been added. */
export function visitText(visitCount: number | undefined): string {
  if (!visitCount) return '新增客户'
  return visitStatusEnum[Math.min(Number(visitCount), 5)] ?? ''
}

/** Hidden digits take no more room than four. */
export const shortPhone = (phone = '') => phone.replace(/\*{4,}/g, '****')

/** What usage events say of a customer. */
export const trackingOf = ({ customer, visit }: Partial<ReceptionAlert> = {}) =>
  [customer?.name ?? '', customer?.phone ?? '', visit?.visitTime ?? ''] as const
