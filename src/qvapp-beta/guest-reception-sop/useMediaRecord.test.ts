/*
 * Drives the recorder with a fake device and plays its status codes by hand, to count the
 * restarts.
 */
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useMediaRecord } from './useMediaRecord'

const device = vi.hoisted(() => ({ start: vi.fn(), stop: (answer: () => void) => answer(), onElapsed() {} }))
vi.mock('@/platform/recorder', () => ({ recordingDevice: () => device }))

it.each([
  ['restarts three times after stops of the device', false, 4],
  ['does not restart after a wanted stop', true, 1],
])('%s', (_, isWanted, starts) => {
  device.start.mockClear()
  const record = effectScope().run(useMediaRecord)!
  // Reports to the callback of the latest start, as a restart hands the device a new one.
  const report = (code: number) => device.start.mock.lastCall![1]({ code })
  record.initializationRecorder()
  record.startRecord()
  report(2)
  if (isWanted) record.stopRecord(() => {})
  // Three of the four stops lead to a restart, so there are 4 starts in all. The last one ends the
  // recording.
  for (let times = 0; times < 4; times++) report(1)
  expect([device.start.mock.calls.length, record.isRecording.value]).toEqual([starts, false])
})
