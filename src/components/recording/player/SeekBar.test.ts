/*
 * Drives the range input of the seek bar with the events a browser sends and checks when a seek is
 * reported. One drag must give one `change`, whether or not the browser adds its own change event,
 * and a cancelled touch must give none.
 */
import { h, nextTick, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import SeekBar from './SeekBar.vue'

it.each([
  ['where the drag began, without a change event', [30, 0], false],
  ['elsewhere', [30], true],
])('seeks once and lets go of a knob that is dropped %s', async (_, places, sendsChange) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const change = vi.fn()
  const position = ref(0)
  const { root } = mount(() => h(SeekBar, { value: position.value, max: 60, onChange: change }))
  const input = root.querySelector('input')!
  for (const place of places) void typeInto(input, String(place))
  input.dispatchEvent(new Event('pointerup'))
  if (sendsChange) input.dispatchEvent(new Event('change'))
  vi.runAllTimers()
  // The last place counts: 0 in the first row, although the drag ended where it began, and 30 in
  // the second, although two events announced it.
  expect(change.mock.calls).toEqual([[places.at(-1)]])
  // A new position from outside reaches the input only if the drag no longer holds the knob.
  position.value = 12
  await nextTick()
  expect(input.value).toBe('12')
})

it('stays where it was when a swipe over the track turns out to scroll the page', async () => {
  const [change, moving] = [vi.fn(), vi.fn()]
  const { root } = mount(SeekBar, { value: 5, max: 60, onChange: change, onMoving: moving })
  const input = root.querySelector('input')!
  await typeInto(input, '45')
  input.dispatchEvent(new Event('pointercancel'))
  // Android sends it all the same.
  input.dispatchEvent(new Event('change'))
  await nextTick()
  expect([input.value, change.mock.calls, moving.mock.lastCall]).toEqual(['5', [], [undefined]])
})
