import { afterEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { pageKey } from '@/platform/pages/hooks'
import { loadPage, makePage, unloadPage } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import Recommend from './index.page.vue'

vi.mock('@/vorenza/qv-base/utils/gutils', async original => ({
  ...(await original<object>()),
  getRoleEstateInfo: () => ({ estate: { estateId: '5', estateName: '云栖' }, tenant: { tenantId: '1' } }),
}))
vi.mock('@/vorenza/qv-base/components/QvCustomTabbar.vue', () => ({ default: () => null }))
afterEach(() => vi.restoreAllMocks())

function open() {
  const page = makePage('/qvapp-marketing/marketingPages/customerRecommend/index', Recommend)
  const root = document.createElement('div')
  const app = createApp(Recommend).provide(pageKey, page)
  app.mount(root)
  loadPage(page)
  const button = () => [...root.querySelectorAll('button')].find(one => one.textContent?.includes('立即推荐'))
  return {
    nameBox: () => root.querySelector('input'),
    async submit() {
      await vi.waitFor(() => expect(button()).toBeTruthy())
      button()!.click()
    },
    close() {
      unloadPage(page)
      app.unmount()
    },
  }
}

it('ends the overlay of the page that shows the form again while it is being sent', async () => {
  const backend = useBackend()
  const putBack = standIn('pages', { openPage: async () => ({ ok: true }) })
  let release!: () => void
  const name = { colName: 'cusName', fieldName: '客户姓名', fieldFormat: 1, enableEdit: true, fieldValue: '' }
  const sent = answerWith({
    'rep-cus-detail': { form: [{ data: [name] }] },
    'add-rep-agent-report': () => new Promise<null>(done => (release = () => done(null))),
  })
  const first = open()
  await vi.waitFor(() => expect(first.nameBox()).toBeTruthy())
  first.nameBox()!.value = '端木青'
  first.nameBox()!.dispatchEvent(new Event('input'))
  await first.submit()
  await vi.waitFor(() => expect([sent('add-rep-agent-report').length, backend.toasts]).toEqual([1, []]))
  first.close()
  const second = open()
  await second.submit()
  expect(backend.isLoading()).toBe(true)
  release()
  await vi.waitFor(() => expect(backend.isLoading()).toBe(false))
  expect(sent('add-rep-agent-report')).toHaveLength(1)
  second.close()
  putBack()
  backend.end()
})
