/**
 * The browser's history as a mirror of the page stack. Each entry keeps the whole stack; `at` is the number of
 * its pages, and the entry at 0 lies below the first page, for the last back press.
 */
import { stack } from './stack'

type Saved = [id: number, url: string][]
interface EntryState {
  at: number
  pages: Saved
  framedFrom?: number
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
  history[how]({ at: pages.length, pages, framedFrom } satisfies EntryState, '', hashOf(pages.at(-1)?.[1]))
  seen = pages.length
}

/** Where the last event or write left us. */
let seen = 0
let isStarted = false
let resting = false
/** Set while the browser owes us the event of a step. */
let arrived: (() => void) | undefined
let onLateStep = () => {}
/** The lowest place that has held a frame. From there up, frames may have added history entries of their own. */
let framedFrom: number = history.state?.framedFrom ?? Infinity

/** Call when a frame is put into a page. */
export function noteFrame(): void {
  framedFrom = Math.min(framedFrom, stack.length)
}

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
  onLateStep = () => hear({ steps: 0, drawn: false })
  addEventListener(
    'popstate',
    event => {
      // The kit's popups listen too, and one press would close popup and page.
      event.stopImmediatePropagation()
      const state = read(event.state)
      if (!state) {
        // A navigation cancels the step that was pending.
        arrived?.()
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

/** Resolves to false when the browser's event hasn't come within `patience` ms. */
function step(steps: number, patience: number): Promise<boolean> {
  return new Promise(done => {
    const timer = setTimeout(done, patience, false)
    arrived = () => {
      arrived = undefined
      clearTimeout(timer)
      done(true)
    }
    history.go(steps)
  })
}

/** A step that is late stays pending and is never repeated: the two would add up and leave the app. */
async function stepBack(steps: number): Promise<boolean> {
  // A step over a frame's entry brings no event, but leaving an entry of our own always does.
  const isFramed = place() >= framedFrom
  if (isFramed) history.pushState(history.state, '')
  if (await step(-steps - Number(isFramed), 1000)) return true
  arrived = () => {
    arrived = undefined
    onLateStep()
  }
  return false
}

/** There may be no entry ahead, and then no event comes. */
async function stepForward(steps: number): Promise<boolean> {
  const hasMoved = await step(steps, 150)
  arrived = undefined
  return hasMoved
}

/** Adds the entry of a page that was just put on the stack. */
export function pushEntry(): void {
  if (!isStarted) startHistory()
  else if (!arrived && place() === stack.length - 1) write('pushState')
}

/** Brings the browser to the entry of the stack that is shown. */
export async function followStack({ again = false } = {}): Promise<void> {
  if (again) resting = false
  if (window.length) noteFrame()
  if (resting || !isStarted || arrived) return
  for (let tries = 0; place() !== stack.length && tries < 60; tries++) {
    const ahead = stack.length - place()
    if (ahead < 0 && !(await stepBack(-ahead))) return
    if (ahead > 0 && !(await stepForward(ahead))) break
  }
  if (stack.length < framedFrom) framedFrom = Infinity
  if (place() < stack.length) write('pushState')
  else if (JSON.stringify(read(history.state)?.pages) !== JSON.stringify(shownPages())) write('replaceState')
}

/** Where nothing lies below the app, the browser stays at 0 until the next move, and the next press ends it. */
export function leaveApp(): void {
  resting = true
  history.back()
}
