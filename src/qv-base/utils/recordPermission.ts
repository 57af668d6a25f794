/** The microphone permission on both systems, and the way to the app's settings. Nothing here rejects. */
import { showToast } from '@/platform/dialogs'
import {
  askPermissions,
  mediaObstacle,
  permissionState,
  type AndroidPermission,
} from '@/platform/permissions'
import {
  markPermissionFlowComplete,
  markPermissionFlowStart,
  openPermissionSettings,
} from './permissionListener'
import { isIOS, requestAndroid } from './sysPermission'

type Grant = Awaited<ReturnType<typeof requestAndroid>>

export interface MicrophoneState {
  platform: 'ios' | 'android'
  /** 1 granted, 0 not asked or denied this time, -1 denied; on Android also the failure of the request. */
  result: Grant
  status?: 'granted' | 'denied' | 'undetermined'
}

const microphone = 'android.permission.RECORD_AUDIO'

export async function gotoAppPermissionSetting(): Promise<void> {
  if (mediaObstacle()) return void showToast(mediaObstacle())
  await openPermissionSettings().catch(thrown => showToast((thrown as Error).message))
}

/** Several permissions are as good as the worst of them. */
async function requestAll(names: AndroidPermission[]): Promise<Grant> {
  let worst: Grant = 1
  for (const name of names) {
    const result = await requestAndroid(name)
    if (typeof result === 'object') return result
    if (result < (worst as number)) worst = result
  }
  return worst
}

/** `check` answers the state on iOS: a record, or only the result. */
export async function requestPlatformPermission(
  check: () => unknown,
  names: AndroidPermission[],
): Promise<MicrophoneState> {
  if (!isIOS()) return { platform: 'android', result: await requestAll(names) }
  const state = await check()
  return { platform: 'ios', ...(typeof state === 'object' ? state : { result: state }) } as MicrophoneState
}

async function microphoneOnIos(): Promise<Omit<MicrophoneState, 'platform'>> {
  const state = await permissionState(microphone)
  if (state === 'denied') return { result: -1, status: 'denied' }
  if (state === 'granted') return { result: 1, status: 'granted' }
  return { result: 0, status: 'undetermined' }
}

/** Asks on Android when the question is still open; on iOS it only looks. */
export const checkRecordPermission = () => requestPlatformPermission(microphoneOnIos, [microphone])

export async function requestRecordPermission(): Promise<MicrophoneState> {
  if (!isIOS()) return checkRecordPermission()
  markPermissionFlowStart()
  const isGranted = await askPermissions([microphone]).then(
    ({ granted }) => granted.length > 0,
    () => false,
  )
  markPermissionFlowComplete()
  return { platform: 'ios', result: isGranted ? 1 : -1, status: isGranted ? 'granted' : 'denied' }
}
