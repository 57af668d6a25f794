/** Promise-shaped calls in front of the JPush plug-in, with fixed answers for what one platform lacks. */
import { pushPlugin } from '@/platform/push'
import { systemInfo } from '@/platform/system'

/**
 * How `call` treats one plug-in method: where it exists, what to pass and what to resolve to.
 */
interface Operation {
  only?: 'android' | 'ios'
  /** What the promise resolves to: nothing, true, the callback's first value, or the plug-in's return value. */
  result: 'none' | 'done' | 'callback' | 'returned'
  /** The result on the other platform. */
  elsewhere?: unknown
  /** Passed when the caller gives no argument. */
  argument?: unknown
}

/**
 * Gives several methods the same row. N keeps the literal names, so the table's keys stay exact
 * and `call` rejects a misspelt name at compile time.
 */
const alike = <N extends string>(operation: Operation, ...names: N[]) =>
  Object.fromEntries(names.map(name => [name, operation])) as Record<N, Operation>

/**
 * Each key is also the method name looked up on the plug-in, so renaming a key changes the native
 * call. `satisfies` checks the rows without widening the keys to string.
 */
const operations = {
  ...alike(
    { result: 'none' },
    'initJPushService',
    'addLocalNotification',
    'removeLocalNotification',
    'clearLocalNotifications',
    'addTags',
    'updateTags',
    'deleteTags',
    'cleanTags',
    'queryTag',
    'getAllTags',
    'setAlias',
    'deleteAlias',
    'queryAlias',
    'initCrashHandler',
    'setBadge',
    'setMobileNumber',
  ),
  setLoggerEnable: { result: 'none', argument: false },
  setMaxGeofenceNumber: { result: 'none', argument: 10 },
  deleteGeofence: { result: 'none', argument: '' },
  ...alike(
    { result: 'callback' },
    'addConnectEventListener',
    'getRegistrationID',
    'openSettingsForNotification',
    'addCustomMessageListener',
    'addInMessageListener',
    'addLocalNotificationListener',
    'addTagAliasListener',
    'addMobileNumberListener',
  ),
  ...alike(
    { only: 'android', result: 'done', elsewhere: false },
    'stopPush',
    'resumePush',
    'setChannel',
    'setChannelAndSound',
    'setPushTime',
    'setSilenceTime',
    'setLatestNotificationNumber',
    'requestPermission',
    'clearNotificationById',
    'clearAllNotifications',
  ),
  isPushStopped: { only: 'android', result: 'callback', elsewhere: { code: 1 } },
  isNotificationEnabled: { only: 'android', result: 'callback', elsewhere: { code: -1 } },
  requestNotificationAuthorization: { only: 'ios', result: 'callback', elsewhere: { status: 0 } },
  requestLocationAuthorization: { only: 'ios', result: 'callback', elsewhere: { status: -1 } },
  addGeofenceListener: { only: 'ios', result: 'callback', elsewhere: { code: -1 } },
  addVoipPushIncomingListener: { only: 'ios', result: 'callback', elsewhere: { payload: null } },
  locationServicesEnabled: { only: 'ios', result: 'returned', elsewhere: false },
  getLocationAuthorizationStatus: { only: 'ios', result: 'returned', elsewhere: -1 },
  ...alike(
    { only: 'ios', result: 'done', elsewhere: false },
    'initVoipService',
    'setLocation',
    'setLocationEanable',
  ),
} satisfies Record<string, Operation>

export class JPushWrapper {
  constructor(
    private jpushModule = pushPlugin('JG-JPush'),
    private platform: string = systemInfo().platform,
  ) {}

  get isAppPlatform() {
    return !!this.jpushModule
  }

  /**
   * A missing plug-in makes the promise reject, so check `isAppPlatform` first.
   */
  async call<T = any>(name: keyof typeof operations, given?: unknown): Promise<T> {
    const { only, result, elsewhere, argument }: Operation = operations[name]
    // Answered before the plug-in is touched: `isPushStopped` on iOS gives { code: 1 } even
    // without one.
    if (only && only !== this.platform) return elsewhere as T
    // Undefined is dropped so that the callback moves up to first place: `getRegistrationID`
    // without an argument runs as (resolve). The test is for undefined alone, so the defaults
    // false and '' still get through; a null from the caller counts as not given.
    const args = [given ?? argument].filter(value => value !== undefined)
    const plugin = this.jpushModule!
    // A promise settles once, so later calls of the same callback have no effect.
    if (result === 'callback') return new Promise(resolve => plugin[name](...args, resolve))
    const returned = plugin[name](...args)
    // "done" tells only that the call did not throw.
    return { none: undefined, done: true, returned }[result]
  }

  /**
   * Hands the callback over directly instead of through `call`, because it has to hear every
   * event. Does nothing without the plug-in.
   */
  addNotificationListener(hear: (event: { notificationEventType?: string; extras?: any }) => void): void {
    this.jpushModule?.addNotificationListener(hear)
  }
}
