// @vitest-environment node
import { afterEach, describe, expect, it, vi } from 'vitest'
import { sendReportsBy } from '@/platform/log'
import { longestSilence, openSseStream, parseSseEvents, type SseMessage, type SseRequest } from './sse'

/**
 * Mixes the three line endings, a comment, a `retry` block that must yield nothing, `data:` with
 * and without a space, an event without data, and an end without a blank line.
 */
const answer =
  ': 保持连接\r\n\r\nid: 7\r\nevent: message\r\ndata: {"content":"朝南"}\r\n\r\n' +
  'data: 第一行\ndata:第二行\n\nretry: 5\n\nevent: complete\n\nid: 8\rdata: [DONE]\r\r' +
  'data: {"content":"没有空行结尾"}'

/**
 * An event without an id line carries the last one seen, so 7 lasts until the stream sends 8. Only
 * the last event is unfinished, as no blank line closes it.
 */
const messages = [
  { event: 'message', data: { content: '朝南' }, rawData: '{"content":"朝南"}', id: '7' },
  { event: 'message', data: '第一行\n第二行', rawData: '第一行\n第二行', id: '7', inheritsId: true },
  { event: 'complete', data: '', rawData: '', id: '7', inheritsId: true },
  { event: 'message', data: '[DONE]', rawData: '[DONE]', id: '8' },
  {
    event: 'message',
    data: { content: '没有空行结尾' },
    rawData: '{"content":"没有空行结尾"}',
    id: '8',
    inheritsId: true,
    isUnfinished: true,
  },
]

describe('parsing', () => {
  it('gives the same events however the stream is cut', () => {
    // From single characters up to the whole text, so each \r\n pair is also cut in the middle.
    for (let size = 1; size <= answer.length; size++) {
      const heard: SseMessage[] = []
      const parser = parseSseEvents(message => heard.push(message))
      for (let at = 0; at < answer.length; at += size) {
        parser.take(answer.slice(at, at + size))
        // An empty piece between \r and \n must not make the parser forget the \r. Otherwise the
        // \n would count as a blank line and dispatch the event too early.
        parser.take('')
      }
      parser.end()
      expect(heard, `pieces of ${size}`).toEqual(messages)
    }
  })

  // Each text stops without a blank line, so `end` decides. Data that begins like JSON but does
  // not parse counts as cut off and is dropped, except [DONE]. "3.50" stays text and keeps its
  // last digit. {90-120} survives because a blank line closed it, while the lone { after it is
  // lost. Without data, a named event counts only if it has no id of its own.
  it.each<[string, unknown[]]>([
    ['data: {"content":"八百', []],
    ['data: {"content":"八百万"}', [{ content: '八百万' }]],
    ['data: ["八百', []],
    ['data: "八百', []],
    ['data: "八百万"', ['八百万']],
    ['data: [DO', []],
    ['data: [DONE]', ['[DONE]']],
    ['data: 八百万', ['八百万']],
    ['data: 3.50\n\ndata: true\n\ndata: [1]', ['3.50', 'true', '[1]']],
    ['data: [{"id":1}]\n\ndata: []\n\ndata: null', [[{ id: 1 }], [], null]],
    ['data: {90-120}\n\ndata: {', ['{90-120}']],
    ['event: complete', ['']],
    ['event: message\nid: 9', []],
    ['id: 9', []],
    ['id: 9\ndata:', []],
    [': 保持', []],
  ])('reads the end %j as %j', (end, expected) => {
    const heard: unknown[] = []
    const parser = parseSseEvents(({ data }) => heard.push(data))
    parser.take(end)
    parser.end()
    expect(heard).toEqual(expected)
  })

  it('leaves the data as text on demand', () => {
    const heard: unknown[] = []
    const parser = parseSseEvents(({ data }) => heard.push(data), { autoParseJson: false })
    parser.take('data: {"a":1}\n\n')
    expect(heard).toEqual(['{"a":1}'])
  })
})

