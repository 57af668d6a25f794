/*
 * Tests where the menu of a visit leads. Navigation is replaced by spies that write to `moves`,
 * and a fake backend looks up the customer, so each test compares the moves, and where needed the
 * toasts, after the lookup has been answered.
 */
import { createApp, h, nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as pages from '@/platform/pages'
import { useBackend } from '@/qv-base/testing/backend'
import VisitMorePopup, { type VisitMore } from './VisitMorePopup.vue'

let backend: ReturnType<typeof useBackend>
let root: HTMLElement
let popup: { show(info: VisitMore): void; onClose(): void }
let close: () => void
const moves: string[] = []

beforeEach(() => {
  moves.length = 0
  vi.spyOn(pages, 'openPage').mockImplementation((async (url: string) => moves.push(url)) as never)
  vi.spyOn(pages, 'goBack').mockImplementation((async () => moves.push('back')) as never)
  // Only customer 2 is known and gets the id 1; others get an empty id, which the popup has to
  // treat as a failure.
  backend = useBackend({
    'GET /ai-voice/app/customer/get-vor-id': ({ data }) => ({ data: data.customerId === '2' ? '1' : '' }),
  })
  root = document.createElement('div')
  const app = createApp({
    render: () => h(VisitMorePopup, { visitSpecial: 1, ref: view => (popup = view as never) }),
  })
  app.mount(root)
  close = () => app.unmount()
})
afterEach(() => {
  close()
  backend.end()
  vi.restoreAllMocks()
})

// A visit opened from the customer's page goes back instead of opening that page a second time.
it.each([
  [{ id: '2' }, ['/qvapp-customer/detail/index?id=1'], []],
  [{ id: '2', from: 'customer' }, ['back'], []],
  [{ id: '3' }, [], ['获取详情失败']],
])('leads from the visit of %o to the customer', async (info, moved, toasts) => {
  popup.show(info)
  await nextTick()
  // The second button is skipped. The third offers to restore the visit because `visitSpecial` is
  // 1.
  const [detail, , special] = root.querySelectorAll<HTMLElement>('.items button')
  expect(special.textContent).toBe('恢复正常来访')
  detail.click()
  await new Promise(done => setTimeout(done))
  expect([moves, backend.toasts]).toEqual([moved, toasts])
})

it('moves nobody who has closed the menu before the customer is known', async () => {
  popup.show({ id: '2' })
  await nextTick()
  root.querySelector<HTMLElement>('.items button')!.click()
  // Closed while the lookup is still under way, so its answer comes too late to move anybody.
  popup.onClose()
  await new Promise(done => setTimeout(done))
  expect(moves).toEqual([])
})
