/** The rows by key, in order of first appearance. */
export function groupBy<T, K>(rows: readonly T[], keyOf: (row: T) => K): Map<K, T[]> {
  const groups = new Map<K, T[]>()
  for (const row of rows) {
    const key = keyOf(row)
    if (groups.has(key)) groups.get(key)!.push(row)
    else groups.set(key, [row])
  }
  return groups
}
