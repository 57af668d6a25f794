/** Reads values that a service may leave out, send as another type or call differently. Paths are dotted: "data.run_id". */
import { getDataType } from './dataType'

export type LooseRecord = Record<string, any>

/** Lists, dates, files and the like are no records. */
export const isRecord = (value: unknown): value is LooseRecord => getDataType(value) === 'object'

export const recordOf = (value: unknown): LooseRecord => (isRecord(value) ? value : {})

/** The records of a response's list, which may be null or hold nulls. */
export const recordsOf = <T extends object = LooseRecord>(value: unknown): T[] =>
  Array.isArray(value) ? (value.filter(isRecord) as T[]) : []

/** '' for null, and for the empty record that some requests return in its place. */
export const textOf = (value: unknown): string => (isRecord(value) ? '' : String(value ?? ''))

export const trimmedText = (value: unknown): string => textOf(value).trim()

/** The texts that a list sent as one text holds: "a, b" or ["a", "b"]. */
export const splitList = (joined: unknown): string[] =>
  textOf(joined).split(',').map(trimmedText).filter(Boolean)

/** Anything that is not a number counts as 0. */
export const numberOf = (value: unknown): number => Number(value) || 0

/** For null, undefined and "". 0 and false count as values. */
export const isEmpty = (value: unknown): value is null | undefined | '' => value == null || value === ''

/** Like `isEmpty`, and true for a text of blanks only. */
export const isBlank = (value: unknown): boolean => !trimmedText(value)

// Streams ask for many fields of every event, and few of them are nested.
const valueAt = (source: any, path: string) =>
  path.includes('.') ? path.split('.').reduce((value, key) => value?.[key], source) : source?.[path]

function firstWhere(source: unknown, paths: string[], test: (value: unknown) => unknown): any {
  for (const path of paths) {
    const value = valueAt(source, path)
    if (test(value)) return value
  }
}

/** The first value that is neither undefined nor null. */
export const firstPresent = (source: unknown, ...paths: string[]) =>
  firstWhere(source, paths, value => value != null)

/** The first value that is not undefined, null or "". */
export const firstFilled = (source: unknown, ...paths: string[]) =>
  firstWhere(source, paths, value => !isEmpty(value))

/** The first text or number that is not blank, trimmed; "" when there is none. */
export const firstText = (source: unknown, ...paths: string[]): string =>
  String(
    firstWhere(source, paths, value => /string|number/.test(typeof value) && String(value).trim()) ?? '',
  ).trim()

export const firstList = <T = any>(source: unknown, ...paths: string[]): T[] | undefined =>
  firstWhere(source, paths, Array.isArray)

/** A record, given as such or as JSON text. */
export function readRecord(value: unknown): LooseRecord | undefined {
  try {
    const read = typeof value === 'string' ? JSON.parse(value) : value
    return isRecord(read) ? read : undefined
  } catch {
    return undefined
  }
}

/** The record or list that a JSON text holds; undefined for any other value. */
export function parseJsonObject(text: unknown): any {
  if (typeof text !== 'string' || !/^\s*[[{]/.test(text)) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
