/**
 * Serves the app's own files from the phone. Each build brings this script anew, with the name of its list of files, so
 * a worker becomes active only once its whole build is there. Pages of an older build keep their files meanwhile.
 */

/** What a build consists of, with paths relative to the start page. Workers of later builds read it too. */
export interface BuildFiles {
  /** The main script, which only this build's start page names. */
  script: string
  /** The start page as it was built: on its way from the server, something may be added to it. */
  start: string
  /** What is downloaded; the files of every start come first. */
  files: [path: string, hash: string, size: number][]
  /** Small files lie together in some of them: the index in `files`, the first byte, and the one after the last. */
  packed: Record<string, [file: number, from: number, to: number]>
}

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void
}
interface InstallEvent extends WorkerEvent {
  /** Chrome 123 and later. */
  addRoutes?(rules: object[]): Promise<void>
}
interface FetchEvent extends WorkerEvent {
  request: Request
  clientId: string
  respondWith(response: Promise<Response>): void
}
interface WorkerScope {
  registration: { scope: string }
  clients: {
    claim(): Promise<void>
    get(id: string): Promise<Pick<Worker, 'postMessage'> | undefined>
  }
  skipWaiting(): Promise<void>
  addEventListener(type: 'install' | 'activate' | 'message', listen: (event: InstallEvent) => void): void
  addEventListener(type: 'fetch', listen: (event: FetchEvent) => void): void
}

/** Set by the build: the hash of its list, and the files that have none in their names. */
declare const listHash: string
declare const plainFiles: string[]

const worker = self as unknown as WorkerScope
const { scope } = worker.registration
const urlOf = (path: string) => scope + path
const listPrefix = urlOf('assets/app-files-')
/** A build's cache is named after its list. */
const mine = `${listPrefix}${listHash}.json`
/** From its script's first line until it rests, a page holds this lock. */
const startLock = urlOf('starting')
/** Empty caches that are only marks: a start has not reached its first page; the server may have a newer build. */
const startMark = urlOf('starting')
const outdated = urlOf('outdated')

/** Names of errors that another attempt does not mend: no room, or the server has other files than the list. */
const full = 'QuotaExceededError'
const wrong = 'DataError'
/** ms that a start waits for the server, where a newer build can't be kept, and where the phone's own may be broken. */
const serverLimit = 3000
const repairLimit = 10_000
/** ms for one file: a connection may stay silent for ever, and no later attempt begins before this one ends. */
const fileLimit = 120_000
/** ms that a page has to say which build it is. */
const pageLimit = 1000
/** ms that a download waits for a page to rest; a broken one never does. */
const restLimit = 30_000

const match = (build: string, url: string) => caches.match(url, { cacheName: build, ignoreVary: true })

const lists = new Map<string, BuildFiles>()
async function listOf(build: string): Promise<BuildFiles | undefined> {
  const list: BuildFiles | undefined = lists.get(build) ?? (await (await match(build, build))?.json())
  if (list) lists.set(build, list)
  return list
}

const types: Record<string, string> = {
  js: 'text/javascript',
  css: 'text/css',
  json: 'application/json',
  svg: 'image/svg+xml',
  png: 'image/png',
  jpg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
}

/** Kept as long as the worker runs: a page asks for dozens of files in the same ones. */
const packs = new Map<string, Promise<Blob | undefined>>()

async function find(build: string, path: string): Promise<Response | undefined> {
  const list = await listOf(build)
  const place = list?.packed[path]
  if (!place) return match(build, urlOf(path))
  const [pack, from, to] = place
  const url = urlOf(list.files[pack][0])
  const read = async () => (await match(build, url))?.blob()
  const data = packs.get(url) ?? read().catch(() => undefined)
  packs.set(url, data)
  const blob = await data
  if (!blob) packs.delete(url)
  if (!blob || blob.size < to) return undefined
  const type = types[path.slice(path.lastIndexOf('.') + 1)] ?? 'application/octet-stream'
  return new Response(blob.slice(from, to), { headers: { 'content-type': type } })
}

/** The builds on the phone, the oldest first. */
const keptBuilds = async () => (await caches.keys()).filter(name => name.startsWith(listPrefix))

