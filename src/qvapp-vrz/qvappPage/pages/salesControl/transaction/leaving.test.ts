/*
 * Checks for both kinds of deal page that going back asks first once an address has been typed,
 * and not before. A buyer is removed in between, because the typed address has to count even after
 * the list has changed.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import NewTransaction from './newTransaction.page.vue'
import PreSubscription from './preSubscription.page.vue'

it.each([
  [
    'a subscription',
    NewTransaction,
    () => events.emit('preSubscriptionChooseCustomer', { type: 'subscription', houses: [], customers: [] }),
  ],
  [
    'a pledge',
    PreSubscription,
    () => events.emit('preSubscriptionChooseCustomerByPreSubscription', { customers: [] }),
  ],
])('asks before %s loses an address, also after a buyer was removed', async (_, component, start) => {
  answerWith({ '/deal-cus-joint': [{ groupId: 0, jointCusList: [{ oppId: '1' }, { oppId: '2' }] }] })
  // Answers no, and is counted at the end.
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  const { page, root, tap } = mount(component)
  start()
  const addresses = () => root.querySelectorAll<HTMLInputElement>('input[aria-label="通讯地址"]')
  await vi.waitFor(() => expect(addresses()).toHaveLength(2))
  // Runs the page's back hooks up to the first that returns true, which means that the page holds
  // the user back.
  const back = () => page.hooks.systemBack.some(hook => hook() === true)
  // Nothing is typed yet, so leaving is free. Had this asked already, the count of one at the end
  // would fail.
  expect(back()).toBe(false)

  await typeInto(addresses()[0], '江南路1号')
  await tap('删除客户', 1)
  expect(addresses()).toHaveLength(1)
  expect(back()).toBe(true)
  expect(ask).toHaveBeenCalledOnce()
})
