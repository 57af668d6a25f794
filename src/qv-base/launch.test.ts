import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import * as appOnePages from './appOnePages'
import { provideFeature } from './features'
import { appHide, appShow, watchInvoke, watchPageSuccess } from './launch'
import { useBackend } from './testing/backend'
import {
  getLocationBackPage,
  getOffLinePushData,
  setLocationBackPage,
  setOffLinePushData,
} from './utils/globalData'
import * as store from './utils/store'

const staffPage = 'qvapp-sales-center/pages/staff/detail/index'
const requestFinishConfirmation = vi.fn()
const requestRecordingSync = vi.fn()
let isRestricted = false
let top = ''
let backend: ReturnType<typeof useBackend>
let moves: string[]
let putBack: (() => void)[]

provideFeature('voiceSales', { isNavigationRestricted: () => isRestricted, requestFinishConfirmation })

beforeEach(() => {
  storage.clear()
  backend = useBackend({ 'GET /saas/v2/user/info': { code: '500' } })
  moves = []
  vi.spyOn(appOnePages, 'topRoute').mockImplementation(() => top)
  vi.spyOn(appOnePages, 'checkAppOnePage').mockImplementation(() => top.includes('login'))
  putBack = [
    standIn('pages', { openPage: async (url: string) => ({ ok: moves.push(url) > 0 }) }),
    standIn('updates', { checkUpdate: async () => undefined }),
  ]
})
afterEach(() => {
  backend.end()
  putBack.forEach(put => put())
  requestFinishConfirmation.mockClear()
})

it.each([
  ['navigateBack', undefined, staffPage, false],
  ['navigateBack', undefined, 'qvapp-customer/detail/index', true],
  ['navigateTo', `/${staffPage}?id=1`, 'qvapp-customer/detail/index', false],
  ['reLaunch', staffPage, 'x', false],
  ['switchTab', `/${staffPage}`, 'x', true],
  ['navigateTo', '/qvapp-customer/detail/index?id=1', staffPage, true],
] as const)('guards a running voice sales session: %s %s from %s', (name, url, from, isAllowed) => {
  top = from
  isRestricted = true
  expect(watchInvoke({ name, url })).toBe(isAllowed)
  expect(requestFinishConfirmation).toHaveBeenCalledTimes(isAllowed ? 0 : 1)
  isRestricted = false
  expect(watchInvoke({ name, url })).toBe(true)
})

it.each([
  ['/pages/third/index?access_token=x', undefined, false],
  ['pages/third/index/?access_token=x', undefined, false],
  ['/pages/third/index?access_token=x', true, true],
  ['/pages/index/index', undefined, true],
])('lets a move to %s replace the session (link from outside: %s): %s', (url, isLink, isAllowed) => {
  expect(watchInvoke({ name: 'reLaunch', url, isLink })).toBe(isAllowed)
})

it('remembers the page being entered, whatever its query holds', () => {
  setLocationBackPage({})
  const url = '/qvapp-customer/detail/index?id=1&x=&rate=100%&sum=a=b&token=secret'
  watchInvoke({ name: 'navigateTo', url })
  expect(getLocationBackPage().hlv).toEqual({
    path: '/qvapp-customer/detail/index',
    query: { id: '1', x: '', rate: '100%', sum: 'a=b', token: '***' },
    fullPath: '/qvapp-customer/detail/index?id=1&x=&rate=100%&sum=a=b&token=***',
  })
})

it('remembers the page to which the user has gone back', () => {
  const list = '/qvapp-vrz/qvappPage/pages/customer/index?type=1'
  stack.push(makePage(list))
  onTestFinished(() => void stack.pop())
  watchInvoke({
    name: 'navigateTo',
    url: '/qvapp-vrz/qvappPage/pages/customer/customerCluesDetail/newindex?cusId=1',
  })
  watchPageSuccess({ name: 'navigateBack', delta: 1 })
  expect(getLocationBackPage().vrz?.fullPath).toBe(list)
})

it('replays a push from the second show on, and never waits for the badge sync', async () => {
  provideFeature('recordingSync', {
    initRecordingSyncCoordinator() {},
    requestRecordingSync: requestRecordingSync.mockReturnValue(new Promise(() => {})),
    markRecordingSyncHidden() {},
    persistTasks() {},
    resetRecordingSyncForAccount: async () => {},
  })
  store.setToken('T')
  store.setLoginInfoSync({ userinfo: { id: '9', name: '', phone: '' } })
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
  const push = () =>
    setOffLinePushData({ code: '0', data: { notification: JSON.stringify({ path: '/a/b' }) } })

  top = 'x'
  push()
  await appShow()
  expect([moves, requestRecordingSync.mock.calls]).toEqual([[], [['app-show']]])
  const hidden = vi.fn()
  events.on('QV_APP_CUSTOMER_PANKE_APP_HIDE', hidden)
  await appHide()
  expect(hidden).toHaveBeenCalledOnce()
  await appShow()
  await vi.waitFor(() => expect(moves).toEqual(['/a/b?hasImChat=im']))

  top = 'qv-base/pages/login/smsLogin'
  backend.requests.length = 0
  push()
  await appShow()
  expect([moves.length, backend.requests]).toEqual([1, []])
})

it('keeps a jump for the login while a session that has run out still shows its page', async () => {
  top = 'x'
  await appShow()
  const jump = { code: '0', data: { notification: JSON.stringify({ path: '/a/b' }) } }
  setOffLinePushData(jump)
  await appShow()
  expect([moves, getOffLinePushData()]).toEqual([[], jump])
})

it('keeps a tapped push neither for a slow refresh nor off the way to the first tab', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  store.setToken('T')
  backend.answers['GET /saas/v2/user/info'] = () => new Promise(() => {})
  const push = { code: '0', data: { notification: JSON.stringify({ path: '/a/b' }) } }
  setOffLinePushData(push)
  top = 'pages/index/index'
  void appShow()
  await vi.advanceTimersByTimeAsync(3100)
  expect([moves, backend.requests], 'the flow itself renews the session').toEqual([[], []])
  top = 'x'
  void appShow()
  await vi.advanceTimersByTimeAsync(3100)
  expect(moves).toEqual(['/a/b?hasImChat=im'])
  vi.useRealTimers()
})
