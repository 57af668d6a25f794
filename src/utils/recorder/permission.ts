/*
 * Answers whether the microphone may be used, either by requesting the permission or by only
 * reading its state.
 */
import { reportError } from '@/platform/log'
import { askPermissions, permissionState } from '@/platform/permissions'
import { systemInfo } from '@/platform/system'

const microphone = 'android.permission.RECORD_AUDIO'

/** On the phone: true when recording may start. Asks only where the answer is still open. */
export async function mayRecord(): Promise<boolean> {
  try {
    // On iOS a settled answer is returned without a request; other states go on to ask.
    if (systemInfo().platform === 'ios') {
      const state = await permissionState(microphone)
      if (state === 'granted' || state === 'denied') return state === 'granted'
    }
    const { granted, deniedPresent, deniedAlways } = await askPermissions([microphone])
    return granted.includes(microphone) && ![...deniedPresent, ...deniedAlways].includes(microphone)
  } catch (thrown) {
    reportError('Failed to request microphone permission', thrown)
    // A failed request counts as a refusal, so callers need no catch.
    return false
  }
}

export async function hostMayRecord(): Promise<boolean> {
  // "notAsked" passes too, as nothing has been refused yet.
  return ['granted', 'notAsked'].includes(await permissionState(microphone))
}
