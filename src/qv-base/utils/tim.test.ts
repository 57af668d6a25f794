import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '../testing/backend'
import { getImInfo, getImUserInfoSync, setToken } from './store'
import { destroy, getImUserInfo, imLogin, totalUnreadCount } from './tim'

const signOut = vi.fn(async () => {})
const client = {
  on() {},
  unreadCount: async () => 3,
  nameCards: async ([account]: string[]) => [{ account, nick: '沈岚' }],
  signOut,
}
const signInToChat = vi.fn(async () => client)
let backend: ReturnType<typeof useBackend>
let putBack: () => void

beforeEach(() => {
  storage.clear()
  vi.clearAllMocks()
  setToken('T')
  putBack = standIn('chat', { signInToChat })
  backend = useBackend({ 'GET /saas/v2/user/im': { data: { accId: 'im9', appId: 1, sign: 's' } } })
})
afterEach(async () => {
  await destroy()
  backend.end()
  putBack()
})

it('keeps one client a session, whoever asks for it', async () => {
  await Promise.all([imLogin(), imLogin()])
  await imLogin()
  expect([signInToChat.mock.calls.length, await totalUnreadCount(), getImInfo().accId]).toEqual([1, 3, 'im9'])
  setToken('U')
  await imLogin()
  expect([signInToChat.mock.calls.length, signOut.mock.calls.length]).toEqual([2, 1])
  expect(await getImUserInfo('im2')).toMatchObject({ nick: '沈岚' })
  expect(getImUserInfoSync('im2')).toMatchObject({ nick: '沈岚' })
})

it('leaves no client behind when the user signs out while it connects', async () => {
  signInToChat.mockImplementationOnce(async () => {
    setToken('')
    return client
  })
  await imLogin()
  expect([signOut.mock.calls.length, await totalUnreadCount()]).toEqual([1, 0])
})
