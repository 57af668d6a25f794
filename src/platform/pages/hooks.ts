/** Page hooks; call them in the setup of a page or of any component in it. */
import {
  getCurrentInstance,
  hasInjectionContext,
  inject,
  nextTick,
  onBeforeMount,
  onBeforeUnmount,
  onMounted,
  onScopeDispose,
  type InjectionKey,
  type Ref,
} from 'vue'
import type { Channel } from './channel'
import type { Query } from './query'
import { refresh } from './refresh'
import type { PageOptions } from './routes'
import { scrollPage } from './scroll'
import { makePage, runHooks, safely, takesBack, type Hooks, type Page, type PageEntry } from './stack'

export interface ThisPage {
  entry: PageEntry
  options: PageOptions
  shown: Readonly<Ref<boolean>>
  opener: Channel | undefined
  /** The page's scrolling element, e.g. the `scrollRef` of a windowed list. */
  scroller: Readonly<Ref<HTMLElement | undefined>>
  /** Finds an element within this page. */
  find(selector: string): HTMLElement | undefined
  /** After the next render, measured from the page's own corner. */
  boxOf(selector: string): Promise<DOMRect | undefined>
  boxesOf(selector: string): Promise<DOMRect[]>
  scrollTo(to: { top?: number; selector?: string; duration?: number }): void
  /** Returns a function that releases the lock. */
  lockScroll(): () => void
  /** For a back button of the page's own: returns whether an `onSystemBack` hook has handled it. */
  takesBack(): boolean
  startPullDownRefresh(): void
  stopPullDownRefresh(): void
}

export const pageKey: InjectionKey<Page> = Symbol('page')
const commonSetups = new Set<() => void>()
/** The page whose common set-ups run, before it can be injected. */
let beingSetUp: Page | undefined

/** At start: runs in the set-up of every page, before its own. */
export function everyPage(setup: () => void): void {
  commonSetups.add(setup)
}

export function runCommonSetups(page: Page): void {
  beingSetUp = page
  for (const setup of commonSetups) safely(setup)
  beingSetUp = undefined
}

/** Outside the page host (a unit test, a view above the pages) a component is a page of its own. */
function lonePage(): Page {
  const page = makePage('', undefined, undefined, 0)
  page.loaded = true
  onMounted(() => {
    page.shown.value = true
    runHooks(page, 'show')
    runHooks(page, 'ready')
  })
  onBeforeUnmount(() => runHooks(page, 'unload'))
  return page
}

const lonePages = new WeakMap<object, Page>()

function currentPage(): Page {
  const page = beingSetUp ?? (hasInjectionContext() ? inject(pageKey, undefined) : undefined)
  if (page) return page
  const instance = getCurrentInstance()
  if (!instance) throw new Error('Page hooks belong into the set-up of a page or of one of its components.')
  const lone = lonePages.get(instance) ?? lonePage()
  lonePages.set(instance, lone)
  return lone
}

function addHook<N extends keyof Hooks>(name: N, hook: Hooks[N]): Page {
  const page = currentPage()
  const hooks: Hooks[N][] = page.hooks[name]
  hooks.push(hook)
  onScopeDispose(() => void hooks.splice(hooks.indexOf(hook), 1), true)
  return page
}

export function onPageLoad(hook: (query: Query) => void): void {
  const page = currentPage()
  // The host runs it between the page's set-up and its first render; a component mounted later runs it itself.
  if (page.loaded) onBeforeMount(() => void safely(() => hook(page.entry.query)))
  else page.hooks.load.push(hook)
}
export const onPageReady = (hook: () => void): void => void addHook('ready', hook)
export const onPageShow = (hook: () => void): void => void addHook('show', hook)
export const onPageHide = (hook: () => void): void => void addHook('hide', hook)
export const onPageUnload = (hook: () => void): void => void addHook('unload', hook)
export const onPageScroll = (hook: (at: { scrollTop: number }) => void): void => void addHook('scroll', hook)
export const onReachBottom = (hook: () => void): void => void addHook('reachBottom', hook)
/**
 * A hook that returns true handles the back action, and the page stays. The one added last is asked first, but for
 * those marked `isLast`.
 */
export function onSystemBack(hook: () => boolean | void, { isLast = false } = {}): void {
  const { systemBack } = addHook('systemBack', hook).hooks
  if (isLast) systemBack.unshift(systemBack.pop()!)
}
/** The refresh indicator hides when the hook's promise settles. */
export function onPullDownRefresh(hook: () => unknown): void {
  addHook('pullDown', hook).pullable.value = true
}

export function usePage(): ThisPage {
  const page = currentPage()
  const find = (selector: string) => page.frame.value?.querySelector<HTMLElement>(selector) ?? undefined
  const measure = (element: Element) => {
    const box = element.getBoundingClientRect()
    const corner = page.frame.value!.getBoundingClientRect()
    return new DOMRect(box.x - corner.x, box.y - corner.y, box.width, box.height)
  }
  return {
    entry: page.entry,
    options: page.options,
    shown: page.shown,
    opener: page.opener,
    scroller: page.scroller,
    find,
    async boxOf(selector) {
      await nextTick()
      const element = find(selector)
      return element && measure(element)
    },
    async boxesOf(selector) {
      await nextTick()
      return [...(page.frame.value?.querySelectorAll(selector) ?? [])].map(measure)
    },
    scrollTo: to => scrollPage(page, to),
    lockScroll() {
      page.locks.value++
      let free = () => void page.locks.value--
      return () => {
        free()
        free = () => {}
      }
    },
    takesBack: () => takesBack(page),
    startPullDownRefresh: () => refresh(page),
    stopPullDownRefresh: () => void (page.refreshing.value = false),
  }
}
