import { phoneFacts } from '../storage'
import { systemInfo } from '../system'

type Answer = (value: any) => void
type Plugin = Record<string, (...args: any[]) => any>

const deviceId = () => `push-${systemInfo().deviceId.slice(0, 16)}`

/** Hears the notifications that the simulated phone shows and the user taps. */
const opened = new Set<Answer>()

/** Every other operation of such a plug-in answers that it went well. */
function plugin(operations: Plugin): Plugin {
  const rest = (...args: unknown[]) => {
    const answer = args.at(-1)
    if (typeof answer === 'function') answer({ code: 0 })
  }
  return new Proxy(operations, {
    get: (known, name) => (name === 'then' ? undefined : (known[name as string] ?? rest)),
  })
}

const plugins: Record<string, Plugin> = {
  'Aliyun-Push': plugin({
    /** Android: every event goes to the first function. */
    registerPush(hear: Answer) {
      opened.add(jump =>
        hear({
          event: 'onNotificationOpened',
          data: { extraStr: JSON.stringify({ appJumpUrl: jump.url ?? jump.path, sendId: jump.sendId }) },
        }),
      )
      setTimeout(hear, 50, { event: 'registerPush', data: { deviceId: deviceId() } })
    },
    /** iOS: a function for each kind of event. */
    onNotificationOpened(hear: Answer) {
      opened.add(jump =>
        hear({ data: { userInfo: { appJumpUrl: jump.url ?? jump.path, sendId: jump.sendId } } }),
      )
    },
    getDeviceId: (answer: Answer) => answer({ code: 'success', deviceId: deviceId(), data: deviceId() }),
    setBadgeNum: (count: number) => phoneFacts.set('pushBadge', count),
  }),
  'Aliyun-Push-NotificationChannel': plugin({}),
  'JG-JPush': plugin({
    getRegistrationID: (answer: Answer) => answer({ code: 0, registerID: deviceId() }),
    addNotificationListener(hear: Answer) {
      opened.add(jump =>
        hear({
          notificationEventType: 'notificationOpened',
          extras: { appJumpPath: jump.url ?? jump.path, sendId: jump.sendId },
        }),
      )
    },
  }),
}

export const pushPlugin = (id: string) => plugins[id] ?? null
export const tapInPlugins = (jump: Record<string, unknown>) => opened.forEach(hear => hear(jump))
