/** An answer that a page needs to open the next one may come after the user has left. */
import { expect, it, onTestFinished, vi } from 'vitest'
import LastVisitCustomerRow from '@/components/customer/lastVisitBindPop/LastVisitCustomerRow.vue'
import PracticeDetail from '@/pages/ai-coach/detail.page.vue'
import { stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ArchiveCustomerCell from '@/qvapp-aicard/components/ArchiveCustomerCell.vue'

const customer = { id: '5', name: '林晓' }
it.each([
  ['a practice', PracticeDetail, {}, '开始陪练', 'POST /ai-voice-practice/api/practice/code'],
  ['a visit', LastVisitCustomerRow, { info: { customer } }, '林晓', 'GET /ai-voice/visit-score/find/config'],
  [
    'a customer',
    ArchiveCustomerCell,
    { cardInfo: customer },
    '林晓',
    'GET /ai-voice/app/customer/get-vor-id',
  ],
])('opens %s only while the user is still there', async (_, view, props, button, request) => {
  const openPage = vi.fn(async () => ({ ok: true }))
  const putBack = [standIn('pages', { openPage } as never), () => void stack.splice(0)]
  const waiting: (() => void)[] = []
  const backend = useBackend({
    [request]: () => new Promise(done => waiting.push(() => done({ data: '7' }))),
  })
  onTestFinished(() => [...putBack, backend.end].forEach(end => end()))
  const { page, tap } = mount(view, props, '?id=7')
  async function open(leave = () => {}) {
    stack.push(page)
    await tap(button)
    await vi.waitFor(() => expect(waiting).toHaveLength(1))
    leave()
    waiting.pop()!()
    await new Promise(done => setTimeout(done))
    return openPage.mock.calls.length
  }
  expect(await open(() => void stack.splice(0))).toBe(0)
  expect(await open()).toBe(1)
})
