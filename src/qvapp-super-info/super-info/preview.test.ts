import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { mount, typeInto } from '@/qv-base/testing/mount'
import Preview from './preview.page.vue'

vi.mock('@/composables/goBackOrHome')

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

it('is locked while it sends to a number from the dialog, and leaves then', async () => {
  let respond = () => {}
  const backend = useBackend({
    'POST /super-info/departure/follow/content/send/message': () =>
      new Promise(done => (respond = () => done({ data: true }))),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(Preview, {}, '?vorId=7&todoId=3')
  await tap('立即发送短信')
  await tap('修改手机号')
  await typeInto(root.querySelector('.whole'), '13812346620')
  await tap('发送')
  await vi.waitFor(() =>
    expect(backend.requests.at(-1)!.data).toMatchObject({ customerPhone: '13812346620' }),
  )
  expect(root.querySelector('.page-body')!.hasAttribute('inert')).toBe(true)
  respond()
  await vi.waitFor(() => expect(goBackOrHome).toHaveBeenCalledOnce(), 3000)
})
