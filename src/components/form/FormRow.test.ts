import { createApp, h } from 'vue'
import { expect, it } from 'vitest'
import FormChoice from './FormChoice.vue'
import FormLine from './FormLine.vue'
import FormRow from './FormRow.vue'

it.each([
  ['opens its only choice', false, 1],
  ['opens nothing beside another field', true, 0],
])('a tap on the name %s', (_case, hasLine, opened) => {
  let taps = 0
  const root = document.createElement('div')
  const app = createApp({
    render: () =>
      h(FormRow, { label: '执行时间', error: '请选择' }, () => [
        h(FormChoice, { onClick: () => taps++ }),
        hasLine && h(FormLine),
      ]),
  })
  app.mount(root)
  root.querySelector<HTMLElement>('.label span')!.click()
  expect(taps).toBe(opened)
  app.unmount()
})
