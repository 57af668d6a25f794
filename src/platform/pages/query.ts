/** Values stand in a page's URL encoded once. The host hands them over as they stand; these functions decode. */
export type Query = Record<string, string>

/** Decoded once; a text that does not decode ("100%") stays as it is. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

export function cutQuery(text: string): Query {
  const query: Query = Object.create(null) // a key may be called "constructor"
  for (const piece of text.split('&')) {
    if (!piece) continue
    const at = piece.indexOf('=')
    query[at < 0 ? piece : piece.slice(0, at)] = at < 0 ? '' : piece.slice(at + 1)
  }
  return query
}

/** The route has no leading "/". */
export function splitUrl(url: string): { route: string; query: Query } {
  const at = url.indexOf('?')
  const path = (at < 0 ? url : url.slice(0, at)).replace(/^\/+/, '')
  let end = path.length
  while (path[end - 1] === '/') end--
  return { route: path.slice(0, end), query: cutQuery(at < 0 ? '' : url.slice(at + 1)) }
}

/** Writes each value encoded once; records and lists as JSON. Leaves out null and undefined, keeps ''. */
export function pageUrl(path: string, query: Record<string, unknown> = {}): string {
  const pieces: string[] = []
  for (const [key, value] of Object.entries(query)) {
    if (value === null || value === undefined) continue
    const text = typeof value === 'object' ? JSON.stringify(value) : String(value)
    pieces.push(`${encodeURIComponent(key)}=${encodeURIComponent(text)}`)
  }
  if (!pieces.length) return path
  const joint = !path.includes('?') ? '?' : /[?&]$/.test(path) ? '' : '&'
  return path + joint + pieces.join('&')
}

export function queryText(query: Query, key: string, otherwise = ''): string {
  const text = query[key] ?? query[encodeURIComponent(key)]
  return text === undefined ? otherwise : decoded(text)
}

export function queryTexts(query: Query): Record<string, string> {
  return Object.fromEntries(Object.entries(query).map(([key, text]) => [decoded(key), decoded(text)]))
}

export function queryJson<T>(query: Query, key: string): T | undefined {
  const text = query[key]
  if (text === undefined) return undefined
  // Some senders encode a record twice.
  for (const read of [text, decoded(text), decoded(decoded(text))]) {
    try {
      return JSON.parse(read)
    } catch {}
  }
  return undefined
}
