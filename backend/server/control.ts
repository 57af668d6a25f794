/*
 * Logs what the back end has answered or did not know, and offers requests to read those logs,
 * switch faults and change a tenant's configuration. The logs and the fault list come from `keep`,
 * so they outlast a reload of this module and must be changed in place, never replaced.
 */
import { type Fault, faults } from './faults'
import { keep } from './kept'
import { defineService, refuse } from './service'

interface Answered {
  method: string
  path: string
  /** The path as the service file writes it. */
  route: string
  status: number
  ms: number
}

const answered = keep('answered', () => [] as Answered[])
const unknown = keep('unknown', () => new Map<string, number>())

export function recordRequest(request: Answered) {
  answered.push(request)
  // The 501st entry drops the oldest 100, leaving 401.
  if (answered.length > 500) answered.splice(0, 100)
}

/** True for the first time. */
export function recordUnknown(method: string, path: string) {
  const name = `${method} ${path}`
  const times = (unknown.get(name) ?? 0) + 1
  unknown.set(name, times)
  return times === 1
}

/** For the simulated phone's panel and for tests. */
export const control = defineService({
  'GET /local-backend/faults': () => faults,
  'POST /local-backend/faults': ({ body }: { body?: Fault }) => {
    if (typeof body?.path !== 'string') refuse('400', '请填写接口路径', { status: 400 })
    // `takeFault` uses the first match, so the newest fault wins over older ones for the same
    // path.
    faults.unshift(body)
    return faults
  },
  'DELETE /local-backend/faults': ({ query }) => {
    const left = query.path ? faults.filter(fault => fault.path !== query.path) : []
    // Empties and refills the same array, since `takeFault` reads it too. Without a `path` in the
    // query nothing is left.
    faults.splice(0, faults.length, ...left)
    return faults
  },
  'POST /local-backend/tenants/:id/biz-config': ({ params, body, world }) =>
    Object.assign((world.tenantOf(params.id) ?? refuse('400', '集团不存在')).bizConfig, body),
  'GET /local-backend/unknown': () => [...unknown].map(([name, times]) => ({ name, times })),
  'DELETE /local-backend/unknown': () => unknown.clear(),
  'GET /local-backend/requests': () => answered,
})

const switches = new Set(Object.keys(control))
/** No fault applies to these, or nobody could switch it off again. */
export const isSwitch = (method: string, route: string) => switches.has(`${method} ${route}`)
