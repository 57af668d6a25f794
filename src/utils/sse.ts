/** Event streams: one parser and one connection object for all of them. */
import { withoutAnswer } from '@/platform/http/fetch'
import { reportError } from '@/platform/log'
import { isRecord } from './looseFields'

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
  /** Gives up, with the code "silence", once the server has sent nothing at all for `longestSilence` ms. */
  endsInSilence?: boolean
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
  /** Records, lists of records and quoted texts are read as JSON; anything else is the text as sent. */
  data: T
  rawData: string
  /** Of this event or of the last one that had any: where a resumed stream goes on. */
  id: string
  /** The event had no id line, so `id` is that of an earlier event. */
  inheritsId?: boolean
  /** The connection ended before the event's blank line, so lines may be missing. */
  isUnfinished?: boolean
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
  endsInSilence?: boolean
  /** One of several streams that are written side by side and leave a connection free for others. */
  isOneOfMany?: boolean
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

/** A piece of an answer may look like JSON: "3.50", "true" or "[1]". */
function readData(text: string): unknown {
  const value = readJson(text)
  const isData = value === null || isRecord(value) || (Array.isArray(value) && value.every(isRecord))
  return isData || typeof value === 'string' ? value : text
}

/** Begins like JSON and is none. The end mark looks like that too. */
const isCutJson = (text: string) => /^\s*["[{]/.test(text) && text !== '[DONE]' && readJson(text) === text

/**
 * Takes a stream in pieces of any size. Some servers leave out the last blank line, so `end` gives out an event
 * without one, unless its data was cut off. An event that has an id also has data.
 */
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

  function dispatch(isUnfinished = false) {
    const rawData = data.join('\n')
    const isLost = isUnfinished && (rawData ? isCutJson(rawData) : !event || hasOwnId)
    if ((event || data.length) && !isLost) {
      const message = {
        event: event || 'message',
        data: autoParseJson ? readData(rawData) : rawData,
        rawData,
        id,
        ...(id && !hasOwnId && { inheritsId: true }),
        ...(isUnfinished && { isUnfinished }),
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
      dispatch(true)
    },
  }
}

/** Browsers keep few connections to a host, and the other requests need some of them. */
const most = 4
const mostOfMany = 3
export const longestSilence = 120_000
/** A phone that wakes runs overdue timers before it reads what came while it slept. */
const timeToRead = 1000

interface Turn {
  isOneOfMany?: boolean
  start(): void
}
const running = new Set<Turn>()
const waiting = new Set<Turn>()

function startWaiting() {
  for (const turn of waiting) {
    const many = [...running].filter(({ isOneOfMany }) => isOneOfMany)
    if (running.size >= most || (turn.isOneOfMany && many.length >= mostOfMany)) continue
    waiting.delete(turn)
    running.add(turn)
    turn.start()
  }
}

async function refusalOf(response: Response): Promise<SseFailure | undefined> {
  const isJson = response.headers.get('content-type')?.includes('json')
  if (response.ok && !isJson) return undefined
  const data: any = readJson(await response.text())
  const { msg, message, code } = (data && typeof data === 'object' ? data : {}) as Record<string, any>
  return {
    msg: String(msg ?? message ?? ''),
    code: code ?? response.status,
    statusCode: response.status,
    data,
  }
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
  let silence: ReturnType<typeof setTimeout> | undefined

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

  function giveUp(code: string, msg = '') {
    tell('Error', { msg, code })
    control.abort()
  }

  function awaitByte() {
    clearTimeout(silence)
    if (!request.endsInSilence) return
    silence = setTimeout(() => {
      silence = setTimeout(giveUp, timeToRead, 'silence')
    }, longestSilence - timeToRead)
  }

  async function read() {
    awaitByte()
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
      awaitByte()
      const { done, value } = await reader.read().catch(lost)
      if (done || control.signal.aborted) break
      const text = decoder.decode(value, { stream: true })
      tell('Chunk', text)
      parser.take(text)
    }
    if (!control.signal.aborted) parser.end()
  }

  async function run() {
    const overdue = request.timeout ? setTimeout(giveUp, request.timeout, 'timeout', '请求超时') : undefined
    try {
      await read()
    } catch (error) {
      if (!control.signal.aborted) {
        reportError('stream broke', error)
        tell('Error', { msg: '', code: 'network' })
      }
    } finally {
      clearTimeout(overdue)
      clearTimeout(silence)
      running.delete(turn)
      startWaiting()
      finish()
    }
  }

  const turn: Turn = { isOneOfMany: request.isOneOfMany, start: () => void run() }
  queueMicrotask(() => {
    if (control.signal.aborted) return finish()
    waiting.add(turn)
    startWaiting()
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
      if (waiting.delete(turn)) queueMicrotask(finish)
    },
    get lastEventId() {
      return lastEventId
    },
  }
}
