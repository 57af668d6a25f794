import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import Recommend from './index.page.vue'

vi.mock('@/vorenza/qv-base/utils/gutils', async original => ({
  ...(await original<object>()),
  getRoleEstateInfo: () => ({ estate: { estateId: '5', estateName: '云栖' }, tenant: { tenantId: '1' } }),
}))
vi.mock('@/vorenza/qv-base/components/QvCustomTabbar.vue', () => ({ default: () => null }))
afterEach(() => vi.restoreAllMocks())

it('ends the overlay of the page that shows the form again while it is being sent', async () => {
  const backend = useBackend()
  const putBack = standIn('pages', { openPage: async () => ({ ok: true }) })
  let release!: () => void
  const name = { colName: 'cusName', fieldName: '客户姓名', fieldFormat: 1, enableEdit: true, fieldValue: '' }
  const sent = answerWith({
    'rep-cus-detail': { form: [{ data: [name] }] },
    'add-rep-agent-report': () => new Promise<null>(done => (release = () => done(null))),
  })
  onTestFinished(() => {
    putBack()
    backend.end()
  })
  const first = mount(Recommend)
  await typeInto(await vi.waitUntil(() => first.root.querySelector('input')), '端木青')
  await first.tap('立即推荐')
  await vi.waitFor(() => expect([sent('add-rep-agent-report').length, backend.toasts]).toEqual([1, []]))
  first.unmount()
  await mount(Recommend).tap('立即推荐')
  expect(backend.isLoading()).toBe(true)
  release()
  await vi.waitFor(() => expect(backend.isLoading()).toBe(false))
  expect(sent('add-rep-agent-report')).toHaveLength(1)
})
