/** How the pages begin, and how they follow the browser's own moves. */
import { ref } from 'vue'
import { firstPageIsThere, followApp, launchText, reportFailure, whenQuiet } from '../app'
import { closeTopLayer } from '../layers'
import { PhoneError } from '../phone'
import { arrive, codeOf, type Arrived } from './changes'
import { askGuards } from './guards'
import { addressUrl, leaveApp, listenToBrowser, savedPages, startHistory, type BrowserMove } from './history'
import { watchMissingCode } from './missingCode'
import { goDown, pressTurn, relaunch, turn } from './moves'
import { splitUrl } from './query'
import { fetchPage, isPage, lookUp, pageOptions } from './routes'
import { hideApp, makePage, showApp, stack, takesBack, topPage } from './stack'
import { layStack } from './transitions'

const here = async (): Promise<Arrived> => ({ ok: true, page: topPage()!.entry })

/** true: an open view or the page itself has taken the press. */
function isTaken(): boolean {
  const page = topPage()
  return closeTopLayer() || (!!page && takesBack(page))
}

/** The back button, the back key and the swipe. */
async function pressBack(steps: number, drawn: boolean): Promise<Arrived> {
  if (isTaken()) throw new PhoneError('refused', 'navigateBack:fail taken by the page')
  if (stack.length > 1) return goDown(steps, { animation: drawn ? 'none' : 'slide' })
  askGuards({ name: 'navigateBack', delta: 1 })
  leaveApp()
  return here()
}

async function followBrowser(move: BrowserMove): Promise<void> {
  if ('typed' in move) await lookUp(move.typed).catch(reportFailure)
  if ('typed' in move && isPage(splitUrl(move.typed).route)) void relaunch(move.typed, { isLink: true })
  else if ('steps' in move && move.steps > 0) void pressTurn(() => pressBack(move.steps, move.drawn))
  // Forward, where a closed page is gone, or an address without a page: the browser comes back to what is shown.
  else void turn(here)
}

/** Nothing could be shown at all. */
export const isStuck = ref(false)

async function begin(pages: Way): Promise<void> {
  const component = await codeOf(pages.at(-1)![1])
  const made = pages.map(([id, url]) => makePage(url, undefined, undefined, id))
  const top = made.at(-1)!
  top.component = component
  top.options = pageOptions(component)
  stack.splice(0, stack.length, ...made)
}

type Way = [id: number | undefined, url: string][]

/** The pages that a reload brings back, or the page of a link. */
async function wayOfAddress(): Promise<Way> {
  // What a launch text asks for is opened by the flow behind the first page.
  if (launchText()) return []
  const linked: Way = [[undefined, addressUrl()]]
  for (const way of [savedPages(), linked] as Way[]) {
    const isLookedUp = await Promise.all(way.map(([, url]) => lookUp(url))).then(() => true, reportFailure)
    // Without the route table, any route may be a page's.
    const pages = way.filter(([, url]) => !isLookedUp || isPage(splitUrl(url).route))
    if (pages.length) return pages
  }
  return []
}

/** Asks for the code of the page that comes first, while the app is still being put together. */
export async function fetchFirstPage(firstUrl: string): Promise<void> {
  fetchPage((await wayOfAddress()).at(-1)?.[1] ?? firstUrl)
}

/**
 * Opens the pages of the address unless `ignores` its bottom page, else the first of `firstUrls` whose code loads.
 * If the address names a page, the last of them, which may be the login, is left out.
 * Returns that URL, or nothing when the address decided.
 */
export async function startPages(
  firstUrls: string[],
  ignores: (url: string) => boolean,
): Promise<string | undefined> {
  watchMissingCode()
  isStuck.value = false
  const address = addressUrl()
  const addressed = await wayOfAddress()
  const others = firstUrls.map((url): Way => [[undefined, url]])
  const isAddressed = addressed.length && !ignores(addressed[0][1])
  const ways = isAddressed ? [addressed, ...others.slice(0, -1)] : others
  for (const pages of ways) {
    try {
      await begin(pages)
      // A back press while the code was loading has moved the browser to another page.
      if (addressUrl() !== address) return await startPages(firstUrls, ignores)
      listenToBrowser(move => void followBrowser(move))
      followApp({ show: showApp, hide: hideApp })
      await arrive(topPage()!, layStack)
      firstPageIsThere()
      void whenQuiet().then(startHistory)
      // What this tap opens can be closed by a back press at once.
      addEventListener('pointerdown', startHistory, { once: true, capture: true })
      return pages === addressed ? undefined : pages[0][1]
    } catch (thrown) {
      reportFailure(thrown)
    }
  }
  isStuck.value = true
}
