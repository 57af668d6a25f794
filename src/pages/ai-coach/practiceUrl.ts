/*
 * Appends a query to an address, leaving out empty values but keeping 0 and false.
 */
import { reportError } from '@/platform/log'

export function buildPracticeUrl(address: string, query: Record<string, unknown>) {
  try {
    // The fragment is dropped, since a query appended after it would belong to it.
    const base = address.split('#')[0].trim()
    const encode = (value: unknown) => encodeURIComponent(String(value).trim())
    const pairs = Object.entries(query)
      .filter(([, value]) => value != null && value !== '')
      .map(([key, value]) => `${encode(key)}=${encode(value)}`)
    return pairs.length ? `${base}${base.includes('?') ? '&' : '?'}${pairs.join('&')}` : base
  } catch (error) {
    reportError('buildPracticeUrl', error)
    return address
  }
}
