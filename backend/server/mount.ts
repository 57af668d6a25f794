/*
 * Attaches the local back end to a Vite dev or preview server, so that page and API share one
 * port. Requests that are not Vite's own wait for `backend()`, which loads the services through
 * Vite's SSR loader, shares the result among requests and loads again after a change. A dev server
 * loads the modules itself, while a preview server gets a second Vite server for that. A service
 * file that fails to load is handed on as broken with the requests it names, so the others keep
 * working.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { createServer, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import { accounts } from '../tour.ts'
import type { Backend, ServiceFile } from './server'

/** What Vite serves itself: the page, its modules and the packaged files. Everything else is asked here. */
const ofVite =
  /^\/(?:$|@|[^/]+\.[a-z]+$|(?:src|node_modules|static|assets|backend|public|tests|__[a-z][^/]*)(?:\/|$))/

/**
 * Finds quoted request names in source text without running it; the second group of a match is the
 * name, such as `GET /ai-voice/out/bad`. The closing quote must be the same as the opening one.
 */
const requestNames = /(['"`])((?:GET|POST|PUT|PATCH|DELETE) \/[^'"`]*)\1/g

/** The services' API on Vite's own port, so that the app needs nobody's servers. */
export function localBackend(): Plugin {
  return {
    name: 'local-backend',
    configureServer: server => {
      if (!process.env.VITEST) attach(server, () => Promise.resolve(server))
    },
    configurePreviewServer: server => {
      const { root, resolve } = server.config
      let loader: Promise<ViteDevServer> | undefined
      attach(server, () => {
        // Created on first use and then shared: requests that arrive together get the same promise
        // and not a server each.
        loader ??= createServer({
          root,
          configFile: false,
          appType: 'custom',
          logLevel: 'warn',
          resolve: { alias: resolve.alias },
          server: { middlewareMode: true, ws: false, hmr: false, watch: null },
          optimizeDeps: { noDiscovery: true },
        })
        return loader
      })
      server.httpServer.on('close', () => void loader?.then(made => made.close()))
    },
  }
}

function attach(server: ViteDevServer | PreviewServer, loader: () => Promise<ViteDevServer>) {
  const { root, logger } = server.config
  const folder = join(root, 'backend')
  const report = (text: string) => logger.warn(`\x1b[33m[backend]\x1b[0m ${text}`, { timestamp: true })
  let current: Promise<Backend> | undefined
  /** The latest file that changed since the back end was loaded. */
  let changed = ''

  /** Reloads on the first request after a change. While the change doesn't load, the previous back end responds. */
  function backend(): Promise<Backend> {
    // The promise is stored before it settles, so requests during the first load wait for the same
    // one.
    if (!current) return (current = load())
    if (!changed) return current
    const path = changed
    // Cleared before loading starts: a change that arrives meanwhile sets it again, and the next
    // request reloads once more.
    changed = ''
    return (current = current
      .catch(() => undefined)
      .then(async previous => {
        // Vite invalidates the changed modules a moment after the watcher's event.
        await delay(60)
        return load().catch(error => {
          // With no earlier back end to fall back on, the error reaches the request. The rejected
          // promise stays in `current` until another change is noticed.
          if (!previous) throw error
          report(`the change of ${path} does not load: ${error.stack ?? error}`)
          return previous
        })
      }))
  }

  async function load(): Promise<Backend> {
    const { ssrLoadModule } = await loader()
    const { createBackend } = (await ssrLoadModule(
      join(folder, 'server/server.ts'),
    )) as typeof import('./server')
    const names = readdirSync(join(folder, 'services'), { recursive: true, encoding: 'utf8' })
    const files: ServiceFile[] = []
    // One after the other: side by side, a module that two of them share can come to life twice.
    for (const name of names.filter(name => name.endsWith('.ts') && !name.endsWith('.test.ts')).sort()) {
      const path = join(folder, 'services', name)
      try {
        const { default: services, sockets } = await ssrLoadModule(path)
        files.push({ name, services, sockets })
      } catch (error) {
        report(`services/${name} does not load: ${(error as Error).stack ?? error}`)
        // The module could not run, so the requests it would have served are read from its text.
        const wanted = [...readFileSync(path, 'utf8').matchAll(requestNames)].map(match => match[2])
        files.push({ name, broken: String((error as Error).message ?? error), wanted })
      }
    }
    return createBackend(files, { dataFolder: join(root, '.cache/backend'), report })
  }

  // Preview servers have no watcher, so there the back end stays as first loaded.
  if ('watcher' in server)
    server.watcher.on('all', (_, path) => {
      // Within the backend folder every file counts except tests and the tour. Outside it, only
      // files that the SSR graph has loaded count, so an edit to a module used by the page alone
      // causes no reload.
      const isUsed = path.startsWith(folder)
        ? !path.endsWith('.test.ts') && !path.startsWith(join(folder, 'tour'))
        : server.environments.ssr.moduleGraph.getModulesByFile(path)
      if (isUsed) changed = path
    })

  const { printUrls } = server
  server.printUrls = () => {
    printUrls()
    const { consultant, manager } = accounts
    logger.info(`  ➜  Sign in: ${consultant} (consultant) or ${manager} (manager), password Abc12345`)
  }

  server.middlewares.use((incoming, outgoing, next) => {
    const path = (incoming.url ?? '/').split('?')[0]
    // `/src/main.ts` and `/favicon.ico` go on to Vite, while `/ai-voice/out/good` is answered
    // here.
    if (ofVite.test(path)) return next()
    backend()
      .then(made => made.answer(incoming, outgoing))
      .catch(error => {
        report(error.stack ?? String(error))
        // Once an answer has begun, its status can't be changed any more and a second `writeHead`
        // would throw.
        if (!outgoing.headersSent) outgoing.writeHead(500, { 'content-type': 'application/json' })
        outgoing.end(JSON.stringify({ code: '500', data: null, msg: `本地后端无法启动：${error.message}` }))
      })
  })
  server.httpServer?.on('upgrade', (request, socket, head) => {
    // Vite's own hot-reload sockets announce such a protocol; they are left to Vite's handler.
    if (/^vite-/.test(request.headers['sec-websocket-protocol'] ?? '')) return
    backend()
      .then(made => made.connect(request, socket, head))
      .catch(() => socket.destroy())
  })
  // Loads as soon as the port is open, so that errors show at once and the first request waits
  // less.
  server.httpServer?.once(
    'listening',
    () => void backend().catch(error => report(error.stack ?? String(error))),
  )
}
