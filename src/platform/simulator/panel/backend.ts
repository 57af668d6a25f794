/** The local back end's own switches. A build without it has none. */
const address = './local-backend/'

/**
 * `path` also names the fault when it is removed, whereas the optional fields can be left out of
 * what is sent.
 */
export interface BackendFault {
  path: string
  delay?: number
  status?: number
  code?: string | number
  msg?: string
  times?: number
}

/**
 * Hands back the `data` of the JSON answer whatever the HTTP status. A failed request or a body
 * that isn't JSON rejects.
 */
async function ask<T>(method: string, path: string, body?: unknown): Promise<T> {
  const answer = await fetch(address + path, {
    method,
    headers: body ? { 'Content-Type': 'application/json' } : undefined,
    body: body ? JSON.stringify(body) : undefined,
  })
  return (await answer.json()).data
}

export interface SampleAccounts {
  smsCode: string
  /** The accounts by the part of the app that they work in. */
  accounts: Record<string, { name: string; role: string; phone: string; password: string }[]>
}

export const sampleAccounts = () => ask<SampleAccounts>('GET', 'accounts')
export const backendFaults = () => ask<BackendFault[]>('GET', 'faults')
export const addBackendFault = (fault: BackendFault) => ask<BackendFault[]>('POST', 'faults', fault)
export const removeBackendFault = (path: string) =>
  ask<BackendFault[]>('DELETE', `faults?path=${encodeURIComponent(path)}`)
/**
 * Without a `path` in the query, unlike a single removal. A failure is swallowed, so callers
 * cannot tell it from success.
 */
export const resetBackend = () => ask('DELETE', 'faults').catch(() => {})
/**
 * Reversing before the `Set` puts the route listed last first and drops its older repeats: `/a`,
 * `/b`, `/a`, `/c` becomes `/c`, `/a`, `/b`. The panel's own requests are left out.
 */
export const answeredPaths = async () => {
  const requests = await ask<{ route: string }[]>('GET', 'requests')
  return [...new Set(requests.map(({ route }) => route).reverse())].filter(
    route => !route.startsWith('/local-backend'),
  )
}

export interface BackendBadge {
  sn: string
  /** The server reaches it over Wi-Fi or 4G. */
  online: boolean
  battery: number
  wearer?: string
}

/**
 * Missing `data` becomes an empty list, but a request that fails still rejects.
 */
export const backendBadges = async () => (await ask<BackendBadge[] | undefined>('GET', 'badges')) ?? []
export const changeBackendBadge = (sn: string, change: Partial<BackendBadge>) =>
  ask('PUT', `badges/${sn}`, change)
