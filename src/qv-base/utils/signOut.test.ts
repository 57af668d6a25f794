import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as app from '@/platform/app'
import { unsentMessages } from '@/pages/messageChat/unsentMessages'
import { standIn } from '@/platform/phone'
import { useRemarkEditor } from '@/qvapp-aicard/resouce/useRemarkEditor'
import { useCustomerDraft, type CustomerDraft } from '@/qvapp-customer/customer/createDraft'
import { storage } from '@/platform/storage'
import * as appOnePages from '../appOnePages'
import { provideFeature } from '../features'
import { useBackend } from '../testing/backend'
import type { ImMessage } from './imRecords'
import { signOut } from './signOut'
import * as store from './store'
import { watermark } from './watermark'

let backend: ReturnType<typeof useBackend>
let moves: string[]
let putPages: () => void

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  storage.clear()
  provideFeature('recordingSync', {
    initRecordingSyncCoordinator() {},
    requestRecordingSync() {},
    markRecordingSyncHidden() {},
    persistTasks() {},
    resetRecordingSyncForAccount: () => new Promise(() => {}),
  })
  backend = useBackend()
  moves = []
  putPages = standIn('pages', { relaunch: async (url: string) => ({ ok: moves.push(url) > 0 }) })
  store.setToken('T')
  store.setLoginInfoSync({ userinfo: { id: '9', name: '许诺', phone: '' } })
})
afterEach(() => {
  vi.useRealTimers()
  backend.end()
  putPages()
})

it('is out at once, whatever the server and the badge do', async () => {
  backend.answers['POST /logout'] = () => new Promise(() => {})
  const done = signOut()
  expect([store.getToken(), backend.requests.map(({ header }) => header['X-Auth-Token'])]).toEqual([
    '',
    ['T'],
  ])
  await vi.advanceTimersByTimeAsync(2100)
  await done
  expect(moves).toEqual(['/qv-base/pages/login/smsLogin'])
})

it.each([
  ['lets nobody go on in a page that is about to close', 'qvapp-customer/customer/create', true],
  ['leaves the login page open', 'qv-base/pages/login/smsLogin', false],
])('%s', async (_, route, isCovered) => {
  const onTop = vi.spyOn(appOnePages, 'topRoute').mockReturnValue(route)
  const done = signOut({ expired: true })
  await vi.advanceTimersByTimeAsync(1000)
  expect([backend.isLoading(), moves]).toEqual([isCovered, []])
  await vi.advanceTimersByTimeAsync(1100)
  await done
  onTop.mockRestore()
  expect(backend.isLoading()).toBe(false)
})

it.each([
  ['a shared summary', 'summary-share/index?token=S', false],
  ['a shared weekly report', 'weeklyReport/index?type=outside&reportId=7', false],
  ["the manager's own weekly report", 'weeklyReport/index?reportId=7', true],
])('an ended session closes %s (%s): %s', async (_, url, leaves) => {
  location.hash = `#/qvapp-aicard/${url}`
  const done = signOut({ expired: true })
  await vi.advanceTimersByTimeAsync(2100)
  await done
  location.hash = ''
  expect(moves).toHaveLength(Number(leaves))
})

it('says once why a session has ended, and nothing when there was none', async () => {
  for (const expected of [['请重新登录'], ['请重新登录']]) {
    const done = [1, 2].map(() => signOut({ expired: true, reason: '请重新登录' }))
    await vi.advanceTimersByTimeAsync(2100)
    await Promise.all(done)
    expect(backend.toasts).toEqual(expected)
  }
})

const unsent = () => unsentMessages(() => 'C2C_im_3')
const comment = () => useRemarkEditor(() => '7')
const failed = { ID: '1', status: 'fail' } as ImMessage
it.each<[string, () => unknown, () => unknown]>([
  [
    'a new customer',
    () => useCustomerDraft().set({ routeKey: '' } as CustomerDraft),
    () => useCustomerDraft().get(),
  ],
  [
    'a message that was not sent',
    () => unsent().track(failed, undefined, async () => failed),
    () => unsent().list()[0],
  ],
  ['a comment', () => comment().typed('报价太早'), () => comment().text.value],
])('keeps %s while a colleague uses the phone, until its owner signs out', async (_, write, find) => {
  const signIn = (id: string) =>
    store.setLoginInfoSync({
      userinfo: { id, name: '', phone: `1380000000${id}` },
      tenant: { id: '11', name: '' },
    })
  signIn('1')
  await write()
  const found = []
  for (const user of ['2', '1', '1']) {
    signIn(user)
    found.push(Boolean(find()))
    const done = signOut()
    await vi.advanceTimersByTimeAsync(2100)
    await done
  }
  expect(found).toEqual([false, true, false])
})

it('shows a watermark only while there is a user to name', async () => {
  vi.spyOn(app, 'whenQuiet').mockResolvedValue()
  await watermark.refresh()
  expect(watermark.visible).toBe(true)
  store.clearStorage()
  await vi.waitFor(() => expect(watermark.visible).toBe(false))
  store.setToken('refused')
  await watermark.refresh()
  expect(watermark.visible).toBe(false)
})
