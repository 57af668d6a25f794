/*
 * Checks what decides whether a visit offers video. A flag that is true or false settles it
 * whatever the cameras are, and without a flag at least one camera is needed.
 */
import { effectScope, reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { getVideoDevices } from './api'
import { useVoiceDetail } from './context'
import { useVideo } from './useVideo'

vi.mock('./api', () => ({ getVideoDevices: vi.fn() }))
vi.mock('./context', () => ({ useVoiceDetail: vi.fn() }))

it.each([
  [true, [], true],
  [false, [{ deviceId: '1' }], false],
  [undefined, [{ deviceId: '1' }], true],
  [undefined, [], false],
])('with the flag %s and the cameras %j video is offered: %s', async (hasVideo, data, isOffered) => {
  const detail = { isVisitType: true, videoFetched: true, audioInfo: { hasVideo }, visitCard: {} }
  vi.mocked(useVoiceDetail).mockReturnValue(reactive(detail) as never)
  vi.mocked(getVideoDevices).mockResolvedValue({ code: '0', msg: '', data } as never)
  // The scope owns the watcher and the computed values outside a component, so stopping it ends
  // them.
  const scope = effectScope()
  const { isVideoAuth } = scope.run(useVideo)!
  // A wanted camera list is requested as soon as the composable runs, and this lets its answer
  // arrive.
  await new Promise(done => setTimeout(done))
  expect(isVideoAuth.value).toBe(isOffered)
  scope.stop()
})