/** Asks the page. One that doesn't answer is taken for a page of this build. */
async function buildOfPage(clientId: string, builds: string[]): Promise<string> {
  const page = await worker.clients.get(clientId)
  const { port1, port2 } = new MessageChannel()
  const script = await new Promise<string>(done => {
    port1.onmessage = ({ data }) => done(data)
    setTimeout(done, pageLimit, '')
    page?.postMessage('build', [port2])
  })
  for (const build of script ? builds : [])
    if ((await listOf(build))?.script === `assets/${script}`) return build
  return mine
}

async function findForPage(path: string, clientId: string): Promise<Response | undefined> {
  // A hash in the name means the same file in every build.
  const isPlain = plainFiles.includes(path)
  const found = isPlain ? undefined : await find(mine, path)
  if (found) return found
  const builds = await keptBuilds()
  const own = isPlain && builds.length > 1 ? await buildOfPage(clientId, builds) : mine
  for (const build of new Set([own, mine, ...builds])) {
    const kept = await find(build, path)
    if (kept) return kept
  }
  return undefined
}

/** After a failed start, no file is used until all are checked. */
let checked: Promise<void> | undefined

async function answerFile({ request, clientId }: FetchEvent, path: string): Promise<Response> {
  try {
    await checked
    const found = await findForPage(path, clientId)
    if (found) return found
  } catch {
    // The server has it too.
  }
  return fetch(request)
}

async function hashOf(response: Response): Promise<string> {
  const hash = await crypto.subtle.digest('SHA-256', await response.arrayBuffer())
  return Array.from(new Uint8Array(hash, 0, 8), byte => byte.toString(16).padStart(2, '0')).join('')
}

/** A server may answer with another page where a file is missing, and a hotspot with its own. */
async function download(url: string, hash: string): Promise<Response> {
  for (const cache of ['default', 'reload'] as const) {
    const response = await fetch(url, { cache, signal: AbortSignal.timeout(fileLimit) })
    if (response.ok && (await hashOf(response.clone())) === hash) return response
  }
  throw new DOMException(`${url} is not the file of this build`, wrong)
}

/** The server's start page, and whether it is that of this build. */
async function downloadStart(signal: AbortSignal) {
  const response = await fetch(scope, { cache: 'no-store', signal })
  const text = await response.text()
  // A page can't start with a response that was redirected.
  const headers = new Headers(response.headers)
  headers.delete('content-encoding')
  headers.delete('content-length')
  const list = await listOf(mine)
  return { text, headers, isMine: !!list && text.includes(list.script) }
}

/** Downloads what is missing of this build, and the present headers of the start page. */
async function complete(): Promise<void> {
  const cache = await caches.open(mine)
  if (!(await match(mine, mine))) await cache.put(mine, await download(mine, listHash))
  const { files, start } = (await listOf(mine))!
  const kept = await Promise.all(files.map(([path]) => match(mine, urlOf(path))))
  const missing = files.filter((_, at) => !kept[at])

  const { quota = Infinity, usage = 0 } = (await navigator.storage?.estimate?.()) ?? {}
  const size = missing.reduce((sum, [, , size]) => sum + size, 0)
  if (size > quota - usage) throw new DOMException('No room for this build', full)

  const progress = new BroadcastChannel(urlOf('progress'))
  for (const [at, [path, hash]] of missing.entries()) {
    await cache.put(urlOf(path), await download(urlOf(path), hash))
    progress.postMessage((at + 1) / missing.length)
  }
  progress.close()
  const { headers, isMine } = await downloadStart(AbortSignal.timeout(fileLimit))
  if (!isMine) throw new DOMException("The server's start page is not that of this build", wrong)
  await cache.put(scope, new Response(start, { headers }))
  await caches.delete(outdated)
}

/** Removes what is damaged, so that it is downloaded again. */
async function check(): Promise<void> {
  packs.clear()
  const cache = await caches.open(mine)
  const list = await listOf(mine).catch(() => undefined)
  if (!list) await cache.delete(mine)
  const checkFile = async ([path, hash]: BuildFiles['files'][number]) => {
    const kept = await match(mine, urlOf(path))
    if (kept && (await hashOf(kept).catch(() => '')) !== hash) await cache.delete(urlOf(path))
  }
  await Promise.all((list?.files ?? []).map(checkFile))
}

