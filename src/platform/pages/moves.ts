/** The five moves. They never throw, and they take turns. */
import { reportFailure } from '../app'
import { reportError } from '../log'
import { asPhoneError, facility, PhoneError } from '../phone'
import { awaited, close, open, replace, showTab, type Arrived, type OpenOptions } from './changes'
import { admit, tellGuards, type Move } from './guards'
import { followStack } from './history'
import { explainMissingCode } from './missingCode'
import { splitUrl } from './query'
import { lookUp } from './routes'
import { stack, topPage } from './stack'
import type { MoveOptions } from './transitions'

export type Moved = Arrived | { ok: false; error: PhoneError }

let last: Promise<unknown> = Promise.resolve()
/** Back presses that wait for their turn: the browser has gone ahead of the stack. */
let pressed = 0

function queue(first: () => unknown, work: () => Promise<Arrived>): Promise<Moved> {
  latest = undefined
  const answer = last
    .then(first)
    .then(work)
    .catch((thrown: unknown): Moved => {
      if (!(thrown instanceof PhoneError)) reportFailure(thrown)
      return { ok: false, error: asPhoneError(thrown) }
    })
  last = answer.then(() => (pressed ? undefined : followStack())).catch(reportFailure)
  return answer
}

/** Resolves when the browser's history has followed the last move: a reload before that loses the pages. */
export const historyFollows = (): Promise<unknown> => last

/** The browser shows the entry of the top page before the work begins, and again after it. */
export const turn = (work: () => Promise<Arrived>): Promise<Moved> =>
  // The route table may still be on its way, too.
  queue(
    () => followStack({ again: true }),
    () => awaited(work()),
  )

/** For a back press, after which the browser is already where the stack will be. */
export function pressTurn(work: () => Promise<Arrived>): Promise<Moved> {
  pressed++
  return queue(() => void pressed--, work)
}

/** When the move is refused or the page's code does not load, nothing has changed and no hook has run. */
async function guarded(move: Move, work: () => Promise<Arrived>): Promise<Arrived> {
  await lookUp(move.url)
  admit(move)
  const arrived = await work()
  tellGuards(move)
  return arrived
}

/** Says why a page did not open. A guard that refuses a move gives its own reason. */
async function explain(moved: Moved): Promise<void> {
  if (moved.ok) return
  if (moved.error.reason === 'failed') explainMissingCode({ isPage: true })
  else if (moved.error.reason === 'notFound') (await import('../dialogs')).showToast('该功能暂未开放')
}

let latest: { key: string; answer: Promise<Moved> } | undefined
const doubleTap = 300

/** A double tap asks twice: the second joins the first, also when the page has opened a moment ago. */
function moveTo(move: Move, start: () => Promise<Moved>): Promise<Moved> {
  const key = `${move.name} ${move.url}`
  if (latest?.key === key) return latest.answer
  const answer = start()
  const mine = (latest = { key, answer })
  void answer.then(moved => {
    void explain(moved)
    const forget = () => {
      if (latest === mine) latest = undefined
    }
    if (moved.ok && move.name === 'navigateTo') setTimeout(forget, doubleTap)
    else forget()
  })
  return answer
}

export interface TabBar {
  has(route: string): boolean
  switchTo(url: string): Promise<void>
  show(): void
  hide(): void
}
let tabBar: TabBar | undefined

export function useTabBar(bar: TabBar): void {
  tabBar = bar
}
export const showTabBar = (): void => tabBar?.show()
export const hideTabBar = (): void => tabBar?.hide()

async function toTab(move: Move, url: string): Promise<Moved> {
  const bar = tabBar?.has(splitUrl(url).route) ? tabBar : undefined
  if (!bar) return turn(() => guarded(move, () => showTab(url)))
  const here = async (): Promise<Arrived> => ({ ok: true, page: topPage()!.entry })
  const admitted = await turn(() => lookUp(url).then(() => (admit(move), here())))
  if (!admitted.ok) return admitted
  try {
    // The tab bar navigates by itself, so its moves queue up as well.
    await bar.switchTo(url)
  } catch (thrown) {
    reportError('The tab bar did not switch', thrown)
    const moved = await turn(() => showTab(url))
    if (!moved.ok) return moved
  }
  tellGuards(move)
  return here()
}

const moves = facility('pages', {
  openPage(url: string, options: OpenOptions = {}): Promise<Moved> {
    const move: Move = { name: 'navigateTo', url, isLink: options.isLink }
    return moveTo(move, () => turn(() => guarded(move, () => open(url, options))))
  },
  replacePage(url: string, { isLink }: Pick<Move, 'isLink'> = {}): Promise<Moved> {
    const move: Move = { name: 'redirectTo', url, isLink }
    return moveTo(move, () => turn(() => guarded(move, () => replace(url, 1))))
  },
  switchTab(url: string): Promise<Moved> {
    const move: Move = { name: 'switchTab', url }
    return moveTo(move, () => toTab(move, url))
  },
  async goBack(pages = 1, options: MoveOptions = {}): Promise<Moved> {
    const moved = await turn(() => goDown(pages, options))
    if (!moved.ok && moved.error.reason === 'failed') void explain(moved)
    return moved
  },
  relaunch(url: string, { isLink }: Pick<Move, 'isLink'> = {}): Promise<Moved> {
    const move: Move = { name: 'reLaunch', url, isLink }
    return moveTo(move, () => turn(() => guarded(move, () => replace(url, Infinity))))
  },
})
export const { openPage, replacePage, switchTab, goBack, relaunch } = moves

export function goDown(pages: number, options: MoveOptions): Promise<Arrived> {
  const delta = Math.max(1, Math.floor(pages) || 1)
  return guarded({ name: 'navigateBack', delta }, () => close(Math.min(delta, stack.length - 1), options))
}
