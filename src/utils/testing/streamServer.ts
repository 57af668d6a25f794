/** Event streams as real servers and networks deliver them, for the tests of everything that reads one. */
import { vi } from 'vitest'

export interface ServedEvent {
  event?: string
  id?: string
  data: unknown
}

/** The bytes of a stream, and for each event where its data is complete. */
export function onTheWire(events: ServedEvent[]) {
  const encoder = new TextEncoder()
  const dataEnds: number[] = []
  let text = ''
  for (const { event, id, data } of events) {
    text += ': 保持连接\r\n\r\n'
    if (event) text += `event: ${event}\r\n`
    if (id) text += `id: ${id}\r\n`
    text += `data: ${typeof data === 'string' ? data : JSON.stringify(data)}`
    dataEnds.push(encoder.encode(text).length)
    text += '\r\n\r\n'
  }
  return { bytes: encoder.encode(text), dataEnds }
}

/** A response that ends wherever `bytes` do: in good order, or with a broken connection. */
export function streamOf(bytes: Uint8Array, { pieceSize = 1, breaks = false } = {}) {
  let at = 0
  const body = new ReadableStream({
    pull(control) {
      if (at < bytes.length) control.enqueue(bytes.slice(at, (at += pieceSize)))
      else if (breaks) control.error(new TypeError('network'))
      else control.close()
    },
  })
  return new Response(body, { headers: { 'content-type': 'text/event-stream' } })
}

const answer = (body: string, type: string, status = 200) =>
  new Response(body, { status, headers: { 'content-type': type } })

export const refuse = (status: number, body: object) =>
  answer(JSON.stringify(body), 'application/json', status)

const page = '<!DOCTYPE html>\n<html><body>\n\n<p>data: 请先登录</p>\n\n</body></html>'
export const refusals = {
  unauthorized: () => refuse(401, { code: 401, msg: 'Unauthorized' }),
  badGateway: () => answer(page, 'text/html', 502),
  /** A proxy answers in place of the server, as if all were well. */
  proxyPage: () => answer(page, 'text/html'),
}

/** Answers every `fetch` with what `respond` makes of it. */
export const serveStreams = (respond: () => Response) => vi.stubGlobal('fetch', async () => respond())