/** Deletes the builds before this one that no page uses. */
async function removeOld(): Promise<void> {
  const builds = await keptBuilds()
  const script = (await listOf(mine))?.script
  for (const build of builds.slice(0, Math.max(0, builds.indexOf(mine)))) {
    const list = await listOf(build).catch(() => undefined)
    const remove = async (lock: Lock | null) => {
      if (!lock) return
      await caches.delete(build)
      lists.delete(build)
    }
    // An open page holds a lock with the address of its main script. Without a change in the code, pages of this build
    // hold the same one.
    const isOther = list && list.script !== script
    await navigator.locks.request(isOther ? urlOf(list.script) : build, { ifAvailable: true }, remove)
  }
}

/** Resolves when no page is starting. */
async function pagesRest(): Promise<void> {
  const limit = AbortSignal.timeout(restLimit)
  while (!limit.aborted && (await caches.has(startMark))) await new Promise(done => setTimeout(done, 500))
  await navigator.locks.request(startLock, { signal: limit }, () => undefined).catch(() => undefined)
}

async function install(): Promise<void> {
  await pagesRest()
  try {
    await complete()
  } catch (thrown) {
    const { name } = thrown as Error
    // Another worker may have brought the same files before.
    if (name === full && !(await match(mine, scope))) await caches.delete(mine)
    if (name === full || name === wrong) await caches.open(outdated)
    throw thrown
  }
  await worker.skipWaiting()
}

/** The server's start page, if all comes that its build starts with. The browser then has it in its own cache. */
async function startFromServer(hasFailed: boolean): Promise<Response> {
  const limit = AbortSignal.timeout(serverLimit)
  const { text, headers, isMine } = await downloadStart(limit)
  const page = new Response(text, { headers })
  if (isMine) return page
  const signal = hasFailed ? AbortSignal.timeout(repairLimit) : limit
  const getFile = async ([, path]: RegExpMatchArray) => {
    const response = await fetch(urlOf(path), { signal })
    const type = path.endsWith('.css') ? /css/ : /javascript/
    if (!response.ok || !type.test(response.headers.get('content-type') ?? ''))
      throw new Error(`The server has no ${path}`)
    await response.blob()
  }
  const files = [...text.matchAll(/(?:src|href)="\.\/(assets\/[^"]+)"/g)]
  if (!files.length) throw new Error('This is not the start page')
  await Promise.all(files.map(getFile))
  return page
}

async function answerStart({ request }: FetchEvent): Promise<Response> {
  const marks = await caches.keys().catch((): string[] => [])
  const kept = await match(mine, scope).catch(() => undefined)
  if (!kept) return fetch(request)
  const hasFailed = marks.includes(startMark)
  if (!hasFailed && !marks.includes(outdated)) return kept
  try {
    const page = await startFromServer(hasFailed)
    if (hasFailed) checked = check().catch(() => {})
    return page
  } catch {
    return kept
  }
}

worker.addEventListener('install', event => {
  // Requests for anything else needn't even wake the worker.
  const own = ['', 'index.html', 'assets/*', ...plainFiles].map(path => ({
    urlPattern: { pathname: new URL(urlOf(path)).pathname },
  }))
  event.addRoutes?.([{ condition: { not: { or: own } }, source: 'network' }]).catch(() => {})
  event.waitUntil(install())
})

worker.addEventListener('activate', event =>
  event.waitUntil(Promise.all([worker.clients.claim(), removeOld()])),
)

/** A page misses a file. */
worker.addEventListener('message', event => event.waitUntil(check().then(complete)))

worker.addEventListener('fetch', event => {
  const { method, mode, url } = event.request
  const address = new URL(url)
  if (method !== 'GET' || !url.startsWith(scope)) return
  const path = (address.origin + address.pathname).slice(scope.length)
  if (mode === 'navigate') {
    if (path && path !== 'index.html') return
    const response = answerStart(event)
    event.respondWith(response)
    event.waitUntil(
      response
        .then(() => caches.open(startMark))
        .then(pagesRest)
        .then(removeOld)
        .then(complete)
        .catch(() => {}),
    )
  } else if (plainFiles.includes(path) || /^assets\/[^/]+-[\w-]{8}\.\w+$/.test(path))
    event.respondWith(answerFile(event, path))
})
