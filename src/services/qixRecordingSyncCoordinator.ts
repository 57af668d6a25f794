/** Moves every recording from the user's panel to the server without anybody doing anything. */
import type { PanelEvent } from '@/platform/backPanel'
import * as clearing from './recordingSync/clearing'
import type { SyncFailure } from './recordingSync/failure'
import * as listen from './recordingSync/listen'
import * as manualSwitch from './recordingSync/manualSwitch'
import * as passes from './recordingSync/passes'
import * as recording from './recordingSync/recording'
import { theSync } from './recordingSync/theSync'
import type { WakeTrigger } from './recordingSync/wakeRules'
import * as wakes from './recordingSync/wakes'

export type { WakeTrigger }

export const initRecordingSyncCoordinator = () => wakes.startCoordinator(theSync())
export const requestRecordingSync = (trigger: WakeTrigger, options?: { retryFileList?: boolean }) =>
  wakes.requestRecordingSync(theSync(), trigger, options)
export const syncNow = () => passes.syncNow(theSync())
export const markRecordingSyncHidden = () => wakes.markRecordingSyncHidden(theSync())
export const persistTasks = () => theSync().store.persistTasks()

export const handleBadgeEvent = (event: PanelEvent) => listen.handleBadgeEvent(theSync(), event)
export const handleRecordingStarted = (trigger: string) =>
  recording.handleRecordingStarted(theSync(), trigger)
export const handleRecordingEnded = (trigger: string) => recording.handleRecordingEnded(theSync(), trigger)

/** True for Wi-Fi. A failure's message is for the user. */
export const switchTransferChannel = (useWifi: boolean) =>
  manualSwitch.switchTransferChannel(theSync(), useWifi)

export const stopRecordingSync = (failure: SyncFailure, reason: string) =>
  clearing.stopRecordingSync(theSync(), failure, reason)
export const resetRecordingSyncForAccount = () => clearing.resetRecordingSyncForAccount(theSync())
