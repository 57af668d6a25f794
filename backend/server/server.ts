/*
 * Turns service files into one back end that answers Node requests, web `Request` objects and
 * WebSocket upgrades. `collect` merges the routes and sorts them, because the first match answers.
 * Each request then runs through `guarded`, which applies faults, turns errors into envelopes and
 * records the outcome, and inside it through `answer`, which checks the session, builds the `Call`
 * and wraps the result. Sockets skip both and are checked in `connect`. Sessions and files are
 * created once per back end and shared by requests and sockets.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import { getRequestListener } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { type Context, Hono, type HonoRequest } from 'hono'
import { type WebSocket, WebSocketServer } from 'ws'
import { isForeign, isOfModule, isOpen } from './access'
import { secondLinePath } from './badgeLines'
import { control, isSwitch, recordRequest, recordUnknown } from './control'
import { breakOff, fails, faultMet, takeFault } from './faults'
import { Files } from './files'
import { withOrigin } from './origin'
import { Refusal } from './refusal'
import type { Call, Services, Sockets } from './service'
import { type Session, Sessions, tokenInCookies } from './sessions'
import { world } from '../world'

export interface ServiceFile {
  name: string
  services?: Services
  sockets?: Sockets
  /** Why the file doesn't load, and the requests that it would answer. */
  broken?: string
  /**
   * Keys in the form `GET /path`, used only when `services` is absent; each then answers with the
   * reason in `broken`.
   */
  wanted?: string[]
}

/**
 * `answer` alone turns an error response into a closed connection; `fetch` hands that response
 * back as it is.
 */
export interface Backend {
  answer(incoming: IncomingMessage, outgoing: ServerResponse): Promise<void>
  connect(request: IncomingMessage, socket: Duplex, head: Buffer): void
  fetch(request: Request): Promise<Response>
  sessions: Sessions
}

interface Options {
  dataFolder: string
  report(text: string): void
}

type Handler = Services[keyof Services]
interface Connection {
  /** Breaks the connection. An error in the response stream would do so too, but the server would print it. */
  Bindings: { hangUp(): void }
}

/**
 * Data falls back to null because JSON would drop an undefined field. An undefined status becomes
 * 200, so callers can pass on an optional one.
 */
const envelope = (code: string | number, data: unknown, msg = '', status = 200) =>
  Response.json({ code, data: data ?? null, msg }, { status })

const success = (data: unknown, origin: string) =>
  new Response(withOrigin(JSON.stringify({ code: '0', data: data ?? null, msg: '' }), origin), {
    headers: { 'content-type': 'application/json' },
  })

/**
 * `:id`, `click::id` and a lone `*` are open; `visit:page` is plain text.
 */
const isOpenPart = (part: string) => /^:|::|^\*$/.test(part)
/** Paths of texts come first, those that take everything last; of two alike, the one whose texts begin earlier. */
const order = (path: string) => {
  // The keys are compared as text: `/ai-voice/detail/tracks` gives `00000`,
  // `/ai-voice/detail/:vorId` gives `10001` and `/ai-voice/:area/:id` gives `20011`. A path ending
  // in `*` starts with 9 and so comes after those with up to eight open parts.
  const parts = path.split('/')
  return (
    (path.endsWith('*') ? '9' : parts.filter(isOpenPart).length) +
    parts.map(part => (isOpenPart(part) ? '1' : '0')).join('')
  )
}

function collect(files: ServiceFile[], report: (text: string) => void) {
  const found = new Map<string, Handler>()
  const origin = new Map<string, string>()
  for (const file of files) {
    // Throws when a request arrives, not while loading, so a broken file fails its own requests
    // and the others keep working.
    const broken = () => {
      throw new Refusal('500', `backend/services/${file.name} 无法加载：${file.broken}`, { status: 500 })
    }
    const services = file.services ?? Object.fromEntries((file.wanted ?? []).map(name => [name, broken]))
    for (const [name, handler] of Object.entries(services)) {
      if (found.has(name)) {
        report(
          `${name} stands in services/${origin.get(name)} and services/${file.name}; the first one answers`,
        )
        continue
      }
      found.set(name, handler as Handler)
      origin.set(name, file.name)
    }
  }
  // Runs over a copy, since a Map also visits entries added during the loop and the twins would be
  // taken up in turn.
  for (const [name, handler] of [...found]) {
    const [method, path] = name.split(' ')
    const twin = secondLinePath(path)
    if (twin) found.set(`${method} ${twin}`, handler)
  }
  return [...found]
    .map(([name, handler]) => ({
      method: name.split(' ')[0],
      path: name.slice(name.indexOf(' ') + 1),
      handler,
    }))
    .sort((a, b) => (order(a.path) < order(b.path) ? -1 : 1))
}

