/*
 * Runs the customer page through its limit on added buyers, with and without a subscription behind
 * the deal. Each case starts with five chosen customers, ticks some more, taps the next step and
 * expects either a page to open or a toast.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import ChooseCustomer from './index.page.vue'

const customers = Array.from({ length: 10 }, (_, at) => ({ oppId: String(at), name: `客户${at}` }))
const cus = customers.slice(0, 5)

// The columns are the trade id, how many customers to tick, and the expected toasts. With trade
// '7' the first five are free, so 5 + 4 passes; without a trade all five count, which is over
// four.
it.each([
  ['lets a subscription with five buyers become a signing', '7', 0, []],
  ['lets four customers join the buyers of the subscription', '7', 4, []],
  ['has one of five reserved customers removed', '', 0, ['本次最多能添加4个']],
])('%s', async (_, tradeId, added, refusals) => {
  answerWith({ '/sale-belong-cus-page': { data: customers } })
  const [showToast, openPage] = [vi.fn(), vi.fn(async () => ({ ok: false }))]
  onTestFinished(standIn('dialogs', { showToast }))
  onTestFinished(standIn('pages', { openPage }))
  const { root, tap } = mount(ChooseCustomer)
  // Sent after mounting, when the page is there to receive it.
  events.emit('transactionParams', { type: 'signing', houses: [], tradeId, cus })
  for (const { name } of customers.slice(5, 5 + added)) await tap(name)
  // A tap may wait for an order check, so the rows are polled until all are ticked.
  await expect.poll(() => root.querySelectorAll('[aria-checked=true].row')).toHaveLength(5 + added)
  await tap('下一步')
  await expect.poll(() => openPage.mock.calls.length + showToast.mock.calls.length).toBe(1)
  expect(showToast.mock.calls.flat()).toEqual(refusals)
})
