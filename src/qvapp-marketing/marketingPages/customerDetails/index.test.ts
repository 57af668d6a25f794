/*
 * Mounts the customer details page on faked backend answers and checks what it shows and does
 * after a second report, a closed code page or a press on the phone buttons. `answerWith` sets an
 * answer per endpoint and returns a lookup of the requests sent to it, so a later answer can
 * depend on what was sent before. Whatever a test replaces is put back through `onTestFinished`,
 * even when an expectation fails.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import VerifyCustomerCode from '../verifyCustomerCode/index.page.vue'
import CustomerDetails from './index.page.vue'

it('offers no second report of a customer when the first one was made without an answer', async () => {
  const report = { repId: 1, repName: '端木青', repShowStatus: 8 }
  // Details give status 8 until a second report was sent and 1 after it: the backend took the
  // report although its answer failed.
  const sent = answerWith({
    'rep/details': () => ({ ...report, repShowStatus: sent('re-report').length ? 1 : 8 }),
    're-report': failsWith('-88'),
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root, tap } = mount(CustomerDetails, {}, '?repId=1&from=recommend')
  await tap('再次推荐')
  await vi.waitFor(() => expect(sent('re-report')).toHaveLength(1))
  await vi.waitFor(() => expect(root.textContent).not.toContain('再次推荐'))
  await vi.waitFor(() => expect(root.textContent).toContain('端木青'))
})

it('keeps showing the customer when a second report fails for want of a network', async () => {
  const report = { repId: 1, repName: '端木青', repShowStatus: 8 }
  // Here the details fail as well once the report was sent, so the page has only its first answer
  // to show.
  const sent = answerWith({
    'rep/details': () => (sent('re-report').length ? failsWith('-88')() : report),
    're-report': failsWith('-88'),
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root, tap } = mount(CustomerDetails, {}, '?repId=1&from=recommend')
  await tap('再次推荐')
  await vi.waitFor(() => expect(sent('rep/details')).toHaveLength(2))
  // Lets the failure of the second details request reach the page before the text is checked.
  await new Promise(done => setTimeout(done))
  expect(root.textContent).toContain('端木青')
})

it('has the lists renew a customer who was reported again', async () => {
  answerWith({ 'rep/details': { repId: 1, repShowStatus: 8 }, 're-report': { flag: true } })
  onTestFinished(() => void vi.restoreAllMocks())
  const renew = vi.fn()
  onTestFinished(events.on('customerRefresh', renew))
  const { tap } = mount(CustomerDetails, {}, '?repId=1&from=recommend')
  await tap('再次推荐')
  await vi.waitFor(() => expect(renew).toHaveBeenCalledWith({ repIds: [1] }))
})

it('shows that the desk has confirmed a customer once their code is closed', async () => {
  const report = { repId: 1, repShowStatus: 1, repShowStatusDesc: '待确客' }
  // A copy for each request, so the change to `report` below can't reach the page through a shared
  // object.
  answerWith({ 'rep/details': () => ({ ...report }) })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root } = mount(CustomerDetails, {}, '?repId=1')
  await expect.poll(() => root.textContent).toContain('待确客')
  const code = mount(VerifyCustomerCode, {}, '?repId=1')
  // Changed before the unmount, so that a request set off by closing the code page already finds
  // status 2.
  Object.assign(report, { repShowStatus: 2, repShowStatusDesc: '有效' })
  code.unmount()
  await expect.poll(() => root.textContent).toContain('有效')
})

it('copies and dials the real number of a hidden one, and dials nobody once the page was left', async () => {
  let answer: undefined | (() => void)
  answerWith({
    'rep/details': { repId: 1, repPhone: '176####0884', hasCompletePhone: true },
    'real-phone': () => new Promise(done => (answer = () => done('176 1234 0884'))),
  })
  const used: string[] = []
  const putBack = [
    standIn('share', { copyText: async (text: Promise<string>) => used.push(`copied ${await text}`) }),
    standIn('apps', { dial: async (number: string) => used.push(`dialled ${number}`) }),
    () => void vi.restoreAllMocks(),
    () => void stack.splice(0),
  ]
  onTestFinished(() => putBack.forEach(put => put()))
  const { page, tap } = mount(CustomerDetails, {}, '?repId=1')
  stack.push(page)
  // Clears `answer` first, so the wait ends on the request of this press and not on an earlier
  // one. `leave` runs while the number is still on its way.
  async function use(button: string, leave = () => {}) {
    answer = undefined
    await tap(button)
    await vi.waitFor(() => expect(answer).toBeTruthy())
    leave()
    answer!()
    await new Promise(done => setTimeout(done))
  }
  await use('复制号码')
  await use('拨打电话')
  await use('拨打电话', () => void stack.splice(0))
  // Three presses leave two entries, and the spaces of the answered number are gone.
  expect(used).toEqual(['copied 17612340884', 'dialled 17612340884'])
})
