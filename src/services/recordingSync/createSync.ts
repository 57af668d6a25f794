import type { DeviceStore } from '@/stores/qixDevice'
import type { RecordingSyncStore } from '@/stores/qixRecordingSync'
import { listenToPanel } from './listen'
import type { SyncPhone } from './phone'
import { handleRecordingStarted } from './recording'
import { createState, type Sync } from './sync'
import { requestRecordingSync } from './wakes'

export function createSync(phone: SyncPhone, store: RecordingSyncStore, device: DeviceStore): Sync {
  const sync: Sync = Object.assign(createState(phone, store, device), {
    orders: {
      wake: (trigger, options) => requestRecordingSync(sync, trigger, options),
      recordingStarted: trigger => handleRecordingStarted(sync, trigger),
      listen: () => listenToPanel(sync),
    } satisfies Sync['orders'],
  })
  return sync
}
