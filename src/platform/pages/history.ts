/**
 * The browser's history as a mirror of the page stack. Each entry keeps the whole stack; `at` is the number of
 * its pages, and the entry at 0 lies below the first page, for the last back press.
 */
import { stack } from './stack'

type Saved = [id: number, url: string][]
interface EntryState {
  at: number
  pages: Saved
}
/** Back or forward by the browser or the phone, or an address typed or followed while the app runs. */
export type BrowserMove = { steps: number; drawn: boolean } | { typed: string }

function read(state: unknown): EntryState | undefined {
  const { at, pages } = (state ?? {}) as Partial<EntryState>
  const sound =
    Array.isArray(pages) && pages.every(page => Number.isInteger(page?.[0]) && typeof page[1] === 'string')
  return sound && Number.isInteger(at) ? { at: at!, pages } : undefined
}

/** What stands in the address behind the "#", '' when nothing does. */
export const addressUrl = (): string => location.href.split('#').slice(1).join('#')

const place = () => read(history.state)?.at ?? 0
const shownPages = (): Saved => stack.map(({ entry }) => [entry.id, entry.url])
const hashOf = (url = '') => `#${url.startsWith('/') ? '' : '/'}${url}`

function write(how: 'pushState' | 'replaceState', pages = shownPages()) {
  history[how]({ at: pages.length, pages } satisfies EntryState, '', hashOf(pages.at(-1)?.[1]))
  seen = pages.length
}

/** Where the last event or write left us. */
let seen = 0
let isStarted = false
let resting = false
let arrived: (() => void) | undefined

/** The pages that a reload finds, bottom to top. */
export function savedPages(): Saved {
  const { at = 0, pages = [] } = read(history.state) ?? {}
  return at === pages.length ? pages : []
}

/** Makes the entries of the first pages. Each takes a moment, so the first page doesn't wait for them. */
export function startHistory(): void {
  if (isStarted || !stack.length) return
  isStarted = true
  if (savedPages().length) return write('replaceState')
  history.replaceState({ at: 0, pages: [] } satisfies EntryState, '', location.pathname + location.search)
  const pages = shownPages()
  for (let count = 1; count <= pages.length; count++) write('pushState', pages.slice(0, count))
}

export function listenToBrowser(hear: (move: BrowserMove) => void): void {
  seen = savedPages().length
  addEventListener(
    'popstate',
    event => {
      // The kit's popups listen too, and one press would close popup and page.
      event.stopImmediatePropagation()
      const state = read(event.state)
      if (!state) {
        const typed = addressUrl()
        if (isStarted) history.replaceState({ at: ++seen, pages: [] }, '')
        return hear({ typed })
      }
      const steps = seen - state.at
      seen = state.at
      if (arrived) return arrived()
      const { hasUAVisualTransition = false } = event as PopStateEvent & { hasUAVisualTransition?: boolean }
      if (steps) hear({ steps, drawn: hasUAVisualTransition })
    },
    true,
  )
}

const tick = () => new Promise<void>(done => setTimeout(done, 50))

/** Going over an entry that a web page inside a page has made may bring no event. */
async function travel(steps: number) {
  const event = new Promise<void>(done => (arrived = done))
  history.go(steps)
  // Three short waits, not a long one: after a busy moment the event gets its turn between them.
  await Promise.race([event, tick().then(tick).then(tick)])
  arrived = undefined
}

/** Adds the entry of a page that was just put on the stack. */
export function pushEntry(): void {
  if (!isStarted) startHistory()
  else if (place() === stack.length - 1) write('pushState')
}

/** Brings the browser to the entry of the stack that is shown. */
export async function followStack({ again = false } = {}): Promise<void> {
  if (again) resting = false
  if (resting || !isStarted) return
  for (let tries = 0; place() !== stack.length && tries < 60; tries++) {
    const before = place()
    await travel(stack.length - before)
    if (place() === before && before < stack.length) break
  }
  if (place() < stack.length) write('pushState')
  else if (JSON.stringify(read(history.state)?.pages) !== JSON.stringify(shownPages())) write('replaceState')
}

/** Where nothing lies below the app, the browser stays at 0 until the next move, and the next press ends it. */
export function leaveApp(): void {
  resting = true
  history.back()
}
