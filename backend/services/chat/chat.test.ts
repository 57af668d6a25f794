// @vitest-environment node
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { backendOf } from '#backend/testing/ask'
import chat, { sockets } from './chat'

const backend = backendOf({ name: 'chat.ts', services: chat, sockets })
/**
 * The HTTP server only hands upgrade requests to the backend; it has no request handler.
 */
const server = createServer().on('upgrade', backend.connect)
// Port 0 lets the system pick a free port, so the address can be built only after listening has
// begun.
beforeAll(() => new Promise<void>(done => void server.listen(0, done)))
afterAll(() => void server.close())

const address = (token: string) =>
  `ws://localhost:${(server.address() as AddressInfo).port}/im/chat?token=${token}`

async function signIn(userId: string) {
  const socket = new WebSocket(address(backend.as(userId)['x-auth-token']))
  const told: any[] = []
  // Entries are never removed, so the size of the map doubles as the request counter.
  const waiting = new Map<number, (answer: any) => void>()
  socket.on('message', text => {
    const message = JSON.parse(String(text))
    // A frame with an id answers a request; the others are events and are collected in told.
    if ('id' in message) waiting.get(message.id)!(message.answer)
    else told.push(message)
  })
  // Sending on a socket that is still connecting would throw.
  await new Promise(opened => socket.once('open', opened))
  const ask = (call: string, given = {}): Promise<any> =>
    new Promise(answered => {
      // The entry is stored first, so size already equals the new id on the next line: the first
      // request gets 1.
      waiting.set(waiting.size + 1, answered)
      socket.send(JSON.stringify({ id: waiting.size, call, with: given }))
    })
  return { ask, told }
}

it('lets two people chat, counts what is unread, and keeps strangers out of a group', async () => {
  // All three sockets are open before anything is sent, so no event is missed.
  const [one, other, stranger] = await Promise.all(['9014', '9015', '9016'].map(signIn))
  const to = { to: 'im_9015', conversationType: 'C2C' }
  const sent = await one.ask('send', {
    message: { ID: 'x1', type: 'TIMTextElem', ...to, payload: { text: '样板间钥匙在你那里吗？' } },
  })
  expect(sent).toMatchObject({
    code: 0,
    data: { message: { ID: 'x1', flow: 'out', status: 'success', from: 'im_9014' } },
  })
  expect(await other.ask('unreadCount')).toMatchObject({ data: { count: 1 } })
  expect(other.told.find(({ event }) => event === 'MESSAGE_RECEIVED').data[0]).toMatchObject({
    flow: 'in',
    nick: '韩知远',
  })
  await other.ask('markRead', { conversationID: 'C2Cim_9014' })
  expect(await other.ask('unreadCount')).toMatchObject({ data: { count: 0 } })

  const { data } = await one.ask('createGroup', {
    name: '带看群',
    avatar: '',
    memberList: [{ userID: 'im_9015' }],
  })
  const { groupID } = data.group
  // The stranger is not in memberList, so memberOf refuses.
  expect(
    await stranger.ask('send', {
      message: { type: 'TIMTextElem', to: groupID, conversationType: 'GROUP', payload: {} },
    }),
  ).toMatchObject({ code: 10007 })
  // 'constructor' is inherited by every plain object; the own-key check must refuse it as an
  // unknown operation.
  expect(await stranger.ask('constructor')).toMatchObject({ code: 10001 })
})

it('opens no socket without a session', async () => {
  // A refused handshake arrives as an ordinary HTTP response, whose status is read here. The empty
  // error listener keeps an error event from being thrown as unhandled.
  const status = await new Promise(answered =>
    new WebSocket(address('made-up'))
      .on('unexpected-response', (_, response) => answered(response.statusCode))
      .on('error', () => {}),
  )
  expect(status).toBe(401)
})
