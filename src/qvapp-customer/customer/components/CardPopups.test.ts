/*
 * Mounts the popups of the customer cards against a scripted backend and checks what they show
 * after its answers. One test reads the pin button, one holds the save of the card fields open to
 * see how the popup behaves meanwhile, and one checks that a change taken back lets the popup
 * close. The tests share one backend, set the answers they need before mounting, and reach the
 * popups through the object that `useCardFields` returns.
 */
import { h, nextTick } from 'vue'
import { afterAll, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { useCardFields } from '../useCardFields'
import CardPopups from './CardPopups.vue'

const backend = useBackend()
afterAll(backend.end)
const lookup = 'GET /saas/app/page-config/top-up'

it.each([
  ['not pinned', {}, '置顶到工作台', false],
  ['pinned', { data: { id: '9', ifHidden: false } }, '取消置顶', false],
  ['not known', { code: '500', msg: '繁忙' }, '置顶到工作台', true],
])('offers the pin of a customer who is %s', async (_, answer, text, disabled) => {
  // A lookup recorded by an earlier case would otherwise satisfy the wait below before this case
  // has asked anything.
  backend.requests.length = 0
  backend.answers[lookup] = answer
  const { root, view } = mount(CardPopups, { cards: useCardFields(() => {}) })
  view.listeners.openEditPop({ vorId: '7', id: '7' })
  await vi.waitFor(() => expect(backend.paths()).toContain(lookup))
  // The request is recorded before its answer has reached the button, so one timer turn lets the
  // pending promises and the rendering finish.
  await new Promise(done => setTimeout(done))
  const pin = root.querySelector<HTMLButtonElement>('.pin')!
  expect([pin.textContent!.trim(), pin.disabled]).toEqual([text, disabled])
})

const field = (cardValue: string) => ({ cardName: cardValue, cardValue, show: true })

it.each([
  ['takes no move and closes when they are stored', false],
  ['stays open with them when it was closed and opened again', true],
])('while card fields are on their way, the popup %s', async (_, reopens) => {
  const path = '/customer/customer/list-page/config'
  let answer = (_: object) => {}
  backend.answers[`GET ${path}`] = { data: ['a', 'b', 'c'].map(field) }
  // The save stays open until the test calls `answer`, which takes over the resolver of this
  // promise.
  backend.answers[`POST ${path}`] = () => new Promise(resolve => (answer = resolve))
  let cards!: ReturnType<typeof useCardFields>
  const { root, tap } = mount({
    setup() {
      cards = useCardFields(() => {})
      return () => h(CardPopups, { cards })
    },
  })
  const { cardFieldPopup: popup, openCardFieldPopup } = cards
  await openCardFieldPopup()
  await tap('a')
  await tap('保存')
  await vi.waitFor(() => expect(root.querySelector('.panel[inert]')).toBeTruthy())
  if (reopens) {
    // The answer that comes later belongs to the earlier opening, so it must not close the popup
    // that was opened anew.
    popup.visible = false
    await nextTick()
    await openCardFieldPopup()
  }
  answer({})
  await vi.waitFor(() => expect(cards.cardConfigList.value.filter(({ show }) => show)).toHaveLength(2))
  await nextTick()
  // Hiding a leaves two of the three fields in both cases; only the visibility differs.
  expect([popup.visible, popup.showList.length]).toEqual([reopens, 2])
})

it('closes without a question when a field was hidden and shown again', async () => {
  backend.answers['GET /customer/customer/list-page/config'] = { data: ['a', 'b'].map(field) }
  const cards = useCardFields(() => {})
  const { tap } = mount(CardPopups, { cards })
  await cards.openCardFieldPopup()
  await tap('a')
  await tap('a')
  await tap('编辑客户卡片')
  expect(cards.cardFieldPopup.visible).toBe(false)
})
