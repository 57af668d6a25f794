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
  backend.requests.length = 0
  backend.answers[lookup] = answer
  const { root, view } = mount(CardPopups, { cards: useCardFields(() => {}) })
  view.listeners.openEditPop({ vorId: '7', id: '7' })
  await vi.waitFor(() => expect(backend.paths()).toContain(lookup))
  await new Promise(done => setTimeout(done))
  const pin = root.querySelector<HTMLButtonElement>('.pin')!
  expect([pin.textContent!.trim(), pin.disabled]).toEqual([text, disabled])
})
