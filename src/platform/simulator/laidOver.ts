/*
 * Holds the simulated answers to platform calls, keyed by "module.function" as watchPhone looks
 * them up. An entry gets `go`, which runs the real function, followed by the call's arguments, and
 * may leave `go` uncalled. Switches are read from `settings` during the call, so a change counts
 * from the next call on. A call without an entry goes to the real function.
 */
import { ask } from '../dialogs'
import { bluetoothCalls } from '../bluetooth/simulated'
import { pageStack, pageUrl, splitUrl } from '../pages'
import type { AndroidPermission } from '../permissions'
import { PhoneError } from '../phone'
import type { SystemInfo } from '../system'
import { noUpdate } from '../updates'
import { showNotice } from './notice'
import { showPush } from './offered'
import { connection, isOnline, settings } from './state'

/**
 * The loose types let calls with different arguments share one record, so the compiler won't
 * notice an entry whose parameters don't fit its call.
 */
type Over = (go: () => any, ...args: any[]) => unknown

/**
 * Laid over the real answer in system.systemInfo: fields not named here stay as the real function
 * gave them.
 */
const systems = {
  android: {
    platform: 'android',
    system: 'Android 14',
    osVersion: '14',
    romName: '',
    brand: 'Xiaomi',
    model: '23127PN0CC',
  },
  ios: {
    platform: 'ios',
    system: 'iOS 17.5',
    osVersion: '17.5',
    romName: '',
    brand: 'Apple',
    model: 'iPhone',
  },
  harmonyos: {
    platform: 'harmonyos',
    system: 'HarmonyOS 5.0',
    osVersion: '5.0',
    romName: 'HarmonyOS',
    brand: 'HUAWEI',
    model: 'ALN-AL00',
  },
} as const

const permissionNames: Record<string, string> = {
  RECORD_AUDIO: '麦克风',
  CAMERA: '相机',
  ACCESS_FINE_LOCATION: '位置信息',
  BLUETOOTH: '蓝牙',
  BLUETOOTH_ADMIN: '蓝牙',
  WRITE_EXTERNAL_STORAGE: '存储空间',
  POST_NOTIFICATIONS: '通知',
}
/**
 * 'android.permission.CAMERA' is cut to 'CAMERA' and gives 相机. A permission that isn't in the
 * table appears under its full name.
 */
export const permissionName = (permission: string) =>
  permissionNames[permission.split('.').at(-1)!] ?? permission

async function askPerson(permission: AndroidPermission) {
  const agreed = await ask({
    title: `允许使用${permissionName(permission)}？`,
    content: '这是模拟手机的系统提示。',
    confirmText: '允许',
    cancelText: '不允许',
  })
  // Kept, so the next request for this permission is answered from the settings and opens no
  // dialog.
  settings.permissions[permission] = agreed ? 'granted' : 'denied'
  return agreed
}

/**
 * A function, so that each call gets its own error and no rejected promise lies around unhandled.
 */
const offline = () => Promise.reject(new PhoneError('offline', 'request:fail 网络不可用'))
/**
 * Without a network the real request isn't even started.
 */
const request: Over = go => (isOnline() ? go() : offline())

/** Another app comes in front: shown, and kept in the log. */
const jump =
  (title: string): Over =>
  async (_go, target) =>
    showNotice(title, String(target))

/** The conversation of a new message is open. Other pages don't show by themselves what their push tells of. */
function isChatOnShow({ path, p }: Record<string, any>) {
  // Building the address and splitting it again brings the push's parameters into the form that
  // the open page's query has.
  const { route, query } = splitUrl(pageUrl(String(path ?? ''), p ?? {}))
  // Only what the push names is compared: a chat opened with type=C2C and chatId=im_1 matches a
  // push for im_1. A parameter that the open page lacks doesn't count against it, and with no page
  // open the answer is false.
  const top = pageStack().at(-1)
  return (
    route === 'pages/messageChat/index' &&
    top?.route === route &&
    Object.entries(query).every(([key, value]) => (top.query[key] ?? value) === value)
  )
}

/** What a person has switched goes before the browser's own answer. */
export const laidOver: Record<string, Over> = {
  ...bluetoothCalls,
  'system.systemInfo': (go): SystemInfo => ({ ...go(), ...(settings.os && systems[settings.os]) }),
  'system.networkType': go =>
    connection.hotspot
      ? Promise.resolve('wifi')
      : settings.network
        ? Promise.resolve(settings.network)
        : go(),
  'system.canReachInternet': go => (isOnline() ? go() : Promise.resolve(false)),
  'system.isWlanOn': async () => settings.wlan,
  'http.send': request,
  'http.upload': request,
  'http.download': request,
  'http.sendPart': request,
  'permissions.permissionState': (go, name: AndroidPermission) => {
    // No entry means that nobody has switched this permission, which leaves the answer to the real
    // function.
    const state = settings.permissions[name]
    return state ? Promise.resolve(state) : go()
  },
  'permissions.askOne': (go, name: AndroidPermission) => {
    // 'notAsked' differs from having no entry: it opens the simulated dialog, while a missing
    // entry asks the real function. 'granted' and 'denied' are answered without a dialog.
    const state = settings.permissions[name]
    if (!state) return go()
    return state === 'notAsked' ? askPerson(name) : Promise.resolve(state === 'granted')
  },
  'apps.dial': jump('拨打电话'),
  'apps.openUrl': jump('打开其他应用'),
  'apps.openApp': jump('打开其他应用'),
  'push.receivePush': (go, jump, title, text) =>
    document.hidden ? go() : Promise.resolve(isChatOnShow(jump) || showPush(jump, title, text)),
  'updates.checkUpdate': go =>
    settings.update ? Promise.resolve({ ...noUpdate, ...settings.update }) : go(),
}
