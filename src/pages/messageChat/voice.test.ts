/*
 * Checks what becomes of a recording once the talk button is let go, and what starting one does to
 * playback. The recorder module is replaced by a fake device whose `stop` stores its callback in
 * `device.handOver`, so a test decides when the finished file arrives. The first test drives the
 * mounted composer with pointer events; the other two call `useVoiceMessage` directly inside an
 * effect scope.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import QvMsgAudio from '@/components/chat/QvMsgAudio.vue'
import { standInPlayer } from '@/platform/audio/testPlayer'
import type { RecordedFile } from '@/platform/recorder'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import MessageComposer from './components/MessageComposer.vue'
import { useVoiceMessage } from './useVoiceMessage'

/**
 * `vi.mock` is hoisted above the imports, so the object that its factory shares with the tests has
 * to be hoisted too.
 */
const device = vi.hoisted(() => ({ handOver: (_: RecordedFile) => {}, deleteCache: vi.fn() }))
vi.mock('@/platform/recorder', async original => ({
  ...(await original<object>()),
  recordingDevice: () => ({
    start: (_: object, report: (status: { code: number }) => void) => report({ code: 2 }),
    // Keeps the callback instead of answering, which opens the gap between letting go and the
    // written file.
    stop: (answer: (file: RecordedFile) => void) => (device.handOver = answer),
    deleteCache: device.deleteCache,
  }),
}))

it.each([
  ['the keyboard is opened', false],
  ['the chat is left', true],
])('sends a finished recording although %s before its file is written', async (_, isLeft) => {
  const recorded = vi.fn()
  const { root, tap, unmount } = mount(MessageComposer, {
    placeholder: '',
    conversationID: 'C2Ca',
    memberCount: 0,
    sendText: async () => true,
    onRecorded: recorded,
  })
  const button = (label: string) => root.querySelector<HTMLElement>(`[aria-label="${label}"]`)!
  await tap('语音')
  // No real pointer stands behind the dispatched events, so capturing one is stubbed out.
  const talk = Object.assign(button('按住说话'), { setPointerCapture() {} })
  talk.dispatchEvent(new MouseEvent('pointerdown'))
  await vi.waitFor(() => expect(root.textContent).toContain('松开发送'))
  talk.dispatchEvent(new MouseEvent('pointerup'))

  if (isLeft) unmount()
  else root.querySelector('textarea')!.dispatchEvent(new Event('focus'))
  await nextTick()
  // The talk button is gone before the file is handed over, so the composer really has moved on.
  expect(button('按住说话')).toBeNull()
  device.handOver({ filePath: '_doc/1.mp3', duration: 3, size: 9, format: 'mp3' })
  // The device's duration of 3 is passed on as 3000, and `format` is left out.
  expect(recorded).toHaveBeenCalledWith({ path: '_doc/1.mp3', duration: 3000, size: 9 })
})

it('deletes a cancelled message, not what another feature has begun to record since', async () => {
  const removeFile = vi.fn(async () => true)
  const putBack = standIn('files', { removeFile })
  const voice = effectScope().run(() => useVoiceMessage(() => {}))!
  await voice.start()
  voice.showCancelVoice.value = true
  voice.stop()
  device.handOver({ filePath: '_doc/1.mp3', duration: 3, size: 9, format: 'mp3' })
  expect(removeFile.mock.calls).toEqual([['_doc/1.mp3']])
  expect(device.deleteCache).not.toHaveBeenCalled()
  putBack()
})

it('pauses the voice message that is playing, as the microphone would record it', async () => {
  const { sound, restore } = standInPlayer()
  // Registered before the first expectation, so the player is restored even when the test fails.
  onTestFinished(restore)
  const { tap } = mount(QvMsgAudio, { messageInfo: { payload: { url: 'a.mp3', second: 6 } } })
  await tap('播放语音 6秒')
  expect(sound.runs).toBe(true)
  await effectScope()
    .run(() => useVoiceMessage(() => {}))!
    .start()
  expect(sound.runs).toBe(false)
})
