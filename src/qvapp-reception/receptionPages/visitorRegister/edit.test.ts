import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import EditVisit from './edit.page.vue'

it('asks before a chosen consultant is lost', async () => {
  const backend = useBackend({
    'GET /vazaviv-basic-platform/tag/v1/tag-tree': { data: [] },
    'POST /vazaviv-crm/crm/sign/v1/tile-visit-sales': {
      data: { enableSales: [{ saleId: '7', name: '王' }] },
    },
    'POST /vazaviv-crm/crm/sign/v2/visit/check-sale-valid': { data: { enableReceive: true } },
  })
  onTestFinished(backend.end)
  const asked: string[] = []
  // Records the title and resolves to undefined, so no real dialog has to be answered.
  const ask = async ({ title }: { title: string }) => void asked.push(title)
  onTestFinished(standIn('dialogs', { ask }))
  const { root, tap } = mount(EditVisit, {}, '?pageType=create&phone=13900000001&registerMode=sddj')
  await tap('选择顾问')
  await expect.poll(() => root.querySelector('.candidate')).toBeTruthy()
  root.querySelector<HTMLElement>('.candidate')!.click()
  await tap('确定')
  // Waits until the candidates are gone, so that 返回 is tapped on the form and not while the popup
  // is still open.
  await expect.poll(() => root.querySelector('.candidate')).toBeNull()
  await tap('返回')
  await expect.poll(() => asked).toEqual(['内容尚未保存'])
})

it('keeps the name of a consultant who is confirmed before the list has loaded', async () => {
  // The request for the list never settles, so 王 can only come from the default-sale answer, and
  // the popup is confirmed while its list is still loading.
  const backend = useBackend({
    'GET /vazaviv-basic-platform/tag/v1/tag-tree': { data: [] },
    'POST /vazaviv-crm/crm/visit/v2/default-sale': { data: { saleId: '7', saleName: '王' } },
    'POST /vazaviv-crm/crm/sign/v1/tile-visit-sales': () => new Promise(() => {}),
    'POST /vazaviv-crm/crm/sign/v2/visit/check-sale-valid': { data: { enableReceive: true } },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(EditVisit, {}, '?pageType=create&phone=13900000001&registerMode=sddj')
  await expect.poll(() => root.querySelector('.consultant')?.textContent).toContain('王')
  await tap('义务接待')
  await tap('确定')
  await expect.poll(() => root.querySelector('.consultant')?.textContent).toContain('义务接待')
  expect(root.querySelector('.consultant')?.textContent).toContain('王')
})

it('shows the visitor’s name as the consultant has just corrected it', async () => {
  // The answer below hands out this same object, so changing remarkName later changes what the
  // next request gets.
  const visit = { visitId: '5', status: 1, remarkName: '陈屿' }
  const backend = useBackend({
    'GET /vazaviv-basic-platform/tag/v1/tag-tree': { data: [] },
    'GET /vazaviv-crm/crm/visit/v1/detail': () => ({ data: visit }),
  })
  onTestFinished(backend.end)
  const { root } = mount(EditVisit, {}, '?pageType=detail&phone=13900000001&visitId=5')
  await expect.poll(() => root.textContent).toContain('陈屿')
  // The name changes before the event goes out, so a request that follows the event finds the new
  // one. 陈予 is no part of 陈屿, so the last check can't pass on the old text.
  visit.remarkName = '陈予'
  events.emit('clienteleEditJump', { editType: 'edit' })
  await expect.poll(() => root.textContent).toContain('陈予')
})

it('shows when the visit was, also by times in ms', async () => {
  // Months count from 0, so 2 is March. The date is built from local parts, which keeps the
  // expected 09:30 the same in each time zone.
  const registerTime = new Date(2026, 2, 5, 9, 30).getTime()
  const data = {
    visitId: '5',
    status: 3,
    visitFollowCount: 2,
    registerTime,
    allotTime: '2026-03-05 09:31:20',
  }
  const backend = useBackend({
    'GET /vazaviv-basic-platform/tag/v1/tag-tree': { data: [] },
    'GET /vazaviv-crm/crm/visit/v1/detail': { data },
  })
  onTestFinished(backend.end)
  const { root } = mount(EditVisit, {}, '?pageType=detail&phone=13900000001&visitId=5')
  const shown = () => [...root.querySelectorAll('dd')].map(one => one.textContent)
  // One time comes as a number and the other as text with seconds; both must end at the minute.
  // Other dd elements may hold anything.
  await expect.poll(shown).toEqual(expect.arrayContaining(['2026-03-05 09:30', '2026-03-05 09:31']))
})

it('shows a record that another desk has submitted, not a form that nobody can save', async () => {
  const detail = 'GET /vazaviv-crm/crm/visit/v1/detail'
  const backend = useBackend({
    'GET /vazaviv-basic-platform/tag/v1/tag-tree': { data: [] },
    [detail]: new Error('offline'),
  })
  onTestFinished(backend.end)
  const replacePage = vi.fn(async () => ({ ok: true }) as any)
  onTestFinished(standIn('pages', { replacePage }))
  const { root, tap } = mount(EditVisit, {}, '?pageType=edit&phone=13900000001&visitId=5')
  await expect.poll(() => root.textContent).toContain('重新加载')
  // The first request fails, which brings up the button to reload. Only then does the answer
  // change to a record with status 1, so the retry is what finds it submitted.
  backend.answers[detail] = { data: { visitId: '5', status: 1 } }
  await tap('重新加载')
  // Comparing the whole list of calls also proves that the page is replaced just once.
  await expect.poll(() => replacePage.mock.calls).toEqual([[expect.stringMatching(/pageType=detail/)]])
})
