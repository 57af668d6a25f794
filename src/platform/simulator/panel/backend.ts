/** The local back end's own switches. A build without it has none. */
const address = './local-backend/'

export interface BackendFault {
  path: string
  delay?: number
  status?: number
  code?: string | number
  msg?: string
  times?: number
}

async function ask<T>(method: string, path: string, body?: unknown): Promise<T> {
  const answer = await fetch(address + path, {
    method,
    headers: body ? { 'Content-Type': 'application/json' } : undefined,
    body: body ? JSON.stringify(body) : undefined,
  })
  return (await answer.json()).data
}

export const backendFaults = () => ask<BackendFault[]>('GET', 'faults')
export const addBackendFault = (fault: BackendFault) => ask<BackendFault[]>('POST', 'faults', fault)
export const removeBackendFault = (path: string) =>
  ask<BackendFault[]>('DELETE', `faults?path=${encodeURIComponent(path)}`)
export const resetBackend = () => ask('DELETE', 'faults').catch(() => {})
export const answeredPaths = async () => {
  const requests = await ask<{ route: string }[]>('GET', 'requests')
  return [...new Set(requests.map(({ route }) => route).reverse())].filter(
    route => !route.startsWith('/local-backend'),
  )
}
