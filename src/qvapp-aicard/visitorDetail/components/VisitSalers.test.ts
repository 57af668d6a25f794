import { reactive } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import VisitSalers from './VisitSalers.vue'

it('lets nobody choose the assistants anew before the last choice is saved', async () => {
  let save = () => {}
  const backend = useBackend({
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
  await expect.poll(() => find('[aria-label=编辑辅销]')).toBeNull()
  save()
  await expect.poll(() => find('[aria-label=编辑辅销]')).toBeTruthy()
  expect(detail.visit).toMatchObject({ minorSaleUsers: [{ id: '2', name: '林晓' }] })
})
