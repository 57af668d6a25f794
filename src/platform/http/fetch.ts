import { PhoneError } from '../phone'

/** The address with `data` as its query; a list repeats its key. */
export function withQuery(url: string, data: unknown): string {
  if (typeof data !== 'object' || data === null) return url
  const pairs = Object.entries(data).flatMap(([key, value]) =>
    (Array.isArray(value) ? value : [value])
      .filter(one => one !== undefined && one !== null)
      .map(
        one =>
          `${encodeURIComponent(key)}=${encodeURIComponent(typeof one === 'object' ? JSON.stringify(one) : String(one))}`,
      ),
  )
  if (pairs.length === 0) return url
  const [address] = url.split('#', 1)
  const join = !address.includes('?') ? '?' : /[?&]$/.test(address) ? '' : '&'
  return address + join + pairs.join('&') + url.slice(address.length)
}

/** A browser keeps cookies from scripts, so the app's own travel under other names. */
function headersOut(header: Record<string, string> = {}) {
  const out = new Headers()
  for (const [name, value] of Object.entries(header))
    out.set(/^cookie$/i.test(name) ? 'X-Cookie' : name, String(value ?? ''))
  return out
}

export function cookiesIn(headers: Headers): string[] {
  try {
    const list = JSON.parse(headers.get('X-Set-Cookie') ?? '[]')
    return Array.isArray(list) ? list.map(String) : []
  } catch {
    return []
  }
}

export async function fetchAnswer(
  url: string,
  options: {
    method?: string
    header?: Record<string, string>
    body?: BodyInit | null
    type?: string
    signal: AbortSignal
  },
): Promise<Response> {
  const headers = headersOut(options.header)
  if (options.type && !headers.has('Content-Type')) headers.set('Content-Type', options.type)
  try {
    return await fetch(url, {
      method: options.method,
      headers,
      body: options.body,
      signal: options.signal,
      credentials: 'omit',
    })
  } catch (thrown) {
    throw withoutAnswer(thrown)
  }
}

export function withoutAnswer(thrown: unknown) {
  if (thrown instanceof PhoneError) return thrown
  // A browser tells nothing but a TypeError when no answer came.
  return new PhoneError(
    thrown instanceof TypeError ? 'offline' : 'failed',
    `request:fail ${(thrown as Error).message}`,
    0,
    thrown,
  )
}
