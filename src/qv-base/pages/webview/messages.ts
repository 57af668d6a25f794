/** What the app and an embedded page say to each other. */
import { logNote, reportError } from '@/platform/log'
import { screenInfo } from '@/platform/screen'
import { isRecord } from '@/utils/looseFields'

export interface WebPageMessage {
  action: string
  payload: Record<string, any>
}

export interface SafeAreaPayload {
  top: number
  bottom: number
  left: number
  right: number
  statusBarHeight: number
  /** 44 with the navigation bar. */
  navHeight: number
  timestamp: number
}

/** A record, a JSON text or the mere name of an action; of a list the first element. */
export function readMessage(data: unknown): WebPageMessage | undefined {
  let message = Array.isArray(data) ? data[0] : data
  if (typeof message === 'string') {
    const text = message.trim()
    if (!text) return undefined
    try {
      message = JSON.parse(text)
    } catch {
      message = { action: text }
    }
  }
  if (!isRecord(message)) return undefined
  const payload = isRecord(message.payload) ? message.payload : message
  return { action: String(message.action ?? ''), payload }
}

export function safeAreaPayload(hasNav: boolean): SafeAreaPayload {
  const { safeAreaInsets, statusBarHeight = 0 } = screenInfo()
  const { top = 0, bottom = 0, left = 0, right = 0 } = safeAreaInsets ?? {}
  return {
    top: top || statusBarHeight,
    bottom,
    left,
    right,
    statusBarHeight,
    navHeight: hasNav ? 44 : 0,
    timestamp: Date.now(),
  }
}

/** Sends the screen's edges as a pair; what comes too early waits for the page, in order. */
export function createSafeAreaSender(post: (message: WebPageMessage) => boolean, hasNav: () => boolean) {
  const pending: WebPageMessage[] = []
  let isReady = false

  function deliver(message: WebPageMessage) {
    try {
      return post(message)
    } catch (error) {
      reportError('web page message', error)
      return false
    }
  }

  function send() {
    const payload = safeAreaPayload(hasNav())
    for (const action of ['safeAreaResponse', 'qvSafeArea']) {
      const message = { action, payload }
      if (deliver(message)) continue
      if (isReady) logNote('web page message not delivered', action)
      else pending.push(message)
    }
  }

  return {
    send,
    /** The web page has loaded, for the first time or again. */
    loaded() {
      isReady = true
      const waiting = pending.splice(0)
      if (waiting.length) waiting.forEach(deliver)
      else send()
    },
  }
}
