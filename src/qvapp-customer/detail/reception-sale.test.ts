/*
 * Mounts the reception page against a simulated backend and checks which buttons can be pressed
 * after a failed load, after a good one and during a save. Each test gets a fresh page and emits
 * receptionSaleData to tell it which reception to load.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, type App } from 'vue'
import { events } from '@/platform/events'
import { useBackend } from '@/qv-base/testing/backend'
import ReceptionSale from './reception-sale.page.vue'

const staff = 'GET /customer/customer/detail/track-user-info'
let backend: ReturnType<typeof useBackend>
let app: App
let root: HTMLElement

beforeEach(() => {
  // Loading the staff fails until a test puts another answer in its place.
  backend = useBackend({ [staff]: { code: '500', msg: '服务繁忙' } })
  root = document.createElement('div')
  app = createApp(ReceptionSale)
  app.mount(root)
})
afterEach(() => {
  app.unmount()
  backend.end()
})

/**
 * The buttons that a user could press: disabled ones, those within an inert area and those without
 * text are left out.
 */
const liveButtons = () =>
  [...root.querySelectorAll('button')].filter(
    one => !one.disabled && !one.closest('[inert]') && one.textContent,
  )
const names = () => liveButtons().map(one => one.textContent!.trim())

it('lets nobody be changed before the reception has loaded', async () => {
  events.emit('receptionSaleData', { userInfo: {}, trackId: '5' })
  await vi.waitFor(() => expect(root.textContent).toContain('服务繁忙'))
  expect(root.textContent).not.toContain('暂无辅销')
  expect(names()).toEqual(['重新加载'])

  // The retry gets this answer, and only then may the buttons for changing people appear.
  backend.answers[staff] = {
    data: { userId: '1', userName: '唐澈', minors: [{ userId: '2', userName: '乔安' }] },
  }
  liveButtons()[0].click()
  await vi.waitFor(() => expect(root.textContent).toContain('乔安'))
  expect(names()).toEqual(['更换', '编辑'])
})

it('offers no second change of the assistants while the first is being saved', async () => {
  const reception = { userId: '1', userName: '唐澈' }
  backend.answers[staff] = { data: { ...reception, minors: [] } }
  backend.answers['GET /ai-voice/organization/user/sales-list'] = {
    data: [{ userId: '2', userName: '林晓' }],
  }
  events.emit('receptionSaleData', { trackId: '5' })
  await vi.waitFor(() => expect(names()).toEqual(['更换', '编辑']))
  // A colleague has added somebody meanwhile, who has been promoted since.
  backend.answers[staff] = { data: { ...reception, minors: [{ userId: '3', userName: '乔安' }] } }
  // The second button is 编辑, which leads to the choice of assistants.
  liveButtons()[1].click()
  await vi.waitFor(() => expect(root.querySelector('.person')).toBeTruthy())
  root.querySelector<HTMLElement>('.person')!.click()
  // The request stays pending until save() is called, so the page can be examined in between.
  let save = () => {}
  const saved = new Promise<object>(resolve => (save = () => resolve({})))
  backend.answers['PUT /ai-voice/visit/minor-sales'] = () => saved
  liveButtons()
    .find(one => one.textContent!.trim() === '确定')!
    .click()
  const last = () => backend.requests.at(-1)!
  // User 2 was picked here. User 3 is missing from the sales list and came only with the newer
  // staff answer, yet must be kept in what is saved.
  await vi.waitFor(() => expect(last().data).toEqual({ visitId: '5', minorUserIds: ['2', '3'] }))
  expect(names()).not.toContain('编辑')
  save()
  await vi.waitFor(() => expect(names()).toContain('编辑'))
})
