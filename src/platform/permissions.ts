/*
 * Tells whether a permission is granted and raises the browser's question for it, going by
 * Android's names. `askPermissions` looks up each state first, asks one by one where the answer is
 * still open, and sorts the names into three lists while the watchers hear of each step. The steps
 * call each other through the facility object, so a shell can replace one of them and leave the
 * rest to the browser.
 */
import { facility, inShell, PhoneError } from './phone'

export type AndroidPermission =
  `android.permission.${'RECORD_AUDIO' | 'CAMERA' | 'ACCESS_FINE_LOCATION' | 'BLUETOOTH' | 'BLUETOOTH_ADMIN' | 'WRITE_EXTERNAL_STORAGE' | 'POST_NOTIFICATIONS'}`
/**
 * `unknown` is no refusal: `askPermissions` goes on to ask, just as for `notAsked`.
 */
export type GrantState = 'granted' | 'denied' | 'notAsked' | 'unknown'
interface PermissionWatch {
  /** Is about to ask. */
  request(names: AndroidPermission[]): void
  /** The system's question is up. */
  confirm(names: AndroidPermission[]): void
  /**
   * Follows each `request`, also when asking has thrown, so a banner can rely on it to close.
   */
  complete(names: AndroidPermission[]): void
}

/**
 * This reason passes through `askOne` as an error, where other failures become a plain "no".
 */
const lacking = () => new PhoneError('notAvailable', '当前浏览器不支持该权限')

/** Why the microphone and the camera cannot work whatever the user allows; '' when nothing is in the way. */
export const mediaObstacle = (): string =>
  !inShell && globalThis.isSecureContext === false
    ? '当前地址不是 HTTPS，浏览器不允许使用麦克风和相机，请改用 HTTPS 地址打开'
    : ''

export function requireSecureContext(): void {
  if (mediaObstacle()) throw new PhoneError('notAvailable', mediaObstacle())
}

const isMedia = (name: AndroidPermission) => /\.(RECORD_AUDIO|CAMERA)$/.test(name)

/**
 * The stream is opened only to raise the question. Its tracks are stopped at once, or the device
 * would stay in use.
 */
async function openMedia(wanted: MediaStreamConstraints) {
  if (!navigator.mediaDevices?.getUserMedia) throw lacking()
  try {
    const stream = await navigator.mediaDevices.getUserMedia(wanted)
    stream.getTracks().forEach(track => track.stop())
  } catch (thrown) {
    // Without such a device there is nothing to forbid.
    if ((thrown as Error).name !== 'NotFoundError') throw thrown
  }
}

/**
 * Only a refusal rejects. A timeout or a position that can't be found still means that the user
 * allowed it.
 */
function locate() {
  if (!navigator.geolocation) throw lacking()
  return new Promise<void>((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(
      () => resolve(),
      error => (error.code === error.PERMISSION_DENIED ? reject(error) : resolve()),
      { timeout: 10_000 },
    ),
  )
}

async function allowNotifications() {
  if (typeof Notification === 'undefined') throw lacking()
  // A question closed without an answer gives `default`, which counts as denied here too.
  if ((await Notification.requestPermission()) !== 'granted') throw new PhoneError('denied', '通知权限未开启')
}

function findBluetooth() {
  if (!('bluetooth' in navigator)) throw lacking()
}

/** The browser's name of a permission, and what makes it ask. Without a name it is always granted. */
const inBrowser: Record<string, { name?: string; ask(): unknown }> = {
  RECORD_AUDIO: { name: 'microphone', ask: () => openMedia({ audio: true }) },
  CAMERA: { name: 'camera', ask: () => openMedia({ video: true }) },
  ACCESS_FINE_LOCATION: { name: 'geolocation', ask: locate },
  POST_NOTIFICATIONS: { name: 'notifications', ask: allowNotifications },
  BLUETOOTH: { ask: findBluetooth },
  BLUETOOTH_ADMIN: { ask: findBluetooth },
  WRITE_EXTERNAL_STORAGE: { ask() {} },
}
const states: Record<PermissionState, GrantState> = {
  granted: 'granted',
  denied: 'denied',
  prompt: 'notAsked',
}
/**
 * `android.permission.CAMERA` gives the entry `CAMERA`. A name outside the table gives undefined
 * at run time, which the callers allow for.
 */
const entryOf = (permission: AndroidPermission) => inBrowser[permission.split('.').at(-1)!]

const watches = new Set<PermissionWatch>()
const tell = (step: keyof PermissionWatch, names: AndroidPermission[]) =>
  watches.forEach(watch => watch[step](names))

const permissions = facility('permissions', {
  /** Never shows a question. */
  async permissionState(name: AndroidPermission): Promise<GrantState> {
    const browserName = entryOf(name)?.name
    if (!browserName) return entryOf(name) ? 'granted' : 'unknown'
    // Browsers report "denied" over plain HTTP, though no setting can change that.
    if (isMedia(name) && mediaObstacle()) return 'unknown'
    try {
      return states[(await navigator.permissions.query({ name: browserName as PermissionName })).state]
    } catch {
      // A browser without this interface, or one that doesn't know the name, throws here; asking
      // is then the way to find out.
      return 'unknown'
    }
  },

  /** One permission, with the system's question where it has not been answered yet. */
  async askOne(name: AndroidPermission): Promise<boolean> {
    try {
      // A name without an entry has nothing to ask and counts as granted.
      await entryOf(name)?.ask()
      return true
    } catch (thrown) {
      // Ends the whole `askPermissions` call, so the caller gets this error and none of the lists.
      if (thrown instanceof PhoneError && thrown.reason === 'notAvailable') throw thrown
      return false
    }
  },

  async askPermissions(names: AndroidPermission[]) {
    const granted: AndroidPermission[] = []
    const deniedPresent: AndroidPermission[] = []
    const deniedAlways: AndroidPermission[] = []
    // Comes before `request`, so no watcher hears of a request that cannot succeed. One media name
    // is enough to reject the whole list.
    if (names.some(isMedia)) requireSecureContext()
    tell('request', names)
    try {
      // One after another, so that each `confirm` belongs to a single question. If the microphone
      // is refused just now, the camera was denied before and Bluetooth needs no question, they
      // land in `deniedPresent`, `deniedAlways` and `granted`.
      for (const name of names) {
        const before = await permissions.permissionState(name)
        if (before === 'granted') granted.push(name)
        else if (before === 'denied') deniedAlways.push(name)
        else {
          tell('confirm', [name])
          const list = (await permissions.askOne(name)) ? granted : deniedPresent
          list.push(name)
        }
      }
      return { granted, deniedPresent, deniedAlways }
    } finally {
      tell('complete', names)
    }
  },

  /** The app's own requests, for the banner that explains them. */
  watchPermissionRequests(watch: PermissionWatch): () => void {
    watches.add(watch)
    return () => void watches.delete(watch)
  },

  async notificationsAllowed(): Promise<boolean> {
    // `notAsked` and `unknown` count as not allowed, and no question is raised.
    return (await permissions.permissionState('android.permission.POST_NOTIFICATIONS')) === 'granted'
  },

  async openSettings(_screen: 'app' | 'notifications' | 'bluetooth'): Promise<void> {
    throw new PhoneError('notAvailable', '请在浏览器中打开设置')
  },
})

/**
 * These work without their object, since the facility's functions don't use `this`.
 */
export const {
  permissionState,
  askPermissions,
  watchPermissionRequests,
  notificationsAllowed,
  openSettings,
} = permissions
