/*
 * Hands every caller the same recording device, or undefined where the microphone check throws.
 * The first successful request creates the device and starts loading the encoder; later requests
 * repeat only the check.
 */
import { facility } from './phone'
import { createBrowserDevice } from './recorder/browserDevice'
import type { RecordingDevice } from './recorder/device'
import { fetchEncoder } from './recorder/encoder'
import { microphone } from './recorder/microphone'

export type { RecordedFile, RecordingDevice } from './recorder/device'
export { needsNetwork } from './recorder/encoder'
export { recordingNeeded, recordingSent } from './recorder/takes'

let device: RecordingDevice | undefined

const recorder = facility('recorder', {
  recordingDevice(): RecordingDevice | undefined {
    try {
      microphone.isThere()
    } catch {
      return undefined
    }
    // One device for all: what runs is kept inside it, so a second device would not see the first
    // one's recording.
    if (!device) {
      device = createBrowserDevice()
      fetchEncoder()
    }
    return device
  },
  hostRecorder(): Record<string, (...args: any[]) => any> | undefined {
    return undefined
  },
})
/**
 * `recordingDevice`: undefined where there is nothing to record with.
 * `hostRecorder`: another recorder that a shell may bring.
 */
export const { recordingDevice, hostRecorder } = recorder
