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
addPages(import.meta.glob(['/src/**/*.page.vue', '!/src/dev/**']))
// Not in the app that is handed out, but in the one that the tests open.
if (import.meta.env.MODE !== 'production') addPages(import.meta.glob('/src/dev/**/*.page.vue'))

export const pageRoutes = (): readonly string[] => [...loaders.keys()]
export const isPage = (route: string): boolean => loaders.has(route)

export async function loadCode(route: string): Promise<Component> {
  const known = loaded.get(route)
  if (known) return known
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
