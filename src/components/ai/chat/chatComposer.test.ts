import { expect, it, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import ChatComposer from './ChatComposer.vue'

const speech = vi.hoisted(() => ({ heard: (_: string) => {} }))
vi.mock('@/composables/useSpeechRecognition', () => ({
  useSpeechRecognition(heard: (text: string) => void) {
    speech.heard = heard
    return { start() {}, stop() {}, isListening: { value: false }, text: { value: '' } }
  },
}))
vi.mock('@/platform/dialogs', () => ({ showToast() {} }))

it.each([
  ['sends speech at once', false, ['想看三房'], '想看三房'],
  ['leaves speech in the field when the user has turned to the keyboard', true, [], '你好，想看三房'],
])('%s', async (_, isTyping, expected, shown) => {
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
  if (isTyping) {
    await tap('键盘输入')
    text.value = '你好，'
    await nextTick()
  }
  speech.heard('想看三房')
  expect([sent, text.value]).toEqual([expected, shown])
})
