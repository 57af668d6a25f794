/*
 * Drives the edit popup through its chips, its save button and its exposed submitTreeSelect. The
 * two save tests pass in promises that they settle themselves, so they can look at the popup or
 * the page while a save is pending. In the second test visibility lives in reactive state that the
 * popup changes through its update event.
 */
import { h, nextTick, reactive, ref } from 'vue'
import { expect, it } from 'vitest'
import PageLayout from '@/components/page/PageLayout.vue'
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
  // Each call replaces saved, so saved() settles the latest save only.
  const save = () => new Promise<void>(resolve => (saved = resolve))
  const { tap } = mount(() =>
    h(CustomerEditPop, {
      ...state,
      save,
      'onUpdate:visible': (visible: boolean) => (state.visible = visible),
    }),
  )
  await tap('保存')
  // The popup closes and reopens for 预算 while the save of 用途 is still pending; that late answer
  // must not close it.
  state.visible = false
  await nextTick()
  Object.assign(state, { visible: true, customerEditParam: field('预算') })
  await nextTick()
  saved()
  await new Promise(done => setTimeout(done))
  expect(state.visible).toBe(true)

  // Saving the field now shown must still close the popup, so the check above cannot pass just
  // because closing never works.
  await tap('保存')
  saved()
  await new Promise(done => setTimeout(done))
  expect(state.visible).toBe(false)
})

it('locks the page while a choice from the tree is being saved, and says whether it was', async () => {
  const popup = ref<InstanceType<typeof CustomerEditPop>>()
  let end = { saved() {}, failed() {} }
  const save = () => new Promise<void>((saved, failed) => (end = { saved, failed }))
  const customerEditParam = { fieldId: '1', title: '区域', bizValueType: 8 }
  const { root } = mount(() =>
    h(PageLayout, () => h(CustomerEditPop, { ref: popup, customerEditParam, save })),
  )
  const isLocked = () => root.querySelector('.page-body')!.hasAttribute('inert')
  // Failure comes first, so the second round also shows that the page can be locked again after a
  // failed save.
  for (const outcome of ['failed', 'saved'] as const) {
    const answer = popup.value!.submitTreeSelect([{ id: '2', value: '西湖区' }], ['杭州/西湖区'])
    await expect.poll(isLocked).toBe(true)
    end[outcome]()
    // A failed save makes the answer false instead of rejecting it.
    expect(await answer).toBe(outcome === 'saved')
    await expect.poll(isLocked).toBe(false)
  }
})
