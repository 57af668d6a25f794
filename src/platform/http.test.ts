import { createServer, type IncomingMessage, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { download, isServerAnswering, judgeNetworkBy, send, sendPart, upload } from './http'
import { PhoneError, standIn } from './phone'

let server: Server
let base = ''
let body = Buffer.alloc(0)
let request: IncomingMessage

const kept = new Map<string, Blob>()
const fileOf = (path: string) => {
  if (!kept.has(path)) throw new PhoneError('notFound', path)
  return kept.get(path)!
}
standIn('files', {
  readFile: async (path: string, from?: number, to?: number) =>
    fileOf(path).slice(from, to, fileOf(path).type),
  writeFile: async (path: string, data: Blob) => void kept.set(path, data),
  copyFile: async (path: string, to: string) => (kept.set(to, fileOf(path)), { path: to }),
  removeFile: async (path: string) => kept.delete(path),
  fileInfo: async (path: string) => ({ name: path.split('/').at(-1) }),
})

beforeAll(async () => {
  server = createServer(async (incoming, answer) => {
    const pieces: Buffer[] = []
    for await (const piece of incoming) pieces.push(piece)
    answer.setHeader('Access-Control-Allow-Origin', '*')
    answer.setHeader('Access-Control-Allow-Headers', '*')
    answer.setHeader('Access-Control-Allow-Methods', '*')
    answer.setHeader('Access-Control-Expose-Headers', '*')
    if (incoming.url === '/login') answer.setHeader('Set-Cookie', ['token=1; Path=/; HttpOnly', 'b=2'])
    if (incoming.url === '/page') answer.setHeader('Content-Type', 'text/html')
    if (incoming.method === 'OPTIONS') return answer.end()
    request = incoming
    body = Buffer.concat(pieces)
    if (incoming.url?.startsWith('/never')) return
    const status = Number(/^\/(\d{3})/.exec(incoming.url ?? '')?.[1] ?? 200)
    answer.statusCode = status
    answer.end(incoming.url?.startsWith('/text') ? 'plain' : JSON.stringify({ code: '0', url: incoming.url }))
  })
  await new Promise<void>(ready => server.listen(0, '127.0.0.1', ready))
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => {
  server.closeAllConnections()
  server.close()
})

test('data becomes the query of a GET and the JSON body of the others', async () => {
  const { data } = await send({
    url: `${base}/a:page?x=1`,
    data: { ids: [1, 2], name: '许&诺', none: undefined },
  })
  expect(data.url).toBe('/a:page?x=1&ids=1&ids=2&name=%E8%AE%B8%26%E8%AF%BA')
  await send({ url: `${base}/a`, method: 'POST', data: { a: 1 } })
  expect(JSON.parse(body.toString())).toEqual({ a: 1 })
  expect(request.headers['content-type']).toBe('application/json')
})

test('any status is an answer, and a text that is no JSON stays a text', async () => {
  expect((await send({ url: `${base}/503` })).status).toBe(503)
  expect((await send({ url: `${base}/text` })).data).toBe('plain')
})

test("a hotspot's login page is not the server", async () => {
  await send({ url: `${base}/page` })
  expect(isServerAnswering()).toBe(false)
  await send({ url: `${base}/503` })
  expect(isServerAnswering()).toBe(true)
})

test('only the app’s own server tells whether there is a network', async () => {
  judgeNetworkBy(`${base}/never`)
  await send({ url: 'http://127.0.0.1:1/report' }).catch(() => {})
  expect(isServerAnswering()).toBe(true)
  await send({ url: `${base}/never`, timeout: 30 }).catch(() => {})
  await send({ url: `${base}/a` })
  expect(isServerAnswering()).toBe(false)
  judgeNetworkBy('')
})

test("the browser's cookies go with the requests that ask for them, and with no others", async () => {
  await send({ url: `${base}/login`, withCookies: true })
  for (const ask of [send, upload])
    for (const withCookies of [true, undefined]) {
      await ask({ url: `${base}/a`, withCookies })
      expect(request.headers.cookie).toBe(withCookies && 'token=1; b=2')
    }
})

test('an abort, a time-out and a missing server reject with what callers look for', async () => {
  const task = send({ url: `${base}/never` })
  setTimeout(task.abort, 20)
  await expect(task).rejects.toMatchObject({ reason: 'cancelled', errMsg: expect.stringContaining('abort') })
  const late = send({ url: `${base}/never`, timeout: 30 })
  await expect(late).rejects.toMatchObject({ reason: 'timeout', errMsg: expect.stringContaining('timeout') })
  await expect(send({ url: 'http://127.0.0.1:1/' })).rejects.toMatchObject({ code: 0 })
})

test('a part is sent as exactly its bytes, and never rejects', async () => {
  kept.set('_doc/talk.mp3', new Blob(['0123456789'], { type: 'audio/mpeg' }))
  const part = {
    filePath: '_doc/talk.mp3',
    startIndex: 3,
    endIndex: 7,
    url: `${base}/part`,
    headers: { 'x-part': '1' },
    tag: '0',
  }
  expect(await sendPart(part)).toMatchObject({ code: '0', data: '0' })
  expect([request.method, body.toString(), request.headers['x-part']]).toEqual(['PUT', '3456', '1'])
  expect(request.headers['content-type'] ?? '').not.toContain('audio')
  expect((await sendPart({ ...part, url: `${base}/403` })).code).toBe('403')
  expect((await sendPart({ ...part, url: 'http://127.0.0.1:1/' })).code).toBe('-1')
  expect((await sendPart({ ...part, filePath: '_doc/none' })).code).toBe('-1')
})

test('a download lands in a file, and a refused one leaves the earlier file alone', async () => {
  const { filePath } = await download({ url: `${base}/text/report.txt`, filePath: '_doc/report.txt' })
  expect(await fileOf(filePath).text()).toBe('plain')
  expect(await download({ url: `${base}/404/report.txt`, filePath: '_doc/report.txt' })).toEqual({
    status: 404,
    filePath: '',
  })
  expect(await fileOf('_doc/report.txt').text()).toBe('plain')
  expect([...kept.keys()].filter(path => path.startsWith('_temp'))).toEqual([])
})

test('an upload carries file and fields', async () => {
  kept.set('_temp/card.png', new Blob(['bytes'], { type: 'image/png' }))
  await upload({
    url: `${base}/up`,
    filePath: '_temp/card.png',
    name: 'file',
    formData: { group: '/vorane' },
  })
  const sent = body.toString()
  expect(request.headers['content-type']).toContain('multipart/form-data; boundary=')
  for (const text of ['name="group"', '/vorane', 'name="file"', 'filename="card.png"', 'bytes'])
    expect(sent).toContain(text)
})
