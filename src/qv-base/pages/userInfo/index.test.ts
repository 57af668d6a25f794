import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '../../testing/backend'
import { mount, typeInto } from '../../testing/mount'
import { getUserInfoSync, setUserInfoSync } from '../../utils/store'
import UserInfo from './index.page.vue'

it('stores the name that was saved, not what is typed into the next field by then', async () => {
  let answer = () => {}
  const backend = useBackend({
    'PUT /saas/v2/user/edit:name': () => new Promise(done => (answer = () => done({}))),
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  setUserInfoSync({ id: '1', name: '许诺', workYears: 3 })
  const { root, tap } = mount(UserInfo)
  const dialog = () => root.querySelector('[role=dialog]')
  const field = () => root.querySelector<HTMLInputElement>('[role=dialog] input')

  await tap('用户姓名')
  await typeInto(field(), '许一诺')
  await tap('保存')
  await vi.waitFor(() => expect(backend.requests.some(({ data }) => data?.name === '许一诺')).toBe(true))
  dialog()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await expect.poll(dialog).toBeNull()
  await tap('工作年限')
  await typeInto(field(), '5')
  answer()
  await expect.poll(() => getUserInfoSync().name).not.toBe('许诺')
  expect(getUserInfoSync().name).toBe('许一诺')
})