/**
 * Gives `{}` for an empty body or a JSON null, so handlers can read fields without a check. For
 * GET and for bytes it gives undefined and leaves the body unread.
 */
async function readBody(request: Request) {
  const type = request.headers.get('content-type') ?? ''
  if (request.method === 'GET') return undefined
  if (type.includes('json')) {
    const text = await request.text()
    if (!text) return {}
    try {
      return JSON.parse(text) ?? {}
    } catch {
      throw new Refusal('400', '请求内容不是有效的 JSON', { status: 400 })
    }
  }
  // A request without a body has no content type either.
  if (!type) return {}
  if (!type.includes('form')) return undefined
  const fields: Record<string, unknown> = {}
  for (const [name, value] of await request.formData()) {
    const known = fields[name]
    // A name sent once stays a single value; sent three times it grows from `a` to `[a, b]` to
    // `[a, b, c]`.
    fields[name] = known === undefined ? value : Array.isArray(known) ? [...known, value] : [known, value]
  }
  return fields
}

/**
 * `ids=1&ids=2&_t=5` becomes `{ ids: '1,2' }`; `_t` never reaches a handler. A comma inside a
 * value cannot be told from a joined one.
 */
function readQuery(url: URL) {
  const query: Record<string, string> = {}
  for (const [name, value] of url.searchParams)
    if (name !== '_t') query[name] = name in query ? `${query[name]},${value}` : value
  return query
}

const wait = (ms: number) => new Promise(done => setTimeout(done, ms))
/**
 * One object shared by all calls without a session, so a handler must not write to it.
 */
const noSession: Session = { token: '', kind: 'app', userId: '0', tenantId: '', estateId: '' }

