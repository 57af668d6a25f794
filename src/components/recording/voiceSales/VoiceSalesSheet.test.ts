/*
 * Checks that the finish button ignores a tap just after its sheet has appeared and takes one a
 * second later. The store's operationStatus tells whether the tap got through.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { voiceSales } from '@/stores/voiceSales'
import { initialSession } from '@/stores/voiceSession/state'
import VoiceSalesSheet from './VoiceSalesSheet.vue'

it('submits nothing on a tap that was meant for the sheet before', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { root, tap } = mount(VoiceSalesSheet)
  const session = { sessionId: '5', targetStaffUserId: '7' }
  const recording = { mode: 'VOICE', operationStatus: 'RECORDING', recordStartTimestamp: Date.now() } as const
  voiceSales.send('restoreLocalState', { ...initialSession(), ...recording, session }, true)
  voiceSales.send('requestFinishConfirmation')
  // The fake clock also drives Date.now, so from here on the recording is 30 seconds old.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(root.textContent).toContain('结束本次盘销？')
  await tap('结束并提交')
  expect(voiceSales.state.operationStatus).toBe('RECORDING')
  await vi.advanceTimersByTimeAsync(1000)
  await tap('结束并提交')
  expect(voiceSales.state.operationStatus).toBe('STOPPING')
})
