/** Remembers responses by id. A failure is not remembered, so the next call asks again. */
export function cached<T>(request: (id: string) => Promise<{ data?: T | null }>) {
  const known = new Map<string, T | null | undefined>()
  return async (id: string) => {
    if (!known.has(id)) known.set(id, (await request(id)).data)
    return known.get(id) ?? undefined
  }
}
