import type { WebSocket } from 'ws'
import type { Files } from './files'
import type { Session, Sessions } from './sessions'
import type { World } from '../world'
import type { Person } from '../world/people'

export { refuse } from './refusal'

/**
 * A file of `services/` answers requests, and nothing registers it:
 *
 *   export default defineService({
 *     'GET /customer/customer/detail/:vorId': ({ params, user, world }) => world.customers.get(params.vorId) ?? refuse('400', '客户不存在'),
 *   })
 *
 * The return value becomes `data` of the envelope with code "0". A `Response` goes out as it is.
 */
type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'

export interface Call<Body = any> {
  params: Record<string, string>
  /** A key that is sent several times arrives joined by ",". */
  query: Record<string, string>
  /** Parsed JSON or form fields (files as `File`); `undefined` for bytes, which `request` gives. */
  body: Body
  /** The signed-in user. On open paths without a session it is the guest, whose id is "0". */
  user: Person
  session: Session
  sessions: Sessions
  files: Files
  world: World
  request: Request
  /** Scheme, host and port under which the caller reaches this back end. */
  origin: string
}

export type Services = Record<`${Method} /${string}`, (call: Call) => unknown>
export type Sockets = Record<`/${string}`, (socket: WebSocket, call: Omit<Call, 'body' | 'params'>) => void>

export const defineService = (services: Services) => services
/** Exported as `sockets` beside the services of a file. */
export const defineSockets = (sockets: Sockets) => sockets

const number = (value: unknown, otherwise: number) =>
  Number(value) > 0 ? Math.floor(Number(value)) : otherwise

/** Changes a record as a server does: fields that weren't sent stay, and an empty text or null clears. */
export function applyEdit<T extends object>(record: T, sent: { [Field in keyof T]?: T[Field] | null }): T {
  for (const [name, value] of Object.entries(sent) as [keyof T, any][])
    if (value !== undefined) record[name] = value ?? emptyOf(record[name])
  return record
}
const emptyOf = (before: unknown): any =>
  Array.isArray(before) ? [] : typeof before === 'string' ? '' : undefined

/** One page as most services cut it: {content, totalPages, total, page}, counted from 1. */
export function paged<T>(list: readonly T[], asked: { page?: unknown; size?: unknown } = {}) {
  const page = number(asked.page, 1)
  const size = number(asked.size, 10)
  return {
    content: list.slice((page - 1) * size, page * size),
    totalPages: Math.ceil(list.length / size),
    total: list.length,
    page,
    size,
  }
}

/** One page of the second module: {data, pageNo, pageSize, totalPages, totalRecords}. */
export function modulePaged<T>(
  list: readonly T[],
  asked: { pageNo?: unknown; pageSize?: unknown } = {},
  first = 1,
) {
  const pageNo = Math.max(first, Math.floor(Number(asked.pageNo ?? first)) || first)
  const pageSize = number(asked.pageSize, 10)
  const start = (pageNo - first) * pageSize
  return {
    data: list.slice(start, start + pageSize),
    pageNo,
    pageSize,
    totalPages: Math.ceil(list.length / pageSize),
    totalRecords: list.length,
  }
}
