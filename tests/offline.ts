/** The built app on a server that a test can stop, with the back end that all tests share behind it. */
import { existsSync, readFileSync, rmSync, statSync } from 'node:fs'
import { createServer, request, type IncomingMessage, type ServerResponse } from 'node:http'
import { connect, type AddressInfo, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { inject } from 'vitest'
import { build } from '../scripts/served.mjs'
import { openPhone, type Phone } from './phone'

const types: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.wasm': 'application/wasm',
}

/** The folder of the build that the tests run on. With APP_URL there is none yet, unless APP_BUILD names one. */
export function builtApp(): { folder: string; remove(): void } {
  const shared = inject('build') || process.env.APP_BUILD
  if (shared) return { folder: shared, remove() {} }
  const folder = join(tmpdir(), `offline-app-${process.pid}`)
  build(folder, ['--mode', 'test'])
  return { folder, remove: () => rmSync(folder, { recursive: true, force: true }) }
}

export interface AppServer {
  url: string
  /** The build that it serves. */
  folder: string
  /** Paths of the app's files that were asked for. */
  asked: string[]
  /** Answers a request for a file of the app itself when it returns true. */
  instead?(path: string, outgoing: ServerResponse): boolean | void
  /** Breaks every connection and refuses new ones. */
  stop(): Promise<void>
  start(): Promise<void>
}

/** `base`: the folder of the server in which the app lies, as "/office". */
export async function serveApp(folder: string, base = ''): Promise<AppServer> {
  const backend = new URL(inject('url'))
  const sockets = new Set<Socket>()

  function answer(incoming: IncomingMessage, outgoing: ServerResponse) {
    const asked = decodeURIComponent(new URL(incoming.url!, 'http://app').pathname)
    const path = asked.startsWith(`${base}/`) ? asked.slice(base.length) : ''
    const file = join(made.folder, path === '/' ? 'index.html' : path)
    const isFile = existsSync(file) && statSync(file).isFile()
    if (isFile || path.startsWith('/assets/')) {
      made.asked.push(path)
      if (made.instead?.(path, outgoing)) return
      if (!isFile) return void outgoing.writeHead(404).end()
      const type = types[extname(file)] ?? 'application/octet-stream'
      return void outgoing
        .writeHead(200, { 'content-type': type, 'cache-control': 'no-cache' })
        .end(readFileSync(file))
    }
    const { method, headers, url } = incoming
    const passed = request(
      { host: backend.hostname, port: backend.port, path: url, method, headers },
      response => {
        outgoing.writeHead(response.statusCode!, response.headers)
        response.pipe(outgoing)
      },
    )
    passed.on('error', () => outgoing.destroy())
    outgoing.on('close', () => passed.destroy())
    incoming.pipe(passed)
  }

  const server = createServer(answer)
  server.on('connection', socket => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
  })
  server.on('upgrade', ({ url, headers }, socket, head) => {
    const passed = connect(Number(backend.port), backend.hostname, () => {
      const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}\r\n`)
      passed.write(`GET ${url} HTTP/1.1\r\n${lines.join('')}\r\n`)
      passed.write(head)
      passed.pipe(socket).pipe(passed)
    })
    for (const [one, other] of [
      [passed, socket],
      [socket, passed],
    ])
      one.on('error', () => other.destroy()).on('close', () => other.destroy())
  })

  let port = 0
  const made: AppServer = {
    url: '',
    folder,
    asked: [],
    start: () => new Promise(done => void server.listen(port, 'localhost', done)),
    stop: () =>
      new Promise(done => {
        server.close(() => done())
        sockets.forEach(socket => socket.destroy())
      }),
  }
  await made.start()
  port = (server.address() as AddressInfo).port
  made.url = `http://localhost:${port}${base}`
  return made
}

/** Runs in the page: resolves when the server's build is on the phone. */
async function untilKept() {
  for (;;) {
    const registration = await navigator.serviceWorker.getRegistration()
    if (registration?.active && !registration.installing) await registration.update()
    const { controller } = navigator.serviceWorker
    if (controller?.state === 'activated' && !registration?.installing && !registration?.waiting) return
    await new Promise(done => setTimeout(done, 100))
  }
}

/** Waits until the server's build is on the phone. */
export const filesAreThere = ({ page }: Phone) => page.evaluate(untilKept)

/** A signed-in phone on its first tab, which has all files of the app. */
export async function openPreparedPhone(
  app: AppServer,
  options: Parameters<typeof openPhone>[0] = {},
): Promise<Phone> {
  const phone = await openPhone({ as: 'consultant', serviceWorkers: 'allow', origin: app.url, ...options })
  await phone.page.goto(`${app.url}/`)
  await filesAreThere(phone)
  return phone
}
