import { h, nextTick, reactive } from 'vue'
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import CustomerEditPop from './CustomerEditPop.vue'

it.each([
  [0, [false, false]],
  [1, [false, true]],
])('takes back a single choice with a second tap unless it is required: %i', async (required, expected) => {
  const customerEditParam = {
    fieldId: '1',
    title: '用途',
    bizValueType: 1,
    required,
    options: [
      { valueId: 'a', value: '自住' },
      { valueId: 'b', value: '投资' },
    ],
    valueId: 'a',
  }
  const { root } = mount(CustomerEditPop, { visible: true, customerEditParam })
  await nextTick()
  const chips = [...root.querySelectorAll<HTMLButtonElement>('[role=radio]')]
  const chosen = () => chips.map(chip => chip.getAttribute('aria-checked') === 'true')
  chips[1].click()
  await nextTick()
  expect(chosen()).toEqual([false, true])
  chips[1].click()
  await nextTick()
  expect(chosen()).toEqual(expected)
})

it('stays open for the next field when the last one was still being saved', async () => {
  const field = (fieldId: string) => ({ fieldId, title: fieldId, bizValueType: 3, value: fieldId })
  const state = reactive({ visible: true, customerEditParam: field('用途') })
  let saved = () => {}
  const save = () => new Promise<void>(resolve => (saved = resolve))
  const { tap } = mount(() =>
    h(CustomerEditPop, {
      ...state,
      save,
      'onUpdate:visible': (visible: boolean) => (state.visible = visible),
    }),
  )
  await tap('保存')
  state.visible = false
  await nextTick()
  Object.assign(state, { visible: true, customerEditParam: field('预算') })
  await nextTick()
  saved()
  await new Promise(done => setTimeout(done))
  expect(state.visible).toBe(true)

  await tap('保存')
  saved()
  await new Promise(done => setTimeout(done))
  expect(state.visible).toBe(false)
})
