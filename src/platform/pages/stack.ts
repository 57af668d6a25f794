/** The pages, bottom to top, and the hooks that each of them has. */
import { ref, shallowReactive, shallowRef, type Component, type Ref, type ShallowRef } from 'vue'
import { reportFailure } from '../app'
import type { Channel } from './channel'
import { splitUrl, type Query } from './query'
import { pageOptions, titleOf, type PageOptions } from './routes'

export interface PageEntry {
  id: number
  /** Without a leading "/". */
  route: string
  url: string
  query: Query
}

export interface Hooks {
  load: (query: Query) => void
  ready: () => void
  show: () => void
  hide: () => void
  unload: () => void
  scroll: (at: { scrollTop: number }) => void
  reachBottom: () => void
  pullDown: () => unknown
  systemBack: () => boolean | void
}

export interface Page {
  entry: PageEntry
  /** Nothing as long as a page that a reload brought back has not been returned to. */
  component: Component | undefined
  options: PageOptions
  opener: Channel | undefined
  title: string
  hooks: { [name in keyof Hooks]: Hooks[name][] }
  /** Its load hooks have run; its first show is over. */
  loaded: boolean
  ready: boolean
  shown: Ref<boolean>
  /** The page's box, and what scrolls in it. */
  frame: ShallowRef<HTMLElement | undefined>
  scroller: ShallowRef<HTMLElement | undefined>
  /** How many callers hold the page still. */
  locks: Ref<number>
  pullable: Ref<boolean>
  refreshing: Ref<boolean>
}

export const stack = shallowReactive<Page[]>([])
export const topPage = (): Page | undefined => stack.at(-1)

let lastId = 0

export function makePage(url: string, component?: Component, opener?: Channel, id = lastId + 1): Page {
  lastId = Math.max(lastId, id)
  return {
    entry: { id, url, ...splitUrl(url) },
    component,
    options: pageOptions(component),
    opener,
    title: '',
    hooks: {
      load: [],
      ready: [],
      show: [],
      hide: [],
      unload: [],
      scroll: [],
      reachBottom: [],
      pullDown: [],
      systemBack: [],
    },
    loaded: false,
    ready: false,
    shown: ref(false),
    frame: shallowRef(),
    scroller: shallowRef(),
    locks: ref(0),
    pullable: ref(false),
    refreshing: ref(false),
  }
}

/** A hook that fails is reported; the others still run, and nobody waits for any of them. */
export function safely<T>(work: () => T): T | undefined {
  try {
    const result = work()
    if (result instanceof Promise) result.catch(reportFailure)
    return result
  } catch (thrown) {
    reportFailure(thrown)
    return undefined
  }
}

export function runHooks<N extends keyof Hooks>(page: Page, name: N, ...args: Parameters<Hooks[N]>): void {
  for (const hook of [...page.hooks[name]]) safely(() => (hook as (...args: unknown[]) => unknown)(...args))
}

/** Asks the hooks for the back action, the one added last first. */
export const takesBack = (page: Page): boolean =>
  [...page.hooks.systemBack].reverse().some(hook => safely(hook) === true)

/** Between the page's own set-up and its first render. */
export function loadPage(page: Page): void {
  page.loaded = true
  runHooks(page, 'load', page.entry.query)
}

/** The page failed while it was being made, and is about to be made and shown again. */
export function resetPage(page: Page): void {
  hidePage(page)
  page.loaded = page.ready = false
  page.hooks.load = []
}

export function placePage(page: Page, frame?: HTMLElement, scroller?: HTMLElement): void {
  page.frame.value = frame
  page.scroller.value = scroller
}

/** The app is in the background: what opens now is shown when it comes back. */
let isAway = false

export function showPage(page: Page | undefined): void {
  if (isAway || !page?.component || page.shown.value) return
  page.shown.value = true
  document.title = titleOfPage(page) || appTitle
  runHooks(page, 'show')
  if (page.ready) return
  page.ready = true
  runHooks(page, 'ready')
}

export function hidePage(page: Page | undefined): void {
  if (!page?.shown.value) return
  page.shown.value = false
  runHooks(page, 'hide')
}

export function showApp(): void {
  isAway = false
  showPage(topPage())
}

export function hideApp(): void {
  hidePage(topPage())
  isAway = true
}

export function unloadPage(page: Page): void {
  page.shown.value = false
  if (page.component) runHooks(page, 'unload')
}

const appTitle = document.title
const titleOfPage = (page: Page) => page.title || titleOf(page.entry.route)

/** Without a route: the title of the page on top, as it was set last. */
export function pageTitle(route?: string): string {
  const top = topPage()
  return route === undefined ? (top ? titleOfPage(top) : '') : titleOf(route.replace(/^\//, '').split('?')[0])
}

export function setPageTitle(title: string): void {
  const top = topPage()
  if (!top) return
  top.title = title
  document.title = title || titleOfPage(top) || appTitle
}
