/**
 * A phone runs the app once. A browser can open it in two windows, which would both send the same recordings: so
 * the newest window has the app, and the older one rests until somebody wants it back. One that records keeps the app.
 * Until somebody signs in, any number of windows may show shared links.
 */
import { phoneName } from './phone'
import { isRecording } from './recording'

const name = `app-window${phoneName && `.${phoneName}`}`
const patience = 1000

/** Without any storage there is nothing that two windows could share. */
const canStore = () => {
  try {
    return Boolean(localStorage && sessionStorage)
  } catch {
    return false
  }
}

type Reason = 'elsewhere' | 'recording'

function rest(reason: Reason) {
  sessionStorage.setItem(name, reason)
  // The page's end hides the app, which saves what has to be saved, and stops all that runs in it.
  location.reload()
}

/** Waits until the window before this one has let go. */
function waitForTurn(): Promise<void> {
  if (!navigator.locks) return Promise.resolve()
  return new Promise(resolve => {
    let isMine = false
    const hold = () => {
      isMine = true
      resolve()
      return new Promise<never>(() => {})
    }
    navigator.locks.request(name, { signal: AbortSignal.timeout(patience) }, hold).catch(() => {
      if (!isMine) navigator.locks.request(name, { steal: true }, hold).catch(() => {})
    })
  })
}

/** A mark in the storage that all windows share: without one there is nobody to wait for. */
function leaveMark(): boolean {
  const mine = String(Math.random())
  const isAlone = !localStorage.getItem(name)
  try {
    localStorage.setItem(name, mine)
  } catch {
    // The storage is full, so another window may have no mark either.
    return false
  }
  addEventListener('pagehide', () => {
    if (localStorage.getItem(name) === mine) localStorage.removeItem(name)
  })
  return isAlone
}

let since = 0
/** Missing where the storage isn't shared with any other window. */
let others: BroadcastChannel | undefined

/** Makes all other windows rest. Call it when a session begins, because they would share it. */
export async function claimApp(): Promise<void> {
  if (!others) return
  since = Date.now() + Math.random()
  others.postMessage(since)
  const turn = waitForTurn()
  if (!leaveMark()) await turn
}

/** Returns why this window has to rest, or nothing when it may start. */
export async function takeApp(isSignedIn: boolean): Promise<Reason | undefined> {
  if (window.top !== window || !canStore()) return undefined
  const reason = sessionStorage.getItem(name) as Reason | null
  if (reason) {
    sessionStorage.removeItem(name)
    return reason
  }
  others = new BroadcastChannel(name)
  others.onmessage = ({ data }) => {
    // The answer of a window that was asleep comes late, when this one may record too.
    if (data === 'recording') return void (isRecording() || rest(data))
    if (data < since) return
    if (!isRecording()) return rest('elsewhere')
    others?.postMessage('recording')
    // The newer window has replaced the mark.
    leaveMark()
  }
  if (isSignedIn) await claimApp()
  return undefined
}
