/*
 * Drives the chat wrapper with a stubbed client and a faked account request, to hold it to one
 * client a session however sign-ins overlap. The tests switch the session token while a sign-in is
 * pending, then count the calls of `signInToChat` and `signOut`. The wrapper keeps its client in a
 * module variable that outlives a test, so each test begins with token T and ends by dropping the
 * client.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '../testing/backend'
import { getImInfo, getImUserInfoSync, setToken } from './store'
import { destroy, getImUserInfo, im, imLogin, totalUnreadCount } from './tim'

const signOut = vi.fn(async () => {})
const client = {
  on() {},
  unreadCount: async () => 3,
  conversations: async () => ({ code: 0 }),
  // Hands back the file it was given, so a test sees exactly what the wrapper passed to the
  // client.
  voiceMessage: (_to: object, file: object) => file,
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
  // Without this the next test would find a client for token T and never sign in. The `signOut` it
  // causes is wiped by `clearAllMocks` before the next count.
  await destroy()
  backend.end()
  putBack()
})

it('keeps one client a session, whoever asks for it', async () => {
  await Promise.all([imLogin(), imLogin()])
  await imLogin()
  expect([signInToChat.mock.calls.length, await totalUnreadCount(), getImInfo().accId]).toEqual([1, 3, 'im9'])
  // A new token makes the old client useless: `signIn` first destroys it, hence one `signOut`, and
  // then connects a second time.
  setToken('U')
  await imLogin()
  expect([signInToChat.mock.calls.length, signOut.mock.calls.length]).toEqual([2, 1])
  expect(await getImUserInfo('im2')).toMatchObject({ nick: '沈岚' })
  expect(getImUserInfoSync('im2')).toMatchObject({ nick: '沈岚' })
})

it('leaves no client behind when the user signs out while it connects', async () => {
  signInToChat.mockImplementationOnce(async () => {
    // The token changes after the account was fetched but before the client is handed over, so
    // only the check behind `signInToChat` can catch it.
    setToken('')
    return client
  })
  await imLogin()
  expect([signOut.mock.calls.length, await totalUnreadCount()]).toEqual([1, 0])
})

it.each([
  ['before', [0, 1]],
  ['after', [1, 0]],
])('signs the next user in when the last user’s sign-in is answered %s theirs', async (_, order) => {
  const answers: (() => void)[] = []
  // The account id echoes the token of the request, so `userID` shows below whose sign-in reached
  // the chat service.
  backend.answers['GET /saas/v2/user/im'] = ({ header }) =>
    new Promise(resolve =>
      answers.push(() => resolve({ data: { accId: header['X-Auth-Token'], appId: 1, sign: 's' } })),
    )
  const earlier = imLogin()
  // The first request must be out before the token changes, or both would carry U.
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  setToken('U')
  const list = im.getConversationList()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  for (const at of order) answers[at]()
  await earlier
  expect(await list).toEqual({ code: 0 })
  expect(signInToChat.mock.calls).toMatchObject([[{ userID: 'U' }]])
})

it('keeps one client when the user comes back before the first sign-in has ended', async () => {
  let connect = () => {}
  const connected = new Promise<void>(resolve => (connect = resolve))
  const connecting = () => connected.then(() => client)
  signInToChat.mockImplementationOnce(connecting).mockImplementationOnce(connecting)
  // All three sign-ins start before any gets its account. The one for U then finds T as the
  // current token and stops; both for T go on to connect, which makes two calls.
  const sessions = ['T', 'U', 'T'].map(token => {
    setToken(token)
    return imLogin()
  })
  await vi.waitFor(() => expect(signInToChat).toHaveBeenCalledTimes(2))
  connect()
  await Promise.all(sessions)
  // The first client for T to arrive is kept, and the second finds that session already served and
  // signs itself out.
  expect(signOut).toHaveBeenCalledOnce()
})

it('hands the client of a phone shell the sound itself, as text', async () => {
  onTestFinished(standIn('files', { readFile: async () => new Blob(['sound'], { type: 'audio/mpeg' }) }))
  const file = { path: '_doc/1.mp3', duration: 3000, size: 5 }
  const message = await im.createAudioMessage({ to: 'im2', conversationType: 'C2C', file })
  expect(message).toEqual({ ...file, sound: `data:audio/mpeg;base64,${btoa('sound')}` })
})
