import type { ReceptionAlert } from './api'

const alerts: Record<number, string> = { 20: '逼单', 30: '丢单风险', 40: '风险' }

export const alertText = (tagValue: unknown) => alerts[Number(tagValue)] ?? ''

/** Hidden digits take no more room than four. */
export const shortPhone = (phone?: string | null) => (phone ?? '').replace(/\*{4,}/g, '****')

/** What usage events say of a customer. */
export const trackingOf = ({ customer, visit }: Partial<ReceptionAlert> = {}) =>
  [customer?.name ?? '', customer?.phone ?? '', visit?.visitTime ?? ''] as const
