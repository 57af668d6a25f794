/**
 * A start of which some code was lost on the way. Browsers don't request it again until the page is reloaded, so the app
 * does that by itself, but never over a recording, nor unasked over anything typed.
 */
import { reportFailure } from '@/platform/app'
import { repairFiles } from '@/platform/appFiles'
import { isSounding } from '@/platform/audio/oneSound'
import { historyFollows, pageStack } from '@/platform/pages'
import { reloadWithoutDialogs } from '@/platform/pages/missingCode'
import { canReachInternet } from '@/platform/system'
import { feature } from './features'
import { jumpIsOpen } from './navigationTarget'
import { getOffLinePushData, setOffLinePushData } from './utils/globalData'
import { getToken } from './utils/store'
import { setOfflinePushListener } from './utils/tim'
import { updateObstacle } from './utils/updateAppUtils'

const reloadMark = 'reloaded-for-code'
const pushKey = 'push-before-reload'

let isIncomplete = false
/** The field in which something was last typed, and the session then: the login's fields belong to no form. */
let typed: { field: Node; session: string } | undefined
/** Since this start. The browser's `userActivation` outlives a reload, and the app would reload without end. */
let isTapped = false

/** Loads parts of the start. A lost one doesn't hold up the others. */
export const loadParts = (parts: (() => Promise<unknown>)[]) =>
  Promise.all(
    parts.map(part =>
      part().catch(thrown => {
        isIncomplete = true
        reportFailure(thrown)
      }),
    ),
  )

async function hasEntered() {
  // The code of the forms may be what is missing.
  const hasInput = await feature('forms')
    ?.hasInput()
    .catch(() => false)
  return hasInput || (typed?.session === getToken() && typed.field.isConnected)
}

/**
 * Returns whether it reloads. `isAsked`: something that the user has tapped needs the missing code. Otherwise it reloads
 * only once, and not while something plays.
 */
export async function reloadIfIncomplete(isAsked = false): Promise<boolean> {
  if (!isIncomplete || !(await canReachInternet())) return false
  repairFiles()
  if (!isAsked && sessionStorage.getItem(reloadMark)) return false
  // WebKit keeps the failure of a preloaded file beyond a reload, until something else requests the file.
  const preloads = document.head.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload]')
  await Promise.allSettled(Array.from(preloads, ({ href }) => fetch(href)))
  // A push or a link may be opening its page, and the next one may follow.
  let jump: Promise<unknown> | undefined
  while (jump !== jumpIsOpen()) {
    jump = jumpIsOpen()
    await jump
    await historyFollows()
  }
  // Without the dialogs' code only the browser itself can ask.
  const mayLose = () => isAsked && confirm('页面加载失败，需要重新载入。已填写的内容将丢失。')
  const isEntered = await hasEntered()
  if (updateObstacle() || (!isAsked && isSounding()) || (isEntered && !mayLose())) return false
  sessionStorage.setItem(reloadMark, '1')
  // What waits to be opened is in memory, or still with the phone.
  if (!pageStack().length) setOfflinePushListener(setOffLinePushData)
  const push = getOffLinePushData()
  if (push.code) sessionStorage.setItem(pushKey, JSON.stringify(push))
  location.reload()
  return true
}

/** Call it before anything loads. */
export function watchStart(): void {
  addEventListener('input', ({ target }) => (typed = { field: target as Node, session: getToken() }), true)
  addEventListener('pointerdown', () => (isTapped = true), true)
  reloadWithoutDialogs(() => reloadIfIncomplete(isTapped))
}

/** Takes over the push that waited when the app reloaded. */
export function takeOverPush(): void {
  const push = sessionStorage.getItem(pushKey)
  if (push) setOffLinePushData(JSON.parse(push))
  sessionStorage.removeItem(pushKey)
}

/** Everything has loaded, so a later loss may reload again. */
export function confirmParts(): void {
  if (!isIncomplete) sessionStorage.removeItem(reloadMark)
}
