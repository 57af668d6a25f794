/** Push notifications of the standalone module. Inside the app, the app's own push serves. */
import { logNote, reportError } from '@/platform/log'
import { pushPlugin } from '@/platform/push'
import { systemInfo } from '@/platform/system'
import { pushDeviceApi } from '../api/device'
import { handlePushClick } from './pushJump'
import { getAuthConfig, subAppSlots } from './storage'

type Plugin = NonNullable<ReturnType<typeof pushPlugin>>

/**
 * Kept from the first successful lookup on. While it is null, the registration id comes from the
 * stored slot and badges are refused.
 */
let plugin: Plugin | null = null
const isIos = () => systemInfo().platform === 'ios'

/**
 * Resolves to an empty text for a failed answer or a missing id. The caller decides what that
 * means: `registerOnIos` throws, `getAliyunRegistrationId` passes it on.
 */
const askDeviceId = (push: Plugin) =>
  new Promise<string>(resolve =>
    push.getDeviceId((answer: any) => resolve(answer?.code === 'success' ? (answer.deviceId ?? '') : '')),
  )

async function registerOnIos(push: Plugin): Promise<string> {
  push.onNotification?.(() => logNote('push notification received'))
  // Attached before the id is awaited, so it is in place even when no id comes.
  push.onNotificationOpened(
    ({ data }: any) => void handlePushClick(data?.userInfo?.appJumpUrl, data?.userInfo?.sendId),
  )
  const deviceId = await askDeviceId(push)
  if (!deviceId) throw new Error('iOS获取设备ID失败')
  push.showNoticeWhenForeground?.({ enable: true })
  return deviceId
}

/**
 * The extras arrive as JSON text. Missing or malformed text is reported and not thrown, since this
 * runs inside the plug-in's callback.
 */
function openAndroidNotification(extraStr: string) {
  try {
    const { appJumpUrl, sendId } = JSON.parse(extraStr)
    void handlePushClick(appJumpUrl, sendId)
  } catch (error) {
    reportError('unreadable notification', error)
  }
}

async function registerOnAndroid(push: Plugin): Promise<string> {
  // A missing or throwing channel plug-in is only reported, and the registration goes on. A throw
  // inside the executor becomes a rejection, so both cases reach the same `catch`.
  await new Promise(resolve => {
    const channels = pushPlugin('Aliyun-Push-NotificationChannel')
    if (!channels) throw new Error('no channel plug-in')
    channels.createChannel({ id: 'default', name: '默认', desc: '默认', importance: 3 }, resolve)
  }).catch(error => reportError('notification channel', error))
  // The same callback goes on receiving events after the registration.
  return new Promise((resolve, reject) =>
    push.registerPush(
      ({ event, data }: any) => {
        if (event === 'onNotificationOpened') openAndroidNotification(data?.extraStr)
        // Of the events, only `registerPush` settles the promise: with the id, or with an error
        // when the id is missing.
        if (event !== 'registerPush') return
        if (data?.deviceId) resolve(data.deviceId)
        else reject(new Error('Android阿里云推送注册成功但未获取到 deviceId'))
      },
      (error?: Error) => reject(new Error(error?.message || 'Android registration failed')),
    ),
  )
}

/** Resolves to the device's registration id; rejects when the service does not start. */
async function initAliyunPush(): Promise<string> {
  plugin ??= pushPlugin('Aliyun-Push')
  if (!plugin) throw new Error('阿里云推送插件初始化失败')
  const platform = isIos() ? 'ios' : 'android'
  const deviceId = await (isIos() ? registerOnIos : registerOnAndroid)(plugin)
  // Filled only after the registration has succeeded; a failure leaves the slot as it was.
  subAppSlots.aliyunRegistration = {
    isRegistered: true,
    registerID: deviceId,
    deviceId,
    service: 'aliyun',
    platform,
  }
  return deviceId
}

/**
 * Failures are reported here and not passed on, so the promise does not tell a caller whether the
 * registration worked.
 */
export async function startAliyunPushService(): Promise<void> {
  try {
    const registrationId = await initAliyunPush()
    // The backend hears of the device only when a user is signed in. Without one, the id still
    // stays in the slot.
    if (getAuthConfig().user) await pushDeviceApi.jiguangDeviceOnline({ registrationId })
  } catch (error) {
    reportError('push service', error)
  }
}

/** Empty for a device that is not registered. */
export const getAliyunRegistrationId = async (): Promise<string> =>
  plugin ? askDeviceId(plugin).catch(() => '') : (subAppSlots.aliyunRegistration?.registerID ?? '')

/**
 * False means that no badge was set: not on iOS, no plug-in yet, or a plug-in that threw. Without
 * a count the badge is set to 0.
 */
export function setAliyunBadge(count = 0): boolean {
  if (!plugin || !isIos()) return false
  try {
    plugin.syncBadgeNum?.(count)
    plugin.setBadgeNum(count)
    return true
  } catch (error) {
    reportError('push badge', error)
    return false
  }
}
