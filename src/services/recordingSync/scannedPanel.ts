/*
 * Compares MAC addresses and turns loose scan records into typed panels, which the scan then
 * merges by MAC.
 */
import type { ScannedPanel } from '@/platform/backPanel'

const numbers = ['rssi']
const flags = ['supportWifi']

/**
 * Case does not matter, and an empty MAC equals nothing, not even another empty one.
 */
export const isSameMac = (one = '', other = '') => !!one && one.toUpperCase() === other.toUpperCase()

/** A panel as its library reports it: numbers may come as text, flags as "0" and "1". */
export function readScannedPanel(record: Record<string, unknown>): ScannedPanel | undefined {
  const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''
  if (!isText(record?.deviceId) || !isText(record.mac)) return undefined
  const read: Record<string, unknown> = {}
  for (const [field, value] of Object.entries(record)) {
    // Left out rather than copied, so that a merge does not wipe a value known from another
    // record.
    if (value === undefined || value === null || value === '') continue
    if (numbers.includes(field)) {
      read[field] = Number(value)
      // "-60" becomes -60, while "abc" gives NaN and throws.
      if (!Number.isFinite(read[field])) throw new TypeError(`背板扫描字段 ${field} 不是有效数字`)
    } else if (flags.includes(field)) {
      if (![true, false, '0', '1'].includes(value as boolean))
        throw new TypeError(`背板扫描字段 ${field} 不是有效布尔值`)
      read[field] = value === true || value === '1'
    } else if (typeof value === 'string') {
      read[field] = value
    }
  }
  return read as unknown as ScannedPanel
}