export function createBackend(serviceFiles: ServiceFile[], { dataFolder, report }: Options): Backend {
  const sessions = new Sessions(dataFolder)
  const files = new Files(dataFolder)
  const app = new Hono<Connection>()

  /** A token decides alone: the browser adds the other session's cookie to some requests by itself. */
  function sessionOf(request: Request) {
    const { headers } = request
    const bearer = headers.get('authorization')?.replace(/^Bearer /, '')
    // `||` lets an empty header fall through to the next source, but a token that finds no session
    // does not.
    return sessions.find(headers.get('x-auth-token') || bearer || tokenInCookies(request))
  }

  /** `asked.path` is decoded, as the routes see it; the request's own address may spell it in another way. */
  async function answer(asked: HonoRequest, handler: Handler, params: Record<string, string>) {
    const request = asked.raw
    const url = new URL(request.url)
    const query = readQuery(url)
    const session = sessionOf(request)
    // Checked before the body is read, so a request without a session is turned away whatever it
    // carries.
    if (!session && !isOpen(asked.path))
      return isOfModule(asked.path)
        ? envelope(-1001, null, '登录已失效，请重新登录')
        : envelope('401', null, '登录已失效，请重新登录', 401)
    const call: Call = {
      params,
      query,
      body: await readBody(request),
      user: world.people.find(session?.userId) ?? world.people.guest,
      session: session ?? noSession,
      sessions,
      files,
      world,
      request,
      origin: url.origin,
    }
    const data = await handler(call)
    return data instanceof Response ? data : success(data, url.origin)
  }

  async function guarded({ req, env }: Context<Connection>, path: string, run: () => Promise<Response>) {
    const request = req.raw
    const pathname = req.path
    // Returns before a fault is taken, so a refused page neither uses one up nor appears among the
    // recorded requests.
    if (isForeign(pathname, request)) return envelope('403', null, '测试开关不接受其他网站的请求', 403)
    const started = performance.now()
    const fault = isSwitch(request.method, path) ? undefined : takeFault(request, [pathname, path])
    if (fault?.delay) await wait(fault.delay)
    let response: Response
    try {
      // A failing fault keeps the handler from running at all. Status 0 stands for a closed
      // connection and needs `Response.error()`, as an envelope cannot carry that status.
      if (fault && fails(fault))
        response =
          fault.status === 0
            ? Response.error()
            : envelope(fault.code ?? '500', null, fault.msg ?? '服务繁忙，请稍后再试', fault.status)
      else response = await faultMet.run(fault, run)
      // The handler has already run here, so its changes stay although the caller gets no answer.
      if (fault?.lost) response = Response.error()
      if (fault?.after !== undefined) response = breakOff(response, fault.after, env.hangUp)
    } catch (error) {
      if (error instanceof Refusal)
        response = envelope(error.code, error.more.data, error.msg, error.more.status)
      else {
        report(`${request.method} ${pathname} failed: ${(error as Error).stack ?? error}`)
        response = envelope('500', null, '本地后端出错，终端里有详细信息', 500)
      }
    }
    // Reached after errors too. The time includes the delay of a fault, but for a stream it ends
    // when the response exists, not when the last event is sent.
    recordRequest({
      method: request.method,
      path: pathname,
      route: path,
      status: response.status,
      ms: Math.round(performance.now() - started),
    })
    return response
  }

  // Comes first in the list, so no service file can take over a route of the switches.
  const own: ServiceFile = { name: 'control', services: control }
  for (const { method, path, handler } of collect([own, ...serviceFiles], report)) {
    const prefixed: [string, string][] = []
    // Hono's parameters fill a whole segment, so `click::id` becomes `:id{click:[^/]+}`. The value
    // arrives as `click:17`, and the fixed text is cut off again below.
    const pattern = path.replace(/([^/:]+:):(\w+)/g, (_, text, name) => {
      prefixed.push([name, text])
      return `:${name}{${text}[^/]+}`
    })
    app.on(method, pattern, context => {
      const params: Record<string, string> = { ...context.req.param() }
      for (const [name, text] of prefixed) params[name] = params[name].slice(text.length)
      return guarded(context, path, () => answer(context.req, handler, params))
    })
  }
  app.notFound(context => {
    const { method, path } = context.req
    return guarded(context, path, async () => {
      if (recordUnknown(method, path)) report(`nobody answers ${method} ${path}`)
      return envelope('404', null, `本地后端没有接口 ${method} ${path}`, 404)
    })
  })

  const listener = getRequestListener(
    async (request, { outgoing }) => {
      const response = await app.fetch(request, { hangUp: () => void outgoing.destroy() })
      if (response.type !== 'error') return response
      // Browsers repeat a request when its connection closes without any bytes.
      outgoing.socket?.end('switched off')
      // Keeps the adapter from writing to a connection that was just ended by hand.
      return RESPONSE_ALREADY_SENT
    },
    { overrideGlobalObjects: false },
  )
  const socketServer = new WebSocketServer({ noServer: true })
  // Of two files with the same socket path the later one wins here, unlike the routes, where the
  // first does.
  const sockets: Sockets = Object.assign({}, ...serviceFiles.map(file => file.sockets ?? {}))

  // No response object exists for an upgrade, so refusals are written to the raw socket. The path
  // must match exactly, and a session is always needed.
  function connect(incoming: IncomingMessage, socket: Duplex, head: Buffer) {
    const url = new URL(incoming.url ?? '/', `http://${incoming.headers.host ?? 'localhost'}`)
    const hear = sockets[url.pathname as `/${string}`]
    if (!hear) {
      if (recordUnknown('SOCKET', url.pathname)) report(`nobody answers the socket ${url.pathname}`)
      return socket.end('HTTP/1.1 404 Not Found\r\n\r\n')
    }
    const query = readQuery(url)
    // Browsers cannot set headers of their own on a WebSocket, so the token comes in the query.
    const session = sessions.find(query.token)
    if (!session) return socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n')
    socketServer.handleUpgrade(incoming, socket, head, (opened: WebSocket) => {
      // An `error` event that nobody listens to would be thrown and could end the process.
      opened.on('error', error => report(`socket ${url.pathname}: ${error.message}`))
      const user = world.people.find(session.userId) ?? world.people.guest
      // Carries only the address and the user agent; cookies and other headers do not reach socket
      // handlers.
      const request = new Request(url, { headers: { 'user-agent': incoming.headers['user-agent'] ?? '' } })
      hear(opened, { query, session, sessions, files, user, world, request, origin: url.origin })
    })
  }

  return {
    answer: (incoming, outgoing) => listener(incoming, outgoing),
    connect,
    fetch: async request => app.fetch(request),
    sessions,
  }
}
