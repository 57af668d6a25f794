/*
 * Adds an assistant through the panel while the page's own data is out of date, holding the save
 * open to see what the user can do meanwhile. A second visit to the panel then checks that
 * confirming without a choice saves nothing.
 */
import { reactive } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import VisitSalers from './VisitSalers.vue'

it('adds an assistant to those whom the server holds, and lets nobody choose anew before that is saved', async () => {
  // Replaced when the PUT arrives; calling it then releases the held answer.
  let save = () => {}
  const backend = useBackend({
    // Others have changed the helpers since the page was loaded, and 乔安 has left.
    'GET /ai-voice/app/visit/5': { data: { visit: { minorSaleUsers: [{ id: '3', name: '乔安' }] } } },
    'GET /ai-voice/organization/user/sales-list': { data: [{ userId: '2', userName: '林晓' }] },
    'PUT /ai-voice/visit/minor-sales': () => new Promise(done => (save = () => done({}))),
  })
  const detail = reactive({ visit: { id: '5' }, canEditMinorSales: true })
  onTestFinished(backend.end)
  const { root, tap } = mount(VisitSalers, { visible: true, detail })
  const find = (what: string) => root.querySelector<HTMLElement>(what)

  await tap('编辑辅销')
  await expect.poll(() => find('.person'), { message: backend.paths().join() }).toBeTruthy()
  find('.person')!.click()
  await tap('确定')
  // The edit button is gone while the save is pending, and comes back only after the answer.
  await expect.poll(() => find('[aria-label=编辑辅销]')).toBeNull()
  save()
  await expect.poll(() => find('[aria-label=编辑辅销]')).toBeTruthy()
  // The page knew of no helpers, so '3' can only come from the visit as read again before saving.
  expect(backend.requests.at(-1)?.data).toEqual({ visitId: '5', minorUserIds: ['2', '3'] })
  expect(detail.visit).toMatchObject({ minorSaleUsers: [{ name: '林晓' }, { name: '乔安' }] })

  const lists = () => backend.paths().filter(path => path.endsWith('/sales-list')).length
  await tap('编辑辅销')
  // Opening the panel again asks for the staff anew instead of reusing the first list.
  await expect.poll(lists).toBe(2)
  await expect.poll(() => find('.person')).toBeTruthy()
  await tap('确定')
  expect(backend.paths().filter(path => path.endsWith('/minor-sales'))).toHaveLength(1)
})
