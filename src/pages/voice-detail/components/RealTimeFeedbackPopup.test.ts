/*
 * Runs the two countdowns of the feedback popup on fake timers: the one that waits for an answer
 * and the one that closes the thanks. The shared reactive `state` is spread into the props, so
 * changing it steers the popup, and `heard` collects its events in order. Both are reset before
 * each test.
 */
import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import RealTimeFeedbackPopup, { type FeedbackMode } from './RealTimeFeedbackPopup.vue'

const state = reactive({ visible: true, mode: 'accuracy' as FeedbackMode })
const heard: string[] = []
let root: HTMLElement
let close: () => void

beforeEach(async () => {
  vi.useFakeTimers()
  heard.length = 0
  Object.assign(state, { visible: true, mode: 'accuracy' })
  root = document.createElement('div')
  const app = createApp({
    render: () =>
      h(RealTimeFeedbackPopup, {
        ...state,
        onTimeout: () => heard.push('timeout'),
        onClose: () => heard.push('close'),
      }),
  })
  app.mount(root)
  document.body.append(root)
  close = () => {
    app.unmount()
    root.remove()
  }
  await nextTick()
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

it('counts to 5 once when nobody answers', () => {
  // Far longer than the 5 s, so that a countdown that started over would be heard twice.
  vi.advanceTimersByTime(20_000)
  expect(heard).toEqual(['timeout'])
})

it('stops at the first touch and stays there', async () => {
  vi.advanceTimersByTime(2000)
  root.querySelector('h3')!.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  vi.advanceTimersByTime(20_000)
  await nextTick()
  // Two of the five seconds had passed at the touch, so the button still reads 3 s after 20 more.
  expect([heard, root.querySelector('[aria-label="关闭"]')!.textContent]).toEqual([[], '3s'])
})

it('closes its thanks after 3 s, unless it was hidden or asks again', async () => {
  state.mode = 'thanks'
  await nextTick()
  vi.advanceTimersByTime(2000)
  // One second before the thanks would close; the change of mode has to cancel that timer.
  state.mode = 'reason'
  await nextTick()
  vi.advanceTimersByTime(20_000)
  state.mode = 'thanks'
  await nextTick()
  state.visible = false
  await nextTick()
  vi.advanceTimersByTime(20_000)
  expect(heard).toEqual([])
  // Shown again, the thanks count anew and close once.
  state.visible = true
  await nextTick()
  vi.advanceTimersByTime(20_000)
  expect(heard).toEqual(['close'])
})
