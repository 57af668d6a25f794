import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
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
  onTestFinished(backend.end)
  const { root, tap } = mount(Preview, {}, '?vorId=7&todoId=3')

  await tap('立即发送短信')
  const question = () => root.querySelector('.complete-phone')!.innerHTML
  const asked = question()
  expect(root.querySelectorAll('.complete-phone input')).toHaveLength(0)
  respond()
  await new Promise(done => setTimeout(done))
  expect(question()).toBe(asked)

  await tap('取消')
  await tap('立即发送短信')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['发送成功']))
  expect(backend.requests.at(-1)!.data).toMatchObject({ customerPhone: '13812346620', todoId: '3' })
})
