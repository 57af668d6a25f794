import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import { createMessage } from '../chat/messages'
import ChatScrollView from './ChatScrollView.vue'

interface FeedbackPopup {
  props: { visible: boolean }
  emit(event: string, value: unknown): void
}
const shown = vi.hoisted(() => ({ popup: undefined as FeedbackPopup | undefined }))
vi.mock('@/components/ai/AnswerFeedbackPopup.vue', () => ({
  default: {
    props: ['visible'],
    emits: ['update:visible', 'submit'],
    setup(props: FeedbackPopup['props'], { emit }: FeedbackPopup) {
      shown.popup = { props, emit }
      return () => null
    },
  },
}))

it('keeps asking about the second answer when the reason for the first has been saved', async () => {
  let save = () => {}
  const chatUp = () => new Promise<boolean>(done => (save = () => done(true)))
  const fields = { feedback: null, showJiaohu: true, contextId: '1' }
  const answers = ['甲', '乙'].map(text => createMessage(2, text, fields))
  const actions = { chatUp, copy() {}, regenerate() {}, ask() {} }
  const { tap } = mount(ChatScrollView, { count: answers, historyCount: [], actions })
  const { props, emit } = shown.popup!

  await tap('没有帮助', 0)
  emit('submit', '不准确')
  await nextTick()
  emit('update:visible', false)
  await nextTick()
  await tap('没有帮助', 1)
  save()
  await new Promise(done => setTimeout(done))
  expect(props.visible).toBe(true)
})
