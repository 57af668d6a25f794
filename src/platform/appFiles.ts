/** Keeps the app's files on the phone, so that it starts and opens every page without a network. */
import { onAppShow } from './app'
import { inShell } from './phone'

const urlOf = (path: string) => new URL(path, location.href.split(/[?#]/)[0]).href
/** A build is known by its main script. */
const buildOf = (page: Document) =>
  page.querySelector('script[type="module"][src]')?.getAttribute('src')?.split('/').at(-1) ?? ''
export const runningBuild = buildOf(document)

/** The build that the server has now; '' when something else has answered. */
export async function buildOnServer(): Promise<string> {
  const page = await fetch(urlOf('./'), { cache: 'no-store', signal: AbortSignal.timeout(10_000) })
  if (!page.ok) throw new Error(`HTTP ${page.status}`)
  return buildOf(new DOMParser().parseFromString(await page.text(), 'text/html'))
}

/**
 * Shared with the worker: a lock while a page starts, and caches that are only marks. After a start without a first page,
 * and when the phone can't keep a newer build, the next start asks the server.
 */
const startLock = urlOf('starting')
const startMark = urlOf('starting')
const outdated = urlOf('outdated')

/** ms between two attempts. A full storage fails each of them. */
const patience = 10 * 60_000
/** ms for worker.js: the browser itself would wait for ever. */
const workerLimit = 30_000

const isPossible = import.meta.env.PROD && !inShell && 'serviceWorker' in navigator && 'locks' in navigator

/** Holds a lock that other pages can hold too. Returns its release; it also ends with the page. */
function hold(name: string): () => void {
  let release = () => {}
  const released = new Promise<void>(done => (release = done))
  if (isPossible) navigator.locks.request(name, { mode: 'shared' }, () => released).catch(() => {})
  return release
}

/** Keeps this build's files on the phone while the page is open. Downloads wait until the returned function is called. */
export function holdFiles(): () => void {
  // The worker asks which build this page is.
  if (isPossible)
    navigator.serviceWorker.addEventListener('message', ({ ports }) => ports[0]?.postMessage(runningBuild))
  hold(urlOf(`assets/${runningBuild}`))
  return hold(startLock)
}

/** This build can start: the next start needn't ask the server. */
export async function confirmStart(): Promise<void> {
  // Some private windows throw as soon as storage is touched.
  if (isPossible) await caches.delete(startMark).catch(() => {})
}

/** The next start takes the server's build, whether the phone could keep it or not. */
export async function startFromServer(): Promise<void> {
  if (isPossible && navigator.serviceWorker.controller) await caches.open(outdated)
}

/** The worker of a build that isn't on the phone yet. */
async function newerWorker(): Promise<ServiceWorker | null> {
  // While a build is being downloaded, the browser answers nothing else.
  const running = (await navigator.serviceWorker.getRegistration())?.installing
  if (running) return running
  const options = { updateViaCache: 'none' } as const
  const registration = await navigator.serviceWorker.register(urlOf('worker.js'), options)
  if (!registration.installing) await registration.update()
  return registration.installing ?? registration.waiting
}

const activated = (worker: ServiceWorker) =>
  new Promise<void>((resolve, reject) => {
    const follow = () => {
      if (worker.state === 'activated') resolve()
      else if (worker.state === 'redundant') reject(new Error('The download was interrupted'))
    }
    worker.addEventListener('statechange', follow)
    follow()
  })

/**
 * Downloads the server's build unless the phone has it. Each call goes on where the last one was interrupted.
 * `onProgress` hears the share that is there.
 */
export async function downloadApp(onProgress?: (share: number) => void): Promise<void> {
  if (!isPossible) return
  const limit = new Promise<never>((_, reject) =>
    setTimeout(reject, workerLimit, new Error('worker.js does not come')),
  )
  const worker = await Promise.race([newerWorker(), limit]).catch(async thrown => {
    // Without a sound worker.js on the server, the phone would keep its build for good.
    const build = navigator.serviceWorker.controller ? await buildOnServer() : ''
    if (build && build !== runningBuild) await startFromServer()
    throw thrown
  })
  if (!worker) return
  const progress = new BroadcastChannel(urlOf('progress'))
  progress.onmessage = ({ data }) => onProgress?.(data)
  await activated(worker).finally(() => progress.close())
}

/** A file did not load although the server answers: the phone's copy may be damaged. */
export const repairFiles = () => navigator.serviceWorker?.controller?.postMessage('repair')

/** Has this build and every later one downloaded in the background. */
export function keepAppFiles(): void {
  if (!isPossible) return
  let tried = 0
  function tryToDownload() {
    tried = Date.now()
    downloadApp().catch(() => {})
  }
  tryToDownload()
  onAppShow(() => Date.now() - tried > patience && tryToDownload())
  addEventListener('online', tryToDownload)
  // Firefox would ask the user.
  if (!/Firefox/.test(navigator.userAgent)) navigator.storage?.persist?.().catch(() => {})
}
