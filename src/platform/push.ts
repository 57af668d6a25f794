import { facility, PhoneError } from './phone'

export interface PushTap {
  code: '0'
  /** The JSON text of a jump: outside input. */
  data: { notification: string }
}

export type PushPlugin = Record<string, (...args: any[]) => any>

let listener: ((tap: PushTap) => void) | undefined
const waiting: PushTap[] = []

/** A notification was tapped. Without a listener yet, the tap waits for it. */
export function tapPush(jump: Record<string, unknown>): void {
  const tap: PushTap = { code: '0', data: { notification: JSON.stringify(jump) } }
  if (listener) listener(tap)
  else waiting.push(tap)
}

const push = facility('push', {
  /** One listener, from launch on. */
  onPushTapped(hear: (tap: PushTap) => void): void {
    listener = hear
    for (const tap of waiting.splice(0)) hear(tap)
  },

  /** A push has come: while the app is hidden, the browser shows it where that is allowed. */
  async receivePush(jump: Record<string, unknown>, title: string, text = ''): Promise<void> {
    if (!document.hidden) return
    if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return
    try {
      const notification = new Notification(title, { body: text })
      notification.onclick = () => {
        window.focus()
        notification.close()
        tapPush(jump)
      }
    } catch {
      // Some phones' browsers show notifications only for a service worker.
    }
  },

  pushPlugin(_id: string): PushPlugin | null {
    throw new PhoneError('notAvailable', '浏览器没有推送插件')
  },
})

export const { onPushTapped, receivePush } = push
/** A maker's plug-in; null where there is none. */
export function pushPlugin(id: string): PushPlugin | null {
  try {
    return push.pushPlugin(id)
  } catch {
    return null
  }
}
