/*
 * Checks a component that mounts its slot at once but holds it behind a status element until
 * `settled` turns true or three seconds pass. Both tests mount through `mountHeld`.
 */
import { createApp, h, nextTick, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import HeldContent from './HeldContent.vue'

function mountHeld() {
  // Comes before mounting, or the component would start its wait on the real clock.
  vi.useFakeTimers()
  const settled = ref(false)
  const root = document.createElement('div')
  const app = createApp({ render: () => h(HeldContent, { settled: settled.value }, () => h('button')) })
  app.mount(root)
  onTestFinished(() => {
    app.unmount()
    vi.useRealTimers()
  })
  return { settled, root, isHeld: () => !!root.querySelector('[role=status]') }
}

it('mounts its content at once, shows it when the block above is settled, and never hides it again', async () => {
  const { settled, root, isHeld } = mountHeld()
  const content = root.querySelector('button')
  expect([!!content, isHeld()]).toEqual([true, true])
  // The second round takes `settled` back to false. The content must stay on show and be the same
  // element, not a fresh one.
  for (const value of [true, false]) {
    settled.value = value
    await nextTick()
    expect([root.querySelector('button') === content, isHeld()]).toEqual([true, false])
  }
})

it('waits three seconds at most', async () => {
  const { isHeld } = mountHeld()
  await vi.advanceTimersByTimeAsync(2900)
  expect(isHeld()).toBe(true)
  await vi.advanceTimersByTimeAsync(100)
  expect(isHeld()).toBe(false)
})
