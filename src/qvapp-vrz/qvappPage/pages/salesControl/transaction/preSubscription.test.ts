/*
 * Follows a pledge from the choice of a customer to the submitted record, and checks that masked
 * phone numbers stop it. In the first test two mounted pages talk through events: the chooser gets
 * the houses, and its next step hands them on with the customer. The second test starts the pledge
 * page directly with the event it listens for.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { openPage } from '@/platform/pages'
import { standIn } from '@/platform/phone'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import ChooseCustomer from '../chooseCustomer/index.page.vue'
import PreSubscription from './preSubscription.page.vue'

// Keeps the rest of the module real and replaces openPage alone, since the test mounts both pages
// itself.
vi.mock('@/platform/pages', async original => ({ ...(await original()), openPage: vi.fn() }))

const buyer = { oppId: '1', name: '林晓', cardNo: 'E1', cardType: 2, address: '江南路1号' }
const houses = ['1101', '1102', '1103', '1104'].map(id => ({ houseId: id, houseName: `3号楼-${id}` }))

// The columns are the number of houses handed over, the removals tapped, and the ids expected in
// the record. With four houses and 1102 removed, the other three stay in order.
it.each([
  ['the house that it began at', 1, [], ['1101']],
  ['no house once that was removed', 1, ['移除3号楼-1101'], []],
  ['the rest of a group that is sold together', 4, ['移除3号楼-1102'], ['1101', '1103', '1104']],
])('a pledge names %s', async (_, count, removals, houseIds) => {
  vi.mocked(openPage).mockResolvedValue({ ok: true } as Awaited<ReturnType<typeof openPage>>)
  const sent = answerWith({
    '/sale-belong-cus-page': { data: [{ ...buyer, phones: ['13812346620'] }], totalPages: 1 },
    '/deal-cus-joint': [{ groupId: 0, jointCusList: [{ ...buyer, phone: '13812346620' }] }],
  })
  const chooser = mount(ChooseCustomer)
  // Mounted before the customer is chosen, so that it is listening when the chooser passes the
  // deal on.
  const { root, tap } = mount(PreSubscription)
  events.emit('transactionParams', { type: 'preSubscription', houses: houses.slice(0, count) })
  await chooser.tap('林晓')
  await chooser.tap('下一步')
  await tap('认筹房源：')
  for (const name of removals) await tap(name)
  await tap('关闭')
  await typeInto(root.querySelector('input[aria-label="认筹金额"]'), '80000')
  await tap('认筹失效日期')
  await tap('确定')
  await tap('提交')
  await vi.waitFor(() => expect(sent('/app/add')).toHaveLength(1))
  // The last removal may leave no house at all. The pledge is still sent then, with an empty list.
  expect(sent('/app/add')[0].addPreApplyDetail.houseIds).toEqual(houseIds)
})

/** Outside the mainland only the last digits are kept. */
it.each(['135****0685', '****0685'])('refuses a buyer with %s, at once and at the end', async phone => {
  const toasts = vi.fn()
  onTestFinished(standIn('dialogs', { showToast: toasts }))
  // Only the second customer is masked. One hidden number in the group is enough for a refusal.
  const partner = { ...buyer, oppId: '2', phone }
  answerWith({
    '/deal-cus-joint': [{ groupId: 1, jointCusList: [{ ...buyer, phone: '13812346620' }, partner] }],
  })
  const { tap } = mount(PreSubscription)
  events.emit('preSubscriptionChooseCustomerByPreSubscription', { customers: [buyer] })
  const refusal = ['当前客户存在隐号联名，请先补全隐号再进行交易']
  // Each entry of mock.calls is a list of arguments, hence the message in an array. This first
  // refusal comes from loading the customers, before anything is tapped.
  await expect.poll(() => toasts.mock.calls).toEqual([refusal])
  await tap('提交')
  // Submitting has to refuse again with the same message, which makes two calls in all.
  await expect.poll(() => toasts.mock.calls).toEqual([refusal, refusal])
})
