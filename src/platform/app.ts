/** The life of the app as a whole: launch, show, hide, uncaught errors, and what the outside handed over. */
import { reportError } from './log'
import { launchTextOfAddress, removeLaunchText } from './pages/address'
import { facility } from './phone'

export interface LaunchOptions {
  url: string
  launchText: string
}

type Hook<T extends unknown[] = []> = (...args: T) => unknown
const launchHooks = new Set<Hook<[LaunchOptions]>>()
const showHooks = new Set<Hook>()
const hideHooks = new Set<Hook>()
const errorHooks = new Set<Hook<[unknown]>>()
const intentHooks = new Set<Hook>()

let shown = false
let intent: string | undefined
/** The page on top is hidden before the app and shown after it. */
let topPage = { show() {}, hide() {} }

function run<T extends unknown[]>(hooks: Set<Hook<T>>, ...args: T) {
  for (const hook of [...hooks]) {
    try {
      const result = hook(...args)
      if (result instanceof Promise) result.catch(reportFailure)
    } catch (thrown) {
      reportFailure(thrown)
    }
  }
}

/** For what a hook or a view threw: it goes the way of every uncaught error and stops nothing. */
export function reportFailure(thrown: unknown): void {
  if ('reportError' in globalThis) globalThis.reportError(thrown)
  else reportError('uncaught', thrown)
}

const life = facility('app', {
  onAppLaunch(hook: (options: LaunchOptions) => void): void {
    launchHooks.add(hook)
  },
  onAppShow(hook: () => void): void {
    showHooks.add(hook)
  },
  onAppHide(hook: () => void): void {
    hideHooks.add(hook)
  },
  /** Uncaught errors and unhandled rejections. */
  onAppError(hook: (thrown: unknown) => void): void {
    errorHooks.add(hook)
  },
  isAppShown(): boolean {
    return shown
  },
  /** '' when there is none. */
  launchText(): string {
    return (intent ??= launchTextOfAddress())
  },
  clearLaunchText(): void {
    intent = ''
    removeLaunchText()
  },
  /** A launch text came while the app runs. */
  onNewIntent(hook: () => void): () => void {
    intentHooks.add(hook)
    return () => void intentHooks.delete(hook)
  },
})
export const {
  onAppLaunch,
  onAppShow,
  onAppHide,
  onAppError,
  isAppShown,
  launchText,
  clearLaunchText,
  onNewIntent,
} = life

function show() {
  if (shown) return
  shown = true
  run(showHooks)
  topPage.show()
}

function hide() {
  if (!shown) return
  shown = false
  topPage.hide()
  run(hideHooks)
}

/** For the page host. */
export function followApp(top: { show(): void; hide(): void }): void {
  topPage = top
}

let firstPage = Promise.resolve()
/** For the page host. */
export let firstPageIsThere = (): void => {}

/** Runs the launch hooks, then the first show. From now on the app follows the browser's events. */
export function launchApp(url: string): void {
  firstPage = new Promise(done => (firstPageIsThere = done))
  run(launchHooks, { url, launchText: launchText() })
  const follow = () => (document.visibilityState === 'hidden' ? hide() : show())
  document.addEventListener('visibilitychange', follow)
  addEventListener('pagehide', hide)
  addEventListener('pageshow', follow)
  show()
}

/** Another app hands over a launch text: the app comes to the front with it. */
export function receiveIntent(text: string): void {
  hide()
  intent = text
  run(intentHooks)
  show()
}

let urgent: Promise<unknown> = Promise.resolve()
/** Keeps `whenQuiet` waiting until `work` has ended: the pauses between its requests are no quiet moments. */
export function holdQuiet(work: Promise<unknown>): void {
  urgent = Promise.allSettled([urgent, work])
}

/** For what nobody waits for: when the first page is there and the phone has nothing else to do. */
export async function whenQuiet(): Promise<void> {
  await firstPage
  let ended: typeof urgent | undefined
  while (ended !== urgent) {
    await (ended = urgent)
    await new Promise<void>(done => {
      if (typeof requestIdleCallback === 'function') requestIdleCallback(() => done(), { timeout: 2000 })
      else setTimeout(done, 200)
    })
  }
}

const isBrowserNotice = (message: string) => message.startsWith('ResizeObserver loop')

addEventListener('error', event => {
  if (event instanceof ErrorEvent && !isBrowserNotice(event.message))
    run(errorHooks, event.error ?? event.message)
})
addEventListener('unhandledrejection', event => run(errorHooks, event.reason))