describe('connections', () => {
  afterEach(() => {
    vi.unstubAllGlobals()
    vi.useRealTimers()
  })

  /** A server whose answers the test writes piece by piece. */
  function serve(
    respond = (body: ReadableStream) =>
      new Response(body, { headers: { 'content-type': 'text/event-stream' } }),
  ) {
    const calls: {
      url: string
      init: RequestInit
      send(text: string | Uint8Array): void
      end(): void
      break(): void
    }[] = []
    // Runs only when a stream gets its turn, so the order of `calls` shows who was given a
    // connection and when.
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      let controller!: ReadableStreamDefaultController
      // `start` runs inside the constructor, so `controller` is set before anything below uses it.
      const body = new ReadableStream({ start: made => void (controller = made) })
      init.signal!.addEventListener('abort', () => controller.error(new DOMException('', 'AbortError')))
      calls.push({
        url,
        init,
        send: text => controller.enqueue(typeof text === 'string' ? new TextEncoder().encode(text) : text),
        end: () => controller.close(),
        break: () => controller.error(new TypeError('network')),
      })
      return respond(body)
    })
    return calls
  }

  // All kinds of events go into one log, so the tests check their order across kinds as well.
  function listen(request: SseRequest) {
    const log: unknown[] = []
    const stream = openSseStream(request)
    stream.onOpen(({ statusCode }) => log.push(statusCode))
    stream.onMessage(({ data }) => log.push(data))
    stream.onError(error => log.push(error))
    stream.onComplete(() => log.push('complete'))
    return { log, stream }
  }

  // Long enough for the microtasks and stream reads to run. It needs real timers; tests with fake
  // ones advance the clock instead.
  const settle = () => new Promise(done => setTimeout(done, 5))

  it('reports open, messages and one end, also when a character is cut', async () => {
    const calls = serve()
    const { log } = listen({ url: '/a' })
    await settle()
    const bytes = new TextEncoder().encode('data: 朝南\n\n')
    // "data: " takes six bytes and 朝 three, so the cut at 7 falls after the first byte of the
    // character. The decoder has to hold that byte until the next piece.
    calls[0].send(bytes.slice(0, 7))
    calls[0].send(bytes.slice(7))
    calls[0].end()
    await settle()
    expect(log).toEqual([200, '朝南', 'complete'])
  })

  // The second answer has null for both `msg` and `code`, so the text falls back to `message` and
  // the code to the HTTP status. No 200 is logged, because a refusal returns before Open is told.
  it.each([
    [{ code: 'RUN_ACTIVE', msg: '正在回答', data: { run_id: 3 } }, 'RUN_ACTIVE'],
    [{ code: null, msg: null, message: '正在回答' }, 409],
  ])('takes a refusal as an error with the words of the server (%j)', async (answer, code) => {
    serve(() => Response.json(answer, { status: 409 }))
    const { log } = listen({ url: '/a' })
    await settle()
    expect(log).toEqual([expect.objectContaining({ msg: '正在回答', code, statusCode: 409 }), 'complete'])
  })

  it('tells of a broken stream, then of its end, and troubles no developer with a lost network', async () => {
    const sent: unknown[] = []
    // Collects what would be reported, to show that a lost connection reaches the listener but not
    // the reports.
    sendReportsBy(report => void sent.push(report))
    const calls = serve()
    const { log } = listen({ url: '/a' })
    await settle()
    calls[0].break()
    await settle()
    expect(log).toEqual([200, { msg: '', code: 'network' }, 'complete'])
    expect(sent).toEqual([])
  })

  it('says nothing but the end after an abort, and knows where to go on', async () => {
    const calls = serve()
    const { log, stream } = listen({ url: '/a', headers: { 'Last-Event-ID': '3' } })
    // Before any message the id comes from the request header, whatever the case of its name.
    expect(stream.lastEventId).toBe('3')
    // There is one listener per event name, so this replaces the one that `listen` set.
    stream.onMessage(({ data }) => {
      log.push(data)
      stream.abort()
    })
    await settle()
    // Both events arrive in one piece. The parser still reads the second after the abort, but it
    // must neither be told nor move `lastEventId`: a resumed stream would then skip an event that
    // nobody heard.
    calls[0].send('id: 4\ndata: 一\n\nid: 5\ndata: 二\n\n')
    await settle()
    expect(log).toEqual([200, '一', 'complete'])
    expect(stream.lastEventId).toBe('4')
    expect(calls[0].init.signal!.aborted).toBe(true)
  })

  it('sends a header once, with the last value, however its name is spelled', async () => {
    const calls = serve()
    const { stream } = listen({ url: '/a', headers: { Accept: 'text/event-stream', accept: '*/*' } })
    await settle()
    // Names are lower-cased before fetch sees them, so the later entry replaces the earlier. Left
    // as they were, both values would be joined under one name.
    expect(new Headers(calls[0].init.headers).get('accept')).toBe('*/*')
    stream.abort()
  })

  it('gives up when the server sends nothing at all, but not while it waits for a connection', async () => {
    vi.useFakeTimers()
    const calls = serve()
    // These four take every connection and have no silence limit, so the fifth stays in the queue.
    const busy = Array.from('abcd', url => listen({ url }))
    const { log } = listen({ url: 'e', endsInSilence: true })
    // The silence clock starts with the turn, not with the call, so even ten times the limit in
    // the queue ends nothing.
    await vi.advanceTimersByTimeAsync(10 * longestSilence)
    expect(log).toEqual([])
    busy.forEach(({ stream }) => stream.abort())
    // A comment line yields no event, yet its bytes restart the clock. Ten rounds, each one
    // millisecond short of the limit, must therefore pass without an error.
    for (let beat = 0; beat < 10; beat++) {
      await vi.advanceTimersByTimeAsync(longestSilence - 1)
      calls[4].send(':\n')
    }
    await vi.advanceTimersByTimeAsync(longestSilence - 1)
    expect(log).toEqual([200])
    // The limit is two timers in a row, 119,000 ms and then 1,000 ms. This last millisecond
    // completes the 120,000.
    await vi.advanceTimersByTimeAsync(1)
    expect(log).toEqual([200, { msg: '', code: 'silence' }, 'complete'])
  })

  it('hears what came while the phone slept before it gives up', async () => {
    vi.useFakeTimers()
    const calls = serve()
    const { log, stream } = listen({ url: '/a', endsInSilence: true })
    await vi.advanceTimersByTimeAsync(0)
    calls[0].send('data: 一\n\n')
    // A phone that wakes runs the overdue timers first.
    vi.runOnlyPendingTimers()
    await vi.advanceTimersByTimeAsync(longestSilence - 1)
    expect(log).toEqual([200, '一'])
    stream.abort()
  })

  it('leaves a connection free beside many streams', async () => {
    const calls = serve()
    // The first three take all places open to streams of many. d has to wait although a fourth
    // connection is free, and e, which is not one of many, passes it and takes that one.
    const opened = Array.from('abcd', url => listen({ url, isOneOfMany: true }))
    opened.push(listen({ url: 'e' }))
    await settle()
    expect(calls.map(({ url }) => url).join('')).toBe('abce')
    calls[0].end()
    await settle()
    expect(calls.map(({ url }) => url).join('')).toBe('abced')
    // The running and waiting sets belong to the module, so a stream left open would take a
    // connection from the next test.
    opened.forEach(({ stream }) => stream.abort())
    await settle()
  })

  it('runs four at once and lets the next wait its turn', async () => {
    const calls = serve()
    const opened = Array.from('abcdefg', name => listen({ url: name }))
    await settle()
    expect(calls.map(({ url }) => url).join('')).toBe('abcd')
    // e has not started yet, so aborting it only removes it from the queue: it hears its end
    // without a request, and the place that b frees goes to f.
    opened[4].stream.abort()
    await settle()
    expect(opened[4].log).toEqual(['complete'])
    calls[1].end()
    await settle()
    expect(calls.map(({ url }) => url).join('')).toBe('abcdf')
    // g leaves the queue in this same loop, before any aborted stream has given up its place, so
    // it is never fetched and the count stays at five.
    opened.forEach(({ stream }) => stream.abort())
    await settle()
    expect(calls).toHaveLength(5)
    expect(opened.every(({ log }) => log.at(-1) === 'complete')).toBe(true)
  })
})
