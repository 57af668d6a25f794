/** Event streams: one parser and one connection object for all of them. */
import { withoutAnswer } from '@/platform/http/fetch'
import { reportError } from '@/platform/log'

const lost = (thrown: unknown) => Promise.reject(withoutAnswer(thrown))

/** What the stream components take to open a stream. */
export interface SseConnectOptions {
  /** Chosen by the caller; comes back with every event of the connection. */
  id: string
  url: string
  options: SseOptions
}
export interface SseOptions {
  method?: string
  headers?: Record<string, string>
  body?: unknown
}

export interface SseStreamEvent<T = any> {
  id: string
  data?: T
  event?: string
  error?: SseFailure
  /** 1: nothing more comes. */
  e?: 1
}

export interface SseMessage<T = any> {
  event: string
  /** The JSON value, or the text when it is none. */
  data: T
  rawData: string
  /** Of this event or of the last one that had any: where a resumed stream goes on. */
  id: string
  /** The event had no id line, so `id` is that of an earlier event. */
  inheritsId?: boolean
}

export interface SseFailure {
  /** The server's own words; none when no answer came. */
  msg: string
  code: string | number
  statusCode?: number
  /** The body of a refusal. */
  data?: unknown
}

export interface SseRequest {
  url: string
  method?: string
  headers?: Record<string, string>
  body?: string
  /** Longest life of the connection in ms. */
  timeout?: number
  protocol?: 'sse'
  autoParseJson?: boolean
}

interface Hears {
  Open: { statusCode: number }
  Chunk: string
  Message: SseMessage
  Error: SseFailure
  /** Once, after the connection has ended for whatever reason. */
  Complete: void
}
export type SseConnection = {
  [Name in keyof Hears as `on${Name}`]: (hear: (about: Hears[Name]) => void) => void
} & { [Name in keyof Hears as `off${Name}`]: () => void } & {
  abort(): void
  readonly lastEventId: string
}

function readJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** Takes a stream in pieces of any size; `end` gives out an event that the server did not finish with a blank line. */
export function parseSseEvents(
  hear: (message: SseMessage) => void,
  { autoParseJson = true, lastEventId = '' } = {},
) {
  let begun = ''
  let afterReturn = false
  let event = ''
  let data: string[] = []
  let id = lastEventId
  let hasOwnId = false

  function dispatch() {
    if (event || data.length) {
      const rawData = data.join('\n')
      const message = {
        event: event || 'message',
        data: autoParseJson ? readJson(rawData) : rawData,
        rawData,
        id,
        ...(id && !hasOwnId && { inheritsId: true }),
      }
      event = ''
      data = []
      hear(message)
    }
    hasOwnId = false
  }

  function takeLine(line: string) {
    if (!line) return dispatch()
    const colon = line.indexOf(':')
    const field = colon < 0 ? line : line.slice(0, colon)
    const value = colon < 0 ? '' : line.slice(colon + 1).replace(/^ /, '')
    if (field === 'data') data.push(value)
    else if (field === 'event') event = value
    else if (field === 'id' && !value.includes('\0')) [id, hasOwnId] = [value, true]
  }

  return {
    take(piece: string) {
      const text = afterReturn && piece.startsWith('\n') ? piece.slice(1) : piece
      if (piece) afterReturn = piece.endsWith('\r')
      const lines = text.split(/\r\n|\r|\n/)
      lines[0] = begun + lines[0]
      begun = lines.pop()!
      lines.forEach(takeLine)
    },
    end() {
      if (begun) takeLine(begun)
      begun = ''
      dispatch()
    },
  }
}

/** Browsers keep few connections to a host, and the other requests need some of them. */
const most = 4
let running = 0
const waiting: (() => void)[] = []

function takeTurn(start: () => void) {
  if (running < most) {
    running++
    start()
  } else waiting.push(start)
}

function endTurn() {
  const next = waiting.shift()
  if (next) next()
  else running--
}

async function refusalOf(response: Response): Promise<SseFailure | undefined> {
  const isJson = response.headers.get('content-type')?.includes('json')
  if (response.ok && !isJson) return undefined
  const data: any = readJson(await response.text())
  const { msg = data?.message ?? '', code = response.status } = data && typeof data === 'object' ? data : {}
  return { msg: String(msg), code, statusCode: response.status, data }
}

/** Opens a stream. Register the listeners at once; nothing is reported before this turn has ended. */
export function openSseStream(request: SseRequest): SseConnection {
  const hears: { [Name in keyof Hears]?: (about: Hears[Name]) => void } = {}
  const control = new AbortController()
  // Of a name spelled in two ways, fetch would send both values; the later one replaces the default before it.
  const headers = Object.fromEntries(
    Object.entries(request.headers ?? {}).map(([name, value]) => [name.toLowerCase(), value]),
  )
  let lastEventId = headers['last-event-id'] ?? ''
  let ended = false

  function tell<Name extends keyof Hears>(name: Name, about: Hears[Name]) {
    if (ended || (control.signal.aborted && name !== 'Complete')) return
    try {
      hears[name]?.(about)
    } catch (error) {
      reportError('stream listener', error)
    }
  }

  function finish() {
    tell('Complete', undefined)
    ended = true
  }

  const parser = parseSseEvents(
    message => {
      if (control.signal.aborted) return
      lastEventId = message.id
      tell('Message', message)
    },
    { autoParseJson: request.autoParseJson, lastEventId },
  )

  async function read() {
    const response = await fetch(request.url, {
      method: request.method || 'GET',
      headers,
      body: request.body,
      signal: control.signal,
      cache: 'no-store',
    }).catch(lost)
    const refusal = await refusalOf(response)
    if (refusal) return tell('Error', refusal)
    tell('Open', { statusCode: response.status })
    const reader = response.body?.getReader()
    const decoder = new TextDecoder()
    while (reader) {
      const { done, value } = await reader.read().catch(lost)
      if (done || control.signal.aborted) break
      const text = decoder.decode(value, { stream: true })
      tell('Chunk', text)
      parser.take(text)
    }
    if (!control.signal.aborted) parser.end()
  }

  async function run() {
    const overdue = request.timeout
      ? setTimeout(() => {
          tell('Error', { msg: '请求超时', code: 'timeout' })
          control.abort()
        }, request.timeout)
      : undefined
    try {
      await read()
    } catch (error) {
      if (!control.signal.aborted) {
        reportError('stream broke', error)
        tell('Error', { msg: '', code: 'network' })
      }
    } finally {
      clearTimeout(overdue)
      endTurn()
      finish()
    }
  }

  const begin = () => void run()
  queueMicrotask(() => {
    if (control.signal.aborted) finish()
    else takeTurn(begin)
  })

  const listeners = Object.fromEntries(
    (['Open', 'Chunk', 'Message', 'Error', 'Complete'] as const).flatMap(name => [
      [`on${name}`, (hear: any) => (hears[name] = hear)],
      [`off${name}`, () => delete hears[name]],
    ]),
  ) as Omit<SseConnection, 'abort' | 'lastEventId'>

  return {
    ...listeners,
    abort() {
      if (control.signal.aborted || ended) return
      control.abort()
      const place = waiting.indexOf(begin)
      if (place < 0) return
      waiting.splice(place, 1)
      queueMicrotask(finish)
    },
    get lastEventId() {
      return lastEventId
    },
  }
}
