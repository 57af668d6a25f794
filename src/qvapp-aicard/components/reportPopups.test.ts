/*
 * Mounts the report popups one at a time into the real document and drives them as a user would,
 * through the textarea and through buttons found by their text. `mount` returns the reactive
 * props, so a test can watch a popup close itself or close it from outside. It also replaces
 * `unmount`, which runs after each test, so a test mounts one component and leaves nothing behind
 * for the next.
 */
import { createApp, h, nextTick, reactive, type Component } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import AudioUploadTipPop from './AudioUploadTipPop.vue'
import CardTitle from './CardTitle.vue'
import FeedbackPop from './FeedbackPop.vue'
import ReportPreferencePopup from './ReportPreferencePopup.vue'
import ReportTodoPop from './ReportTodoPop.vue'

let unmount = () => {}
afterEach(() => unmount())

function mount(component: Component, props: Record<string, unknown>) {
  // The render function spreads this object, so changing it renders the component again, and the
  // `onUpdate:visible` handler writes the popup's own closing back into it.
  const state = reactive({ visible: true, ...props })
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp({
    render: () => h(component, { ...state, 'onUpdate:visible': (now: boolean) => (state.visible = now) }),
  })
  app.mount(root)
  unmount = () => {
    app.unmount()
    root.remove()
  }
  return state
}
const button = (text: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.includes(text))

async function type(text: string) {
  const field = document.querySelector('textarea')!
  field.value = text
  // Setting `value` from a script fires no event, so one is sent by hand. The tick then lets Vue
  // write back a shortened text before the caller reads the field.
  field.dispatchEvent(new Event('input'))
  await nextTick()
  return field
}

it('sends a trimmed description, never a blank one, and stays open', async () => {
  const onConfirm = vi.fn()
  const state = mount(FeedbackPop, { onConfirm })
  await type('  ')
  // The expected calls are compared as a whole list, so the single entry at the end also proves
  // that this click sent nothing.
  button('确定')!.click()
  await type(' 学区 ')
  button('确定')!.click()
  expect(onConfirm.mock.calls).toEqual([['学区']])
  expect(state.visible).toBe(true)
})

it('takes no more text once the description has 100 characters', async () => {
  mount(FeedbackPop, {})
  // Each emoji takes two UTF-16 units: this text has a `length` of 200 but must count as 100
  // characters.
  const full = '😀'.repeat(100)
  await type(full)
  expect((await type(`${full}多`)).value).toBe(full)
  expect(document.body.textContent).toContain('100/100')
})

it.each([
  [{ supplier: 'HLV' }, true],
  [{ supplier: 'other' }, false],
  [null, false],
])('offers the upload guide for %j: %s', (extraParams, isOffered) => {
  mount(AudioUploadTipPop, { extraParams })
  expect(Boolean(button('查看操作指引'))).toBe(isOffered)
})

it('counts unfinished reports and closes on a choice', () => {
  // Only day 1 has `ifDeal`, so 2 of the 3 reports count as unfinished.
  const list = [1, 2, 3].map(day => ({
    reportId: day,
    ifDeal: day === 1,
    startStr: `${day}日`,
    endStr: '9日',
  }))
  const onChangeReport = vi.fn()
  const state = mount(ReportTodoPop, { list, onChangeReport })
  expect(document.body.textContent).toContain('近3次还有2次未完成')
  button('2日-9日')!.click()
  expect(onChangeReport).toHaveBeenCalledWith(list[1])
  expect(state.visible).toBe(false)
})

it('toggles the sort from its first direction', () => {
  const onChangeSort = vi.fn()
  // The handler doesn't write the new direction back and `sortType` stays 0, so going to 1 and
  // back to 0 relies on the direction that the component keeps itself.
  mount(CardTitle, { showSort: true, sortType: 0, onChangeSort })
  button('')!.click()
  button('')!.click()
  expect(onChangeSort.mock.calls).toEqual([[{ sortStatus: 1 }], [{ sortStatus: 0 }]])
})

it('has the report load its sections again when they are saved after the popup was closed', async () => {
  // Set once `save` runs, hence the wait for that call below; the popup is closed while the
  // promise is still pending.
  let answer = () => {}
  const save = vi.fn(() => new Promise<void>(done => (answer = done)))
  const onReflash = vi.fn()
  const preference = { sections: { visitCus: '来访客户' }, load: async () => ['visitCus'], save }
  const state = mount(ReportPreferencePopup, { preference, onReflash })
  await vi.waitFor(() => expect(button('来访客户')).toBeTruthy())
  button('完成')!.click()
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  state.visible = false
  await nextTick()
  answer()
  await vi.waitFor(() => expect(onReflash).toHaveBeenCalledOnce())
})
