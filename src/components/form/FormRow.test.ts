/*
 * Checks that a tap on a row's name is passed to its choice only when there is no doubt which
 * field is meant, and that a choice names its value to screen readers.
 */
import { h } from 'vue'
import { expect, it } from 'vitest'
import IconButton from '@/components/base/IconButton.vue'
import { mount } from '@/qv-base/testing/mount'
import FormChoice from './FormChoice.vue'
import FormLine from './FormLine.vue'
import FormRow from './FormRow.vue'

it.each([
  ['opens its only choice', undefined, 1],
  ['opens the choice beside a clear button', IconButton, 1],
  ['opens nothing beside another field', FormLine, 0],
  ['opens nothing beside another choice', FormChoice, 0],
])('a tap on the name %s', (_case, neighbour, opened) => {
  // Counts taps on the first choice only; the neighbour has no handler.
  let taps = 0
  const { root } = mount(() =>
    h(FormRow, { label: '执行时间', error: '请选择' }, () => [
      h(FormChoice, { onClick: () => taps++ }),
      neighbour && h(neighbour as typeof IconButton, { icon: 'circle-close-fill', label: '清空' }),
    ]),
  )
  // The tap goes to the name itself, so a count of 1 can only come from the row passing it on.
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
