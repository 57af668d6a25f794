/*
 * Mounts the composer with a faked recogniser, opens voice input and presses the talk button once.
 * The tests then deliver the recognised text themselves through `speech.heard` and look at what
 * was sent and what the field holds.
 */
import { expect, it, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import ChatComposer from './ChatComposer.vue'

/**
 * `vi.mock` factories run before the imports, so the object they share with the tests has to be
 * hoisted as well.
 */
const speech = vi.hoisted(() => ({ heard: (_: string) => {} }))
vi.mock('@/composables/useSpeechRecognition', () => ({
  useSpeechRecognition(heard: (text: string) => void) {
    speech.heard = heard
    return { start() {}, stop() {}, isListening: { value: false }, text: { value: '' } }
  },
}))
vi.mock('@/platform/dialogs', () => ({ showToast() {} }))

async function openVoice() {
  const text = ref('')
  const sent: string[] = []
  const { root, tap } = mount(() =>
    h(ChatComposer, {
      voice: true,
      modelValue: text.value,
      'onUpdate:modelValue': (value = '') => (text.value = value),
      onSend: (said: string) => void sent.push(said),
    }),
  )
  await tap('语音输入')
  const talk = Object.assign(root.querySelector('.talk')!, { setPointerCapture() {} })
  talk.dispatchEvent(new MouseEvent('pointerdown'))
  talk.dispatchEvent(new MouseEvent('pointerup'))
  return { text, sent, root, tap }
}

// In the second case the typed '你好，' stays, the speech is added behind it, and nothing is sent.
it.each([
  ['sends speech at once', false, ['想看三房'], '想看三房'],
  ['leaves speech in the field when the user has turned to the keyboard', true, [], '你好，想看三房'],
])('%s', async (_, isTyping, expected, shown) => {
  const { text, sent, tap } = await openVoice()
  if (isTyping) {
    await tap('键盘输入')
    text.value = '你好，'
    await nextTick()
  }
  speech.heard('想看三房')
  expect([sent, text.value]).toEqual([expected, shown])
})

it('shows a spoken question in the field when the host gives it back later', async () => {
  const { text, root } = await openVoice()
  speech.heard('想看三房')
  text.value = ''
  // Without this tick, emptying and refilling would reach the composer as one update with no
  // change in it.
  await nextTick()
  text.value = '想看三房'
  await vi.waitFor(() => expect(root.querySelector('textarea')?.value).toBe('想看三房'))
})
