/*
 * Loads both desk lists to their end, opens a visitor from the last page and returns, expecting
 * fresh data without losing any loaded row. Hiding and showing the page stands for the trip to the
 * visitor and back.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { hidePage, showPage } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import SelfRegistrations from './visitorRegister/auto.page.vue'
import DeskVisits from './visitorOrder/reception.page.vue'

// Draws each row through the slot, so that counting names in the page text covers the whole list.
vi.mock('@/components/page/WindowedRows.vue', () => ({
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(item => slots.default({ item })),
}))
afterEach(() => void vi.restoreAllMocks())

it.each([
  ['visit list', DeskVisits],
  ['self-registrations', SelfRegistrations],
])('the %s keeps all loaded visitors when the desk comes back from one', async (_, page) => {
  // The closing 号 keeps names apart in a text search: 访客1号 is not part of 访客11号.
  const visits = Array.from({ length: 25 }, (_, at) => ({
    visitId: String(at),
    remarkName: `访客${at}号`,
    phone: `139000000${at + 10}`,
    status: 0,
  }))
  // Pages hold 10, 10 and 5 rows. The rows are copied, so the later rename can reach the screen
  // only through a new request.
  const answer = (pageNo: number) => ({
    data: visits.slice(10 * pageNo - 10, 10 * pageNo).map(one => ({ ...one })),
    totalPages: 3,
  })
  answerWith({
    '/v3/visit': (query: { pageNo: number }) => answer(query.pageNo),
    ...Object.fromEntries([1, 2, 3].map(at => [`/v1/sign?pageNo=${at}&pageSize=10`, () => answer(at)])),
  })
  const openPage = vi.fn(async () => ({ ok: true }) as any)
  onTestFinished(standIn('pages', { openPage }))
  const list = mount(page)
  const names = () => visits.filter(one => list.root.textContent.includes(one.remarkName)).length
  for (const loaded of [10, 20, 25]) {
    await expect.poll(names).toBe(loaded)
    await list.page.hooks.reachBottom[0]()
  }
  await list.tap('访客24号')
  await expect.poll(() => openPage.mock.calls).toHaveLength(1)

  // The renamed visitor is on the third page, so reloading just the first page would not pass.
  visits[24].remarkName = '周宁'
  hidePage(list.page)
  showPage(list.page)
  await expect.poll(() => list.root.textContent).toContain('周宁')
  expect(names()).toBe(25)
})
