/** The second push vendor, for a shell that carries its plug-in instead. No launch hook starts it. */
import { JPushWrapper } from './jpushWrapper'
import { handlePushClick } from './pushJump'
import { subAppSlots } from './storage'

let instance: JPushWrapper | undefined
const jpush = () => (instance ??= new JPushWrapper())

/** Resolves to the registration id, empty when there is none. */
export async function startJPush(): Promise<string> {
  if (!jpush().isAppPlatform) return ''
  await jpush().call('initJPushService')
  const { code, registerID } = await jpush().call<{ code: number; registerID: string }>('getRegistrationID')
  if (code !== 0) return ''
  await jpush().call('setAlias', { alias: registerID, sequence: Date.now() })
  subAppSlots.jpushRegistration = { code, registerID }
  return registerID
}

export async function startJGMsg(): Promise<void> {
  if (!(await startJPush())) return
  jpush().addNotificationListener(({ notificationEventType, extras }) => {
    if (notificationEventType === 'notificationOpened')
      void handlePushClick(extras?.appJumpPath, extras?.sendId)
  })
}
