import { createServer, type Server } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { backendOf } from '#backend/testing/ask'
import chat, { sockets } from '#backend/services/chat/chat'
import { receiveIntent } from './app'
import { kickOut, signInToChat, type ChatClient, type ChatEvent } from './chat'
import type { ChatAnswer } from './chat/records'

const backend = backendOf({ name: 'chat.ts', services: chat, sockets })
const connections = new Set<Socket>()
let server: Server

beforeAll(async () => {
  server = createServer().on('upgrade', backend.connect)
  server.on('connection', socket => connections.add(socket))
  await new Promise<void>(ready => server.listen(0, ready))
  vi.stubGlobal('WebSocket', WebSocket)
  ;(window as any).happyDOM.setURL(`http://localhost:${(server.address() as AddressInfo).port}/`)
})
afterAll(() => {
  vi.unstubAllGlobals()
  server.close()
})

const signIn = (id: string) =>
  signInToChat({
    server: location.origin,
    SDKAppID: 1,
    userID: `im_${id}`,
    credential: backend.as(id)['x-auth-token'],
  })

test('a message changes its own status and reaches the other side', async () => {
  const [one, other] = await Promise.all([signIn('9014'), signIn('9015')])
  const heard = new Promise<ChatEvent>(resolve => other.on('MESSAGE_RECEIVED', resolve))
  const message = one.textMessage({ to: 'im_9015', conversationType: 'C2C' }, '在吗')
  expect(message.status).toBe('unSend')
  const answer = await one.sendMessage(message)
  expect(answer).toMatchObject({ code: 0 })
  expect(answer.data.message).toBe(message)
  expect(message.status).toBe('success')
  expect((await heard).data[0]).toMatchObject({ ID: message.ID, flow: 'in', payload: { text: '在吗' } })

  const refused = one.textMessage({ to: 'G0', conversationType: 'GROUP' }, '在吗')
  expect(await one.sendMessage(refused)).toMatchObject({ code: 10007 })
  expect(refused.status).toBe('fail')
  await Promise.all([one.signOut(), other.signOut()])
})

test('a sign-in brings the conversations up to date', async () => {
  const client = await signIn('9014')
  const heard = new Promise<ChatEvent>(resolve => client.on('CONVERSATION_LIST_UPDATED', resolve))
  expect((await heard).name).toBe('CONVERSATION_LIST_UPDATED')
  await client.signOut()
})

test('a lost connection comes back by itself and answers what was asked meanwhile', async () => {
  const client = await signIn('9014')
  const states: string[] = []
  const lost = new Promise<void>(resolve =>
    client.on('NET_STATE_CHANGE', ({ data }) => {
      states.push(data.state)
      if (data.state === 'disconnected') resolve()
    }),
  )
  connections.forEach(socket => socket.destroy())
  await lost
  expect(await client.group('G1001')).toMatchObject({ code: 0, data: { group: { groupID: 'G1001' } } })
  expect(states).toEqual(['disconnected', 'connected'])
  await client.signOut()
})

test('a connection that is lost before the answer makes no second group', async () => {
  const client = await signIn('9014')
  for (const socket of connections) socket.write = () => !!socket.destroy()
  await client.createGroup({ name: '看房群', avatar: '', memberList: [{ userID: 'im_9015' }] })
  const { data } = await client.conversations()
  expect(data.conversationList.filter(one => one.groupProfile?.name === '看房群')).toHaveLength(1)
  await client.signOut()
})

test('an answer after the patience has run out still settles its message', async () => {
  const client = await signIn('9014')
  const heard = new Promise<ChatEvent>(resolve => client.on('MESSAGE_RECEIVED', resolve))
  const message = client.textMessage({ to: 'im_9015', conversationType: 'C2C' }, '晚到')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const sending = client.sendMessage(message)
  vi.advanceTimersByTime(10_000)
  vi.useRealTimers()
  expect([(await sending).code, message.status]).toEqual([-1, 'fail'])
  expect((await heard).data).toMatchObject([{ ID: message.ID, status: 'success' }])
  await client.signOut()
})

const colleague = { to: 'im_9015', conversationType: 'C2C' } as const
function sendVoice(client: ChatClient) {
  const sound = `data:audio/mp3;base64,${'A'.repeat(600_000)}`
  const file = { path: '', duration: 60_000, size: 450_000, sound }
  return client.sendMessage(client.voiceMessage(colleague, file))
}

test('a voice message may take its time on a slow network, and keeps its line', async () => {
  const client = await signIn('9014')
  const states: string[] = []
  client.on('NET_STATE_CHANGE', ({ data }) => states.push(data.state))
  await client.conversations()
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const sending = [sendVoice(client), client.sendMessage(client.textMessage(colleague, '听一下'))]
  vi.advanceTimersByTime(70_000)
  receiveIntent('')
  vi.useRealTimers()
  expect((await Promise.all(sending)).map(({ code }) => code)).toEqual([0, 0])
  expect(states).toEqual([])
  await client.signOut()
})

test.each(['the app is shown again', 'a question gets no answer', 'a voice message is sent'])(
  'a connection that the network has forgotten is renewed when %s',
  async occasion => {
    const client = await signIn('9014')
    const states: string[] = []
    client.on('NET_STATE_CHANGE', ({ data }) => states.push(data.state))
    await client.conversations()
    for (const socket of connections) socket.write = () => true
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
    const isGivenUp = occasion === 'a question gets no answer'
    const answers: Promise<ChatAnswer>[] = [client.conversations()]
    if (isGivenUp) vi.advanceTimersByTime(20_000)
    else vi.setSystemTime(Date.now() + 61_000)
    if (occasion === 'the app is shown again') receiveIntent('')
    if (occasion === 'a voice message is sent') answers.push(sendVoice(client))
    vi.useRealTimers()
    for (const { code } of await Promise.all(answers)) expect(code).toBe(isGivenUp ? -1 : 0)
    expect(await client.conversations()).toMatchObject({ code: 0 })
    expect(states).toEqual(['connected'])
    await client.signOut()
  },
)

test('who is thrown out hears it once, and later calls fail without an exception', async () => {
  const client = await signIn('9014')
  const kicked = vi.fn()
  client.on('KICKED_OUT', kicked)
  kickOut()
  expect(kicked).toHaveBeenCalledTimes(1)
  expect((await client.conversations()).code).not.toBe(0)
  expect(await client.unreadCount()).toBe(0)
  expect(await client.nameCards(['im_9001'])).toEqual([])
})
