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

export async function fetchAnswer(
  url: string,
  options: {
    method?: string
    header?: Record<string, string>
    body?: BodyInit | null
    type?: string
    redirect?: RequestRedirect
    withCookies?: boolean
    signal: AbortSignal
  },
): Promise<Response> {
  const headers = new Headers()
  for (const [name, value] of Object.entries(options.header ?? {})) headers.set(name, String(value ?? ''))
  if (options.type && !headers.has('Content-Type')) headers.set('Content-Type', options.type)
  try {
    return await fetch(url, {
      method: options.method,
      headers,
      body: options.body,
      redirect: options.redirect,
      signal: options.signal,
      credentials: options.withCookies ? 'include' : 'omit',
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
