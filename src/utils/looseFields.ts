/** Reads records whose field names vary between services. Paths are dotted: "data.run_id". */

export type LooseRecord = Record<string, any>

export const isRecord = (value: unknown): value is LooseRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const recordOf = (value: unknown): LooseRecord => (isRecord(value) ? value : {})

const valueAt = (source: any, path: string) => path.split('.').reduce((value, key) => value?.[key], source)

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
  firstWhere(source, paths, value => value != null && value !== '')

/** The first text or number that is not blank, trimmed; "" when there is none. */
export const firstText = (source: unknown, ...paths: string[]): string =>
  String(
    firstWhere(source, paths, value => /string|number/.test(typeof value) && String(value).trim()) ?? '',
  ).trim()

export const firstList = <T = any>(source: unknown, ...paths: string[]): T[] | undefined =>
  firstWhere(source, paths, Array.isArray)

/** The record or list that a JSON text holds; undefined for any other value. */
export function parseJsonObject(text: unknown): any {
  if (typeof text !== 'string' || !/^\s*[[{]/.test(text)) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
