/*
 * Runs the visit status form inside a small host that owns its visibility and collects what it
 * sends. The shared state, root and close are set up before each test and torn down after it, and
 * tap presses buttons by their visible text. The tests cover what is kept or forgotten when the
 * visit type changes.
 */
import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, it } from 'vitest'
import SubmitVisitStatus, { type SpecialVisit } from './SubmitVisitStatus.vue'

const state = reactive({ visible: true })
let sent: SpecialVisit[]
let root: HTMLElement
let close: () => void

beforeEach(async () => {
  sent = []
  state.visible = true
  root = document.createElement('div')
  const app = createApp({
    render: () =>
      h(SubmitVisitStatus, {
        ...state,
        'onUpdate:visible': now => (state.visible = now),
        onConfirm: visit => sent.push(visit),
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
afterEach(() => close())

const button = (text: string) =>
  [...root.querySelectorAll('button')].find(one => one.textContent!.trim() === text)!
const isChosen = (text: string) => button(text).getAttribute('aria-checked') === 'true'
async function tap(...texts: string[]) {
  for (const text of texts) {
    button(text).click()
    // A tap can change which buttons exist or are enabled, so the next lookup waits for the
    // render.
    await nextTick()
  }
}

it('forgets the reason with the type, and sends the one that is chosen', async () => {
  await tap('老客户', '无效')
  // Changing the type dropped the chosen reason, so there is nothing to confirm yet.
  expect(button('确定').disabled).toBe(true)
  await tap('借厕所', '无效', '确定')
  expect(sent).toEqual([{ visitType: '0', visitLabel: 'borrowing_toilet', specialReason: '借厕所' }])
  // The host closes it once that is saved; then it begins anew.
  expect([state.visible, isChosen('借厕所')]).toEqual([true, true])
  state.visible = false
  await nextTick()
  state.visible = true
  await nextTick()
  expect([isChosen('有效'), button('确定').disabled]).toEqual([true, true])
})

it('takes 20 characters of own words, an emoji as one', async () => {
  await tap('其他')
  const field = root.querySelector('textarea')!
  expect(field.value).toBe('其他')
  // Each of these emoji takes two UTF-16 units, so a limit on string length would stop at ten.
  field.value = '🏠'.repeat(21)
  field.dispatchEvent(new Event('input'))
  await nextTick()
  await nextTick()
  expect(root.querySelector('.own span')!.textContent).toBe('20/20')
  // Unlike a chosen reason, own words survive the change of type and are sent with it.
  await tap('老客户', '其他', '确定')
  expect(sent).toEqual([{ visitType: '1', visitLabel: 'effective_other', specialReason: '🏠'.repeat(20) }])
})
