/*
 * Mounts the profile page, changes fields through its dialog and compares the stored record with
 * what was saved. The cases are about answers that come late, in the wrong order or not at all. To
 * hold an answer back, a handler returns a promise and leaves its resolver in `answer`, which the
 * test calls when the moment has come.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { isMasked } from '@/platform/masked'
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
  // Only once the request has arrived does `answer` hold the real resolver; called earlier, it
  // would do nothing.
  await vi.waitFor(() => expect(backend.requests.some(({ data }) => data?.name === '许一诺')).toBe(true))
  dialog()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await expect.poll(dialog).toBeNull()
  await tap('工作年限')
  await typeInto(field(), '5')
  answer()
  // Waits for any change and compares afterwards, so that a wrongly stored '5' shows up as a plain
  // difference and not as a timeout.
  await expect.poll(() => getUserInfoSync().name).not.toBe('许诺')
  expect(getUserInfoSync().name).toBe('许一诺')
})

it('keeps the newer of two changes when the answer to the older one comes last', async () => {
  let record = { id: '1', name: '许诺', workYears: 3 }
  let answer = () => {}
  const backend = useBackend({
    'PUT /saas/v2/user/edit:name': ({ data }) => {
      // The change is saved at once and only its answer waits. That answer is a snapshot with 3
      // years of work, so storing it whole after the second save would undo the 5.
      const saved = (record = { ...record, ...data })
      return new Promise(done => (answer = () => done({ data: saved })))
    },
    'PUT /saas/v2/user/edit:workYear': ({ data }) => ({ data: (record = { ...record, ...data }) }),
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  setUserInfoSync(record)
  const { root, tap } = mount(UserInfo)
  const dialog = () => root.querySelector('[role=dialog]')
  const field = () => root.querySelector<HTMLInputElement>('[role=dialog] input')

  await tap('用户姓名')
  await typeInto(field(), '许一诺')
  await tap('保存')
  await expect.poll(() => record.name).toBe('许一诺')
  dialog()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await expect.poll(dialog).toBeNull()
  await tap('工作年限')
  await typeInto(field(), '5')
  await tap('保存')
  // Gives the second save time to get as far as it can before the first answer is let go.
  await new Promise(done => setTimeout(done, 50))
  answer()
  await expect.poll(isMasked).toBe(false)
  expect(getUserInfoSync()).toMatchObject({ name: '许一诺', workYears: 5 })
})

it('shows the name that the server has after a lost answer', async () => {
  let name = '许诺'
  // The PUT handler changes `name` and then fails, as when the connection breaks after the server
  // has saved. Only the GET can tell the page the new name.
  const backend = useBackend({
    'GET /saas/v2/user/info': () => ({ data: { userinfo: { id: '1', name } } }),
    'PUT /saas/v2/user/edit:name': ({ data }) => ((name = data.name), new Error('request:fail')),
  })
  onTestFinished(backend.end)
  setUserInfoSync({ id: '1', name, workYears: 3 })
  const { page, root, tap } = mount(UserInfo)
  page.scroller.value = root.firstElementChild as HTMLElement
  await tap('用户姓名')
  await typeInto(root.querySelector('[role=dialog] input'), '许一诺')
  await tap('保存')
  await expect.poll(() => root.querySelector('ul')?.textContent).toContain('许一诺')
  // The GET answers with no years of work, so the 3 must have been kept from the stored record.
  expect(getUserInfoSync()).toMatchObject({ name: '许一诺', workYears: 3 })
})
