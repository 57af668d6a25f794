/*
 * Checks on the mounted page that speech recognised late is still sent as a question and doesn't
 * overwrite the text field.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import Assistant from './index.page.vue'

/**
 * vi.mock is moved above the imports, so the object its factory uses has to be hoisted as well.
 */
const speech = vi.hoisted(() => ({ heard: (_: string) => {} }))
vi.mock('@/composables/useSpeechRecognition', () => ({
  useSpeechRecognition(heard: (text: string) => void) {
    speech.heard = heard
    return { start() {}, stop() {}, isEnding: { value: false } }
  },
}))

it('sends the words that arrive after a change to the keyboard, and keeps what is typed', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const { root, tap } = mount(Assistant, {}, '?id=1')
  await tap('语音输入')
  // A plain MouseEvent carries no pointerId to capture, hence the stub.
  const talk = Object.assign(root.querySelector('.talk')!, { setPointerCapture() {} })
  talk.dispatchEvent(new MouseEvent('pointerdown'))
  await nextTick()
  talk.dispatchEvent(new MouseEvent('pointerup'))
  await tap('键盘输入')
  const field = root.querySelector('input')!
  await typeInto(field, '还有')

  // The words arrive after the release and the change to the keyboard.
  speech.heard('客户关注什么')
  await nextTick()
  expect(root.textContent).toContain('客户关注什么')
  expect(field.value).toBe('还有')
})
