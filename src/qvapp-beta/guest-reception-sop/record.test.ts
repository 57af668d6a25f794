/*
 * Tests the record page against delayed, failing and lost answers. The backend handlers either
 * return promises that the test settles itself or change a stored value, so each test fixes the
 * order in which answers arrive. They cover the right to edit, a customer read again after a
 * failure, and the saving of an intent level.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Record from './record.page.vue'

/**
 * Mock factories are lifted above the imports, so the spy they use has to be hoisted too.
 */
const open = vi.hoisted(() => vi.fn())
vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))
vi.mock('@/components/popup/QvEditPopup.vue', () => ({
  default: { setup: (_: object, { expose }: any) => (expose({ open }), () => null) },
}))

const openRecord = () => mount(Record, {}, '?id=3&vorId=7')

it.each([
  ['EDIT', 1, []],
  ['VIEW', 0, ['暂无编辑权限']],
  ['NONE', 0, ['暂无编辑权限']],
])('a tap on edit waits for the right: %s', async (authority, opened, toasts) => {
  // The spy is shared by the three cases and would otherwise carry over the call of the first.
  open.mockClear()
  let respond!: () => void
  const backend = useBackend({
    'GET /customer/customer-collaborate/user-authority': () =>
      new Promise(done => (respond = () => done({ data: { authority } }))),
  })
  onTestFinished(backend.end)
  const { tap } = openRecord()
  await tap('编辑盘客总结')
  await new Promise(done => setTimeout(done))
  // Neither the popup nor a refusal may appear while the right is still unknown.
  expect([open.mock.calls.length, backend.toasts]).toEqual([0, []])
  respond()
  await vi.waitFor(() => expect([open.mock.calls.length, backend.toasts]).toEqual([opened, toasts]))
})

it('shows the customer after a pull, once the request works again', async () => {
  const customer = 'GET /customer/customer/detail/7'
  const backend = useBackend({ [customer]: { code: '500', msg: '客户服务繁忙' } })
  onTestFinished(backend.end)
  const { page, root } = openRecord()
  await vi.waitFor(() => expect(backend.toasts).toContain('客户服务繁忙'))
  // The handlers are looked up by key at each request, so the next read gets this answer.
  backend.answers[customer] = { data: { vorId: '7', cusName: '林先生' } }
  for (const refresh of page.hooks.pullDown) void refresh()
  await vi.waitFor(() => expect(root.textContent).toContain('林先生'))
})

it('takes no second intent level while the first is being saved', async () => {
  const level = '/panke/panke/sop/v1/options/salesPitchIntent'
  let saved = () => {}
  const backend = useBackend({
    'POST /panke/panke/sop/v2/detail/3': { data: { id: '3' } },
    [`GET ${level}`]: { data: { options: [{ value: 'A', valueId: '1' }] } },
    // The save stays pending until saved is called, which keeps the row in its busy state for the
    // check.
    [`POST ${level}/update`]: () => new Promise(done => (saved = () => done({}))),
  })
  onTestFinished(backend.end)
  const { root, tap } = openRecord()
  await tap('销经意向级别')
  await tap('A')
  await tap('确定')
  const row = () =>
    [...root.querySelectorAll('button')].find(one => one.textContent.includes('销经意向级别'))!
  // An inert ancestor takes no taps, and this is how the page blocks a second choice. It has to
  // disappear after the save, or the row would stay dead.
  await expect.poll(() => Boolean(row().closest('[inert]'))).toBe(true)
  saved()
  await expect.poll(() => Boolean(row().closest('[inert]'))).toBe(false)
  expect(row().textContent).toContain('A')
})

it('keeps a chosen intent level when a refresh from before answers late', async () => {
  const detail = 'POST /panke/panke/sop/v2/detail/3'
  const level = '/panke/panke/sop/v1/options/salesPitchIntent'
  let stored = 'B'
  const backend = useBackend({
    [detail]: () => ({ data: { id: '3', salesManagerIntentLevel: stored } }),
    [`GET ${level}`]: { data: { options: [{ value: 'A', valueId: '1' }] } },
    // The server changes its value during the save, so reads that begin later return A.
    [`POST ${level}/update`]: () => ((stored = 'A'), {}),
  })
  onTestFinished(backend.end)
  const { page, root, tap } = openRecord()
  await tap('销经意向级别B')
  let answerOld = () => {}
  // The normal handler is put aside for one refresh, which gets an old answer with B that stays
  // open. It is restored right after, so reads after the save see the stored value.
  const now = backend.answers[detail]
  backend.answers[detail] = () =>
    new Promise(done => (answerOld = () => done({ data: { id: '3', salesManagerIntentLevel: 'B' } })))
  for (const refresh of page.hooks.pullDown) void refresh()
  backend.answers[detail] = now
  await tap('A')
  await tap('确定')
  await expect.poll(() => root.textContent).toContain('销经意向级别A')
  answerOld()
  // Time for the old answer to pass through the page. If it were taken, B would replace A here.
  await new Promise(done => setTimeout(done, 50))
  expect(root.textContent).toContain('销经意向级别A')
})

it('shows the intent level that the server has after a lost answer', async () => {
  const level = '/panke/panke/sop/v1/options/salesPitchIntent'
  let stored = 'B'
  const backend = useBackend({
    'POST /panke/panke/sop/v2/detail/3': () => ({ data: { id: '3', salesManagerIntentLevel: stored } }),
    [`GET ${level}`]: { data: { options: [{ value: 'A', valueId: '1' }] } },
    // The value is stored although the request fails, so the page can show A only by reading the
    // detail again.
    [`POST ${level}/update`]: () => ((stored = 'A'), new Error('request:fail')),
  })
  onTestFinished(backend.end)
  const { root, tap } = openRecord()
  await tap('销经意向级别B')
  await tap('A')
  await tap('确定')
  await expect.poll(() => root.textContent).toContain('销经意向级别A')
})
