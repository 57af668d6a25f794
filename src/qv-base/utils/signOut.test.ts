import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as app from '@/platform/app'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { provideFeature } from '../features'
import { useBackend } from '../testing/backend'
import { signOut } from './signOut'
import * as store from './store'
import { watermark } from './watermark'

const requestRecordingSync = vi.fn()
let letGo: () => void
let backend: ReturnType<typeof useBackend>
let moves: string[]
let putPages: () => void

const signIn = (token: string) => {
  store.setToken(token)
  store.setLoginInfoSync({ userinfo: { id: '9', name: '许诺', phone: '' } })
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  storage.clear()
  requestRecordingSync.mockClear()
  provideFeature('recordingSync', {
    initRecordingSyncCoordinator() {},
    requestRecordingSync,
    markRecordingSyncHidden() {},
    persistTasks() {},
    resetRecordingSyncForAccount: () => new Promise<void>(done => (letGo = done)),
  })
  backend = useBackend()
  moves = []
  putPages = standIn('pages', { relaunch: async (url: string) => ({ ok: moves.push(url) > 0 }) })
  signIn('T')
})
afterEach(() => {
  vi.useRealTimers()
  backend.end()
  putPages()
})

it('does not wait for a badge that is silent, and wakes its sync for whoever has signed in meanwhile', async () => {
  const done = signOut()
  await vi.advanceTimersByTimeAsync(2100)
  await done
  expect([moves, store.getToken()]).toEqual([['/qv-base/pages/login/smsLogin'], ''])
  signIn('U')
  expect(requestRecordingSync).not.toHaveBeenCalled()
  letGo()
  await vi.waitFor(() => expect(requestRecordingSync).toHaveBeenCalledWith('login-estate-ready'))
})

it('leaves the sync alone when nobody has signed in since', async () => {
  const done = signOut()
  await vi.advanceTimersByTimeAsync(100)
  letGo()
  await done
  expect([moves.length, requestRecordingSync.mock.calls]).toEqual([1, []])
})

it('says once why a session has ended, and nothing when there was none', async () => {
  for (const expected of [['请重新登录'], ['请重新登录']]) {
    const done = [1, 2].map(() => signOut({ expired: true, reason: '请重新登录' }))
    await vi.advanceTimersByTimeAsync(2100)
    await Promise.all(done)
    expect(backend.toasts).toEqual(expected)
  }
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
