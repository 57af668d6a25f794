/** Badge kinds, cell texts and time limits of the control board. */
import { formatRecentTime, toTimestampMs } from '@/utils/date'
import { modelOf, usesServer } from '@/utils/deviceModel'
import type { SalerStatusCard } from './api'

const longestReception = 16_200_000
const gap = 60_000
const lookBack = 86_400_000

export const isReceiving = ({ status }: SalerStatusCard) => Number(status) === 1

const isServerBadge = (card: SalerStatusCard) => modelOf(card).reachedBy === 'wifi'

/** Such a badge records from the present on, so there is no time to pick. */
export function isRealTimeBadge(card: SalerStatusCard) {
  const { reachedBy, uploadsLive } = modelOf(card)
  return isServerBadge(card) || (!!reachedBy && uploadsLive)
}

/** It uploads over Wi-Fi afterwards and is out of the server's reach meanwhile. */
export function isOutsideWifiBadge(card: SalerStatusCard) {
  const { reachedBy, uploadsLive } = modelOf(card)
  return reachedBy === 'ble' && !uploadsLive
}

const reportsOnline = (card: SalerStatusCard) => isRealTimeBadge(card) && usesServer(modelOf(card).reachedBy)
export const isOffline = (card: SalerStatusCard) => reportsOnline(card) && !card.online

export function statusLine(card: SalerStatusCard): { text: string; isAlarm?: boolean } {
  if (isReceiving(card)) return { text: `开始接待：${formatRecentTime(card.startVisitTime)}` }
  if (isOffline(card))
    return { text: isServerBadge(card) ? '工牌离线' : '当前 Wi-Fi/蓝牙不可用', isAlarm: true }
  return { text: reportsOnline(card) ? '工牌在线' : '空闲' }
}

export function endLimits(startVisitTime: string | undefined, now: number) {
  const earliest = (toTimestampMs(startVisitTime) || now) + gap
  const maxDate = Math.min(earliest + longestReception, now)
  // In a reception's first minute the earliest end would lie after the latest.
  return { minDate: Math.min(earliest, maxDate), maxDate }
}

export function startLimits(lastEndTime: string | null | undefined, now: number) {
  const lastEnd = toTimestampMs(lastEndTime)
  return { minDate: Math.min(lastEnd ? lastEnd + gap : now - lookBack, now), maxDate: now }
}
