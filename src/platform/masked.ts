/** The loading view: it covers the page on top while a task runs, below toasts and questions. */
import { watch } from 'vue'
import { layerRoot } from './layers'
import './masked.css'
import { topPage } from './pages/stack'

interface Mask {
  text: string
  page: unknown
  taps?: boolean | 'leave'
  everywhere?: boolean
}
/** Each belongs to a page: when the user leaves it, the next one is not covered. */
const masks = new Set<Mask>()
const waysOut = new Set<{ page: unknown }>()
let view: HTMLElement | undefined

function draw() {
  const isOnTop = ({ page }: { page: unknown }) => page === topPage()
  const here = [...masks].filter(mask => mask.everywhere || isOnTop(mask))
  const covers = here.some(({ taps }) => !taps) && ![...waysOut].some(isOnTop)
  const pages = document.querySelector('.pages')
  pages?.toggleAttribute('inert', covers)
  pages?.classList.toggle(
    'leavable',
    here.some(({ taps }) => taps === 'leave'),
  )
  const mask = here.at(-1)
  if (!mask) {
    view?.remove()
    view = undefined
    return
  }
  if (!view?.isConnected) {
    view = document.createElement('div')
    view.className = 'phone-mask'
    view.setAttribute('role', 'status')
    view.append(document.createElement('i'), document.createElement('span'))
    layerRoot().append(view)
  }
  view.lastElementChild!.textContent = mask.text
}
watch(topPage, draw, { flush: 'post' })

/**
 * Runs a task while the loading view covers the page. It always ends with the task, whatever else is shown meanwhile.
 * With `taps` the page can still be used, as while something loads that nobody has to wait for, or with "leave" only its
 * back button and the tab bar. `everywhere` also covers the pages that the user goes to meanwhile.
 */
export async function masked<T>(
  text: string,
  task: () => T | Promise<T>,
  options: Pick<Mask, 'taps' | 'everywhere'> = {},
): Promise<T> {
  const mask = { text, page: topPage(), ...options }
  masks.add(mask)
  draw()
  try {
    return await task()
  } finally {
    masks.delete(mask)
    draw()
  }
}

/**
 * `masked` for a request that leads to another page or a call. Resolves to undefined when the user has left the page
 * meanwhile.
 */
export async function maskedLookup<T>(task: () => T | Promise<T>, text = '加载中'): Promise<T | undefined> {
  const page = topPage()
  const found = await masked(text, task, { taps: 'leave' })
  return page === topPage() ? found : undefined
}

/** For a save, which locks its form and leaves the way out open: lets taps through until the returned function is called. */
export function keepWayOut(): () => void {
  const way = { page: topPage() }
  waysOut.add(way)
  draw()
  return () => {
    waysOut.delete(way)
    draw()
  }
}

/** For tests. */
export const isMasked = (): boolean => masks.size > 0
