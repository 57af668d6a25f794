/** What the moves do to the stack, in the order in which the pages' hooks run. */
import { nextTick, ref, type Component } from 'vue'
import { makeChannel, type Channel } from './channel'
import { pushEntry } from './history'
import { splitUrl } from './query'
import { loadCode, pageOptions } from './routes'
import { hidePage, makePage, showPage, stack, topPage, unloadPage, type Page, type PageEntry } from './stack'
import { endTransition, layStack, planSlideOut, slideIn, type MoveOptions } from './transitions'

export interface OpenOptions extends MoveOptions {
  /** Hears the opened page. Without it there is no channel between the two. */
  on?: Record<string, (payload: any) => void>
  /** See `Move`. */
  isLink?: boolean
}
export interface Arrived {
  ok: true
  page: PageEntry
  channel?: Channel
}

/** The code of a page is on its way for longer than a moment. */
export const isWaiting = ref(false)

const preparations: { has(route: string): boolean; prepare(url: string): Promise<void> }[] = []

/** `prepare` is awaited before any of these pages is made, however it is reached: by a move, a link or a reload. */
export function preparePages(has: (route: string) => boolean, prepare: (url: string) => Promise<void>): void {
  preparations.push({ has, prepare })
}

/** Says so at the top of the page when it takes longer than a moment. */
export async function awaited<T>(code: Promise<T>): Promise<T> {
  const slow = setTimeout(() => (isWaiting.value = true), 300)
  try {
    return await code
  } finally {
    clearTimeout(slow)
    isWaiting.value = false
  }
}

export async function codeOf(url: string): Promise<Component> {
  const { route } = splitUrl(url)
  const preparing = preparations.filter(({ has }) => has(route)).map(({ prepare }) => prepare(url))
  const [component] = await awaited(Promise.all([loadCode(route), ...preparing]))
  return component
}

/** The first render, then the first show. */
export async function arrive(page: Page, settle: () => void): Promise<void> {
  await nextTick()
  settle()
  showPage(page)
}

/** Puts a page on top. */
export async function open(url: string, { on, ...options }: OpenOptions): Promise<Arrived> {
  const component = await codeOf(url)
  const below = topPage()
  const [channel, opener] = on ? makeChannel(on) : []
  const page = makePage(url, component, opener)
  endTransition()
  hidePage(below)
  stack.push(page)
  pushEntry()
  await arrive(page, () => slideIn(page, below, options))
  return { ok: true, page: page.entry, channel }
}

/** The new page takes the place of the `count` pages on top. */
export async function replace(url: string, count: number): Promise<Arrived> {
  const component = await codeOf(url)
  endTransition()
  for (const page of stack.slice(-count).reverse()) unloadPage(page)
  const page = makePage(url, component)
  stack.splice(Math.max(0, stack.length - count), count, page)
  await arrive(page, layStack)
  return { ok: true, page: page.entry }
}

/** Closes the `count` pages on top. */
export async function close(count: number, options: MoveOptions): Promise<Arrived> {
  const target = stack.at(-1 - count)!
  // After a reload the pages below have not been made yet.
  const component = target.component ?? (await codeOf(target.entry.url))
  planSlideOut(topPage()!, options)
  for (const page of stack.slice(-count).reverse()) unloadPage(page)
  target.component = component
  target.options = pageOptions(component)
  stack.splice(-count)
  await arrive(target, layStack)
  return { ok: true, page: target.entry }
}

/** Back to the tab's page when it is there, else a fresh stack with it. */
export async function showTab(url: string): Promise<Arrived> {
  const { route } = splitUrl(url)
  const above = [...stack].reverse().findIndex(page => page.entry.route === route)
  if (above === 0) return { ok: true, page: topPage()!.entry }
  return above > 0 ? close(above, { animation: 'none' }) : replace(url, Infinity)
}
