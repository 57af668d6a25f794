import type { HttpAnswer } from './http'
import type { ServiceAnswer } from './serviceRequest'

/** The payload of a response in either request convention; any other value stands for itself. */
export type DataOf<R> = R extends ServiceAnswer<infer T> ? T : R extends HttpAnswer<infer T> ? T : R

const sentLengths = new WeakMap<readonly unknown[], number>()
/** How many entries the server sent: a page with dropped null entries is still a full page. */
export const sentLength = (list: readonly unknown[] | null | undefined): number =>
  list ? (sentLengths.get(list) ?? list.length) : 0

/** Drops null entries from every list in a response. A list of plain values keeps its gaps, as in a chart's series. */
export function dropNullRecords<T>(data: T): T {
  if (typeof data !== 'object' || data === null) return data
  if (Array.isArray(data) && data.includes(null) && data.every(isRecordOrNull)) {
    sentLengths.set(data, data.length)
    const records = data.filter(entry => entry !== null)
    records.forEach((record, at) => (data[at] = record))
    data.length = records.length
  }
  // A long answer consists of plain values, for which neither a list nor a call is made.
  for (const key in data) if (typeof data[key] === 'object') dropNullRecords(data[key])
  return data
}
const isRecordOrNull = (value: unknown) => typeof value === 'object' && !Array.isArray(value)

/**
 * Unwraps a response of `hlv.http` or of `serviceGet` and its kin, and throws when it reports a failure.
 * Use it to combine requests: `Promise.all([getA().then(dataOf), getB().then(dataOf)])`.
 */
export function dataOf<R>(response: R): DataOf<R> {
  const envelope = response as Record<string, any>
  if (typeof envelope !== 'object' || envelope === null) return response as DataOf<R>
  if ('error' in envelope && ('result' in envelope || 'data' in envelope)) {
    if (envelope.error || envelope.data === undefined) throw envelope.error ?? ''
    return envelope.data
  }
  if ('code' in envelope && ('msg' in envelope || 'data' in envelope)) {
    if (String(envelope.code) !== '0') throw envelope
    return envelope.data
  }
  return response as DataOf<R>
}

/**
 * The entries of a server's list, without null ones.
 * `serviceGet` and its kin return an empty record where the server sent null.
 */
export const listOf = <T = any>(data: readonly (T | null | undefined)[] | null | undefined): T[] =>
  Array.isArray(data) ? data.filter(entry => entry != null) : []
