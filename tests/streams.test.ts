/*
 * Runs a small event-stream server beside the app's gallery page and checks what the page prints
 * for its streams. A test sets `answer` before it presses 开始, because the server hands each
 * counted request to whatever function is there at that moment. The tests share one phone and one
 * page, so the later two press 停止 before they start again. `open` and `mostOpen` count the
 * connections from the server's side.
 */
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
let answer: (response: ServerResponse) => void
let open = 0
let mostOpen = 0

const server = createServer((request, response) => {
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Allow-Headers', '*')
  // A preflight ends here, so it neither counts as a stream nor reaches `answer`.
  if (request.method === 'OPTIONS') return void response.end()
  mostOpen = Math.max(mostOpen, ++open)
  // 'close' follows a finished response as well as a dropped connection, so the count falls in
  // both cases.
  response.on('close', () => open--)
  response.setHeader('Content-Type', 'text/event-stream')
  answer(response)
})
const pause = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

beforeAll(async () => {
  await new Promise<void>(done => server.listen(0, 'localhost', done))
  phone = await openPhone()
  await phone.visit('/dev/gallery/index?section=Streams')
  await phone.page.getByLabel('地址').fill(`http://localhost:${(server.address() as AddressInfo).port}/`)
})
afterAll(async () => {
  await phone.close()
  // `server.close()` only refuses new connections; streams still open would keep the server alive.
  server.closeAllConnections()
  server.close()
})

const press = (name: string) => phone.page.getByRole('button', { name, exact: true }).tap()
const log = (id: string) => phone.page.locator(id)
const lines = async (id: string) => ((await log(id).textContent()) ?? '').split(' | ')

it('hands over events that come in pieces, four streams at a time', async () => {
  answer = async response => {
    // On a slow machine the first stream would end before the fourth begins.
    while (mostOpen < 4) await pause(20)
    const bytes = Buffer.from('event: note\ndata: {"content":"三房"}\n\n')
    // `indexOf` gives a byte offset, and 三 takes three bytes in UTF-8. The cut falls after the
    // first of them, so neither piece can be decoded by itself.
    const cut = bytes.indexOf('三') + 1
    response.write(bytes.subarray(0, cut))
    await pause(60)
    response.write(bytes.subarray(cut))
    await pause(60)
    // No blank line ends this event, yet the page has to report it.
    response.end('data: [DONE]')
  }
  await press('开始')
  await expect
    .poll(() => lines('#one'))
    .toEqual(['open', 'note {"content":"三房"}', 'message [DONE]', 'close'])
  await expect
    .poll(async () => (await lines('#several')).filter(line => line.endsWith('close')).length)
    .toBe(5)
  expect((await lines('#several')).filter(line => line.startsWith('e'))).toEqual([
    'e open',
    'e {"content":"三房"}',
    'e "[DONE]"',
    'e close',
  ])
  // Fewer than four would have left `answer` waiting for ever; more would break the limit.
  expect(mostOpen).toBe(4)
})

it('says why a stream was refused, and then ends it', async () => {
  answer = response => {
    response.statusCode = 403
    response.setHeader('Content-Type', 'application/json')
    response.end('{"code":403,"msg":"没有权限"}')
  }
  await press('停止')
  await press('开始')
  await expect.poll(() => lines('#one')).toEqual(['error 没有权限', 'close'])
  await expect.poll(() => lines('#several')).toContain('e error 没有权限')
})

it('leaves a connection free beside several streams, and closes all when the page stops listening', async () => {
  // The response is never ended, so only the page can close it.
  answer = response => void response.write('data: 1\n\n')
  await press('停止')
  await press('开始')
  await expect.poll(() => lines('#several')).toContain('c "1"')
  // The single stream opens although those of the list never end, so the list cannot have taken
  // every connection.
  await expect.poll(() => lines('#one')).toEqual(['open', 'message 1'])
  await press('停止')
  await expect.poll(() => open).toBe(0)
  // Stopping adds no 'close' line here, while the list gets one for each of its five streams.
  expect(await lines('#one')).toEqual(['open', 'message 1'])
  await expect
    .poll(async () => (await lines('#several')).filter(line => line.endsWith('close')).length)
    .toBe(5)
})
