const kept: Map<string, unknown> = ((globalThis as any)[Symbol.for('local-backend')] ??= new Map())

/** A value that outlives the module: sessions and streams go on when a service file changes. */
export function keep<T>(name: string, make: () => T): T {
  if (!kept.has(name)) kept.set(name, make())
  return kept.get(name) as T
}
