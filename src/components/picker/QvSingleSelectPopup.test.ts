/*
 * Checks that `inTickOrder` makes the popup report values by when they were ticked, not by their
 * place in `options`. It taps real buttons found by their text, then reads the one confirmed list.
 */
import { createApp, h, nextTick } from 'vue'
import { expect, it } from 'vitest'
import QvSingleSelectPopup from './QvSingleSelectPopup.vue'

it('reports several choices in the order of the ticks', async () => {
  const root = document.createElement('div')
  const confirmed: string[][] = []
  const app = createApp({
    render: () =>
      h(QvSingleSelectPopup, {
        visible: true,
        multiple: true,
        inTickOrder: true,
        options: ['a', 'b', 'c', 'd'].map(value => ({ value, label: value })),
        modelValue: ['d', 'b'],
        onConfirm: chosen => confirmed.push(chosen.map((option: { value: string }) => option.value)),
      }),
  })
  app.mount(root)
  document.body.append(root)
  await nextTick()
  // From d, b the taps give d b c, then b c, b c a and b c a d: unticking d loses its place, and
  // ticking it again puts it last.
  for (const text of ['c', 'd', 'a', 'd', '确定']) {
    ;[...document.querySelectorAll('button')].find(one => one.textContent!.trim() === text)!.click()
    await nextTick()
  }
  app.unmount()
  root.remove()
  expect(confirmed).toEqual([['b', 'c', 'a', 'd']])
})
