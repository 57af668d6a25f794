import { isRecord } from './looseFields'

/** A deep copy of lists, records, sets, maps and dates that survives cycles; files, elements and the like are shared. */
export function deepClone<T>(value: T, seen = new Map<unknown, unknown>()): T {
  if (typeof value !== 'object' || value === null) return value
  if (seen.has(value)) return seen.get(value) as T
  if (value instanceof Date) return new Date(value) as T
  if (value instanceof RegExp) return new RegExp(value) as T
  if (value instanceof Set || value instanceof Map) {
    const copy: any = value instanceof Set ? new Set() : new Map()
    seen.set(value, copy)
    value.forEach((item, key) =>
      copy instanceof Set ? copy.add(deepClone(item, seen)) : copy.set(key, deepClone(item, seen)),
    )
    return copy
  }
  const isList = Array.isArray(value)
  if (!isList && !isRecord(value)) return value
  const copy: any = isList ? [] : Object.create(Object.getPrototypeOf(value))
  seen.set(value, copy)
  for (const [key, item] of Object.entries(value)) copy[key] = deepClone(item, seen)
  return copy
}
