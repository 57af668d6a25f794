/** What the card over the customer's page says of intent and state. */
import type { CustomerRecord } from '@/api/customerApi'
import { intentLevelTheme } from '@/components/customer/intentLevelTheme'
import { formatRecentTime } from '@/utils/date'
import { dealStatusColors, dealStatusEnum, resolveVisitStatus } from '@/utils/visitLabels'

export interface HeaderInfo extends Partial<CustomerRecord> {
  cusHead?: CustomerRecord['avatar']
  cusStatus?: number
}

export const headerOf = (record: Partial<CustomerRecord>): HeaderInfo => ({
  ...record,
  cusHead: record.avatar,
  cusStatus: record.visitStatus,
})

export interface IntentTag {
  text: string
  theme: string
  /** Who has judged. */
  icon?: string
  /** Whether the AI agrees with the person. */
  agrees?: boolean
}

export function intentTag({ valid, intentLevel, aiIntentLevel }: HeaderInfo): IntentTag {
  const level = intentLevel || aiIntentLevel
  if (!Number(valid) || !level) return { text: '暂无意向', theme: 'gray' }
  const text = `${level}级`
  if (!intentLevel) return { text, theme: intentLevelTheme(level), icon: 'i-hlv-robot' }
  if (!aiIntentLevel) return { text, theme: intentLevelTheme(level), icon: 'i-hlv-person' }
  return { text, theme: 'blue', icon: 'i-hlv-person', agrees: intentLevel === aiIntentLevel }
}

/** The deal's stage, else the visit; nothing for a visit without a label. */
export function stateTag({ dealStatus, hasVisit, cusStatus }: HeaderInfo) {
  if (dealStatus && Number(dealStatus))
    return { text: dealStatusEnum[dealStatus] ?? '', type: dealStatusColors[dealStatus] }
  if (!hasVisit) return { text: '新增客户', type: 'gray' }
  return { text: resolveVisitStatus(cusStatus), type: 'green' }
}

export function stateTime(info: HeaderInfo): string {
  const deal = Number(info.dealStatus) ? info.reserveTime || info.subscribeTime || info.signTime : ''
  return formatRecentTime(deal || info.visitTime || info.createTime)
}
