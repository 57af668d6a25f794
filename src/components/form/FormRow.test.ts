import { h } from 'vue'
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import FormChoice from './FormChoice.vue'
import FormLine from './FormLine.vue'
import FormRow from './FormRow.vue'

it.each([
  ['opens its only choice', false, 1],
  ['opens nothing beside another field', true, 0],
])('a tap on the name %s', (_case, hasLine, opened) => {
  let taps = 0
  const { root } = mount(() =>
    h(FormRow, { label: '执行时间', error: '请选择' }, () => [
      h(FormChoice, { onClick: () => taps++ }),
      hasLine && h(FormLine),
    ]),
  )
  root.querySelector<HTMLElement>('.label span')!.click()
  expect(taps).toBe(opened)
})

it.each([
  ['what is chosen', 'A级', '意向等级：A级'],
  ['that nothing is', undefined, '意向等级：请选择'],
])('a choice tells screen readers %s', (_case, text, name) => {
  const { root } = mount(() => h(FormChoice, { label: '意向等级', text }))
  expect(root.querySelector('button')!.getAttribute('aria-label')).toBe(name)
})
