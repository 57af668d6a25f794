/** Every page there is, found by its place: src/qvapp-customer/detail/index.page.vue is qvapp-customer/detail/index. */
import type { Component } from 'vue'
import { PhoneError } from '../phone'
import { splitUrl } from './query'

type Loader = () => Promise<unknown>
export interface PageOptions {
  title?: string
  /** false: the page itself does not scroll, its scroll areas do. */
  scroll?: boolean
  /** px before the end, 50. */
  reachBottom?: number
  /** false: no swipe from the edge (a shell's; a browser's cannot be switched off). */
  swipeBack?: boolean
}
declare module 'vue' {
  interface ComponentCustomOptions {
    page?: PageOptions
  }
}

const loaders = new Map<string, Loader>()
const loaded = new Map<string, Component>()

/** Adds page files by their paths below src. */
export function addPages(files: Record<string, Loader>): void {
  for (const [path, load] of Object.entries(files))
    loaders.set(path.replace(/^.*?\/src\//, '').replace(/\.page\.vue$/, ''), load)
}

let table: Promise<void> | undefined

/** Until this resolves, only the pages given to `addPages` are known. */
export const loadRoutes = (): Promise<void> =>
  (table ??= import('./table').then(
    ({ pageFiles }) => addPages(pageFiles),
    thrown => {
      table = undefined
      throw new PhoneError('failed', `The route table did not load: ${thrown}`, 0, thrown)
    },
  ))

/** Complete on every page but the login and the start page, which must await `loadRoutes` first. */
export const pageRoutes = (): readonly string[] => [...loaders.keys()]
export const isPage = (route: string): boolean => loaders.has(route)

/** Loads the route table if it is needed to tell whether `url` is a page. */
export async function lookUp(url = ''): Promise<void> {
  const { route } = splitUrl(url)
  if (route && !isPage(route)) await loadRoutes()
}

export async function loadCode(route: string): Promise<Component> {
  const known = loaded.get(route)
  if (known) return known
  await lookUp(route)
  try {
    const { default: component } = (await loaders.get(route)!()) as { default: Component }
    loaded.set(route, component)
    return component
  } catch (thrown) {
    throw new PhoneError('failed', `The code of "${route}" did not load: ${thrown}`, 0, thrown)
  }
}

/** Has the code of a page at hand that is likely to open soon. */
export const fetchPage = (url: string): void => void loadCode(splitUrl(url).route).catch(() => {})

export const pageOptions = (component: Component | undefined): PageOptions =>
  (component as { page?: PageOptions } | undefined)?.page ?? {}

/** '' for a route not loaded yet. */
export const titleOf = (route: string): string => pageOptions(loaded.get(route)).title ?? ''
