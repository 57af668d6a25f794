/** The app's one recorder, as the voiceprint page uses it. */
import { onScopeDispose } from 'vue'
import { reportError } from '@/platform/log'
import { permissionState } from '@/platform/permissions'
import {
  customerRecorderManager as manager,
  type ErrorRecord,
  type InterruptRecord,
  type RecordingResult,
} from '@/utils/customerRecorderManager'
import { checkRecordPermission, requestRecordPermission } from '../../utils/recordPermission'
import { takeLength } from './recordState'

const feature = 'voiceprint'

export async function mayRecordVoiceprint(): Promise<boolean> {
  if (manager.platformType === 'H5') {
    await manager.initializeWebRecorder().catch(thrown => reportError('microphone permission', thrown))
    return manager.hasRecordPermission
  }
  if (manager.platformType === 'APP')
    return (await permissionState('android.permission.RECORD_AUDIO')) === 'granted'
  const { result, platform, status } = await checkRecordPermission()
  if (result === 1 || platform !== 'ios' || status !== 'undetermined') return result === 1
  return (await requestRecordPermission()).result === 1
}

export interface TakeEvents {
  started(): void
  stopped(result: RecordingResult): void
  interrupted(record: InterruptRecord): void
  failed(error: ErrorRecord): void
}

/** Nobody is to find a voice that was given up: what the recorder still holds is deleted. */
function drop(tries = 5) {
  if (manager.platformType !== 'APP_PLUS') {
    if (manager.isRecording) manager.stop()
    return manager.cleanupWebRecording()
  }
  manager.stopForUpload(() => {
    manager.deleteCache(feature)
    if (tries && manager.hasInterruptedTake(feature)) drop(tries - 1)
  }, feature)
}

export function useTakeRecorder(events: TakeEvents) {
  const own =
    <T>(hear: (about: T) => void) =>
    (about: T) =>
      manager.feature === feature && hear(about)
  const started = own(events.started)
  const stopped = own(events.stopped)
  const interrupted = own(events.interrupted)
  const failed = own(events.failed)
  manager.onStart(started)
  manager.onStop(stopped)
  manager.onInterrupt(interrupted)
  manager.onError(failed)
  onScopeDispose(() => {
    manager.offStart(started)
    manager.offStop(stopped)
    manager.offInterrupt(interrupted)
    manager.offError(failed)
  })
  // A reload has cut it off.
  if (manager.hasInterruptedTake(feature)) drop()

  return {
    isTaken: () => manager.isRecording,
    /** False while another feature records. */
    start: async () =>
      (await manager.start({
        feature,
        duration: takeLength,
        sampleRate: 16_000,
        numberOfChannels: 1,
        encodeBitRate: 48_000,
        format: 'mp3',
      })) !== 0,
    stop: () => manager.stop(),
    drop: () => drop(),
    giveUpStart: () => manager.resetStartFailedState({ stopNative: true }),
  }
}
