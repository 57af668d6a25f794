/*
 * Mounts the scroll view alone, with handmade messages and stub actions. The first test swaps the
 * feedback popup for a stub and plays its events by hand, to control when a vote is saved. The
 * second changes the props step by step and watches the held state and the identity of the rows.
 */
import { expect, it, vi } from 'vitest'
import { h, nextTick, shallowReactive } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import { createMessage } from '../chat/messages'
import ChatScrollView from './ChatScrollView.vue'

interface FeedbackPopup {
  props: { visible: boolean }
  emit(event: string, value: unknown): void
}
/**
 * vi.mock is moved above the imports, so what its factory shares with the tests must be hoisted
 * too.
 */
const shown = vi.hoisted(() => ({ popup: undefined as FeedbackPopup | undefined }))
vi.mock('@/components/ai/AnswerFeedbackPopup.vue', () => ({
  default: {
    props: ['visible'],
    emits: ['update:visible', 'submit'],
    setup(props: FeedbackPopup['props'], { emit }: FeedbackPopup) {
      // Vue updates this props object in place, so a test can read the current `visible` from it
      // later.
      shown.popup = { props, emit }
      return () => null
    },
  },
}))

it('keeps asking about the second answer when the reason for the first has been saved', async () => {
  let save = () => {}
  // Stays pending until the test calls `save`, which leaves time to open the popup for the second
  // answer.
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
  // A timer runs after the pending promise callbacks, so whatever the late save triggers has
  // happened before the check.
  await new Promise(done => setTimeout(done))
  expect(props.visible).toBe(true)
})

it('holds a welcome until the line above it is known, and keeps the rows of an early question', async () => {
  const [welcome, question, answer] = ['你好', '问', '答'].map(text => createMessage(2, text))
  const actions = { chatUp: async () => false, copy() {}, regenerate() {}, ask() {} }
  const state = shallowReactive({
    count: [welcome],
    historyCount: [],
    triggered: true,
    actions,
    welcomeId: 1,
  })
  // Rendering reads `state`, so each assignment to it passes new props to the view.
  const { root } = mount({ render: () => h(ChatScrollView, state) })
  const isHeld = () => !!root.querySelector('[role=status]')
  expect(isHeld()).toBe(true)
  state.triggered = false
  await nextTick()
  expect(isHeld()).toBe(false)

  Object.assign(state, { count: [question, answer], triggered: true })
  await nextTick()
  const early = root.querySelector('article')
  Object.assign(state, { count: [welcome, question, answer], welcomeId: 2 })
  await nextTick()
  // Compares the element itself: the question's row moves from place 0 to 1 and must not be built
  // anew.
  expect(root.querySelectorAll('article')[1]).toBe(early)
})
