import { expect, it, onTestFinished, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { pageKey } from '@/platform/pages/hooks'
import { makePage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import Preview from './preview.page.vue'

vi.mock('@/components/popup/Dialog.vue', async () => {
  const { h } = await import('vue')
  return {
    default: ({ visible }: { visible: boolean }, { slots }: any) => visible && h('div', slots.default()),
  }
})

it('asks for the whole number when the customer has not loaded, also once the number arrives', async () => {
  let respond = () => {}
  const backend = useBackend({
    'GET /customer/customer/detail/7': () =>
      new Promise(done => (respond = () => done({ data: { cusName: '林晓', cusPhone: '13812346620' } }))),
  })
  const page = makePage('/preview?vorId=7&todoId=3')
  page.loaded = true
  const root = document.createElement('div')
  const app = createApp(Preview).provide(pageKey, page)
  app.mount(root)
  onTestFinished(() => {
    app.unmount()
    backend.end()
  })
  const button = (name: string) =>
    [...root.querySelectorAll('button')].find(one => one.textContent!.trim() === name)!

  button('立即发送短信').click()
  await nextTick()
  const question = () => root.querySelector('.complete-phone')!.innerHTML
  const asked = question()
  expect(root.querySelectorAll('.complete-phone input')).toHaveLength(0)
  respond()
  await new Promise(done => setTimeout(done))
  expect(question()).toBe(asked)

  button('取消').click()
  await nextTick()
  button('立即发送短信').click()
  await vi.waitFor(() => expect(backend.toasts).toEqual(['发送成功']))
  expect(backend.requests.at(-1)!.data).toMatchObject({ customerPhone: '13812346620', todoId: '3' })
})
