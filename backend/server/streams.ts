import { faultMet } from './faults'
import { keep } from './kept'

/**
 * Event streams, written piece by piece:
 *
 *   'POST /chat/sse/stream': () => eventStream(async ({ send, type }) => {
 *     await type('先看一下客户的需求。', content => send({ data: { type: 'message', content } }))
 *     send({ data: { type: 'end' } })
 *   })
 *
 * With a name the run goes on when the page leaves, and its events are kept: `joinRun` gives those from
 * `Last-Event-ID` on, else all from the first piece.
 */
export interface StreamEvent {
  event?: string
  /** A record goes out as JSON, a text as it is. */
  data: unknown
  id?: string
}

export interface Writer {
  send(event: StreamEvent): void
  /** Ends the writing when the page has left or the run was stopped. */
  wait(ms: number): Promise<void>
  /** Hands a text over in small pieces, as a model writes it. */
  type(text: string, hand: (piece: string) => void): Promise<void>
  signal: AbortSignal
}

interface Options {
  /** Keeps the run and its events under this name. */
  run?: string
  /** Sent after 15 s without another event; a comment when absent. */
  heartbeat?: () => StreamEvent
}

interface Run {
  events: { id: string; text: string }[]
  ended: boolean
  /** Ends the rest of a run whose stream was broken off. */
  wake?: () => void
  hear: Set<() => void>
  stop: AbortController
  heartbeat: string
}

const runs = keep('runs', () => new Map<string, Run>())
const encoder = new TextEncoder()
const silence = 15_000

/** ms between two pieces of typed text; tests set it to 0. */
export const pace = { piece: 40 }

function written({ event, data, id }: StreamEvent, otherwise?: string) {
  const text = typeof data === 'string' ? data : JSON.stringify(data)
  const head = (event ? `event: ${event}\n` : '') + ((id ?? otherwise) ? `id: ${id ?? otherwise}\n` : '')
  return `${head}${text
    .split('\n')
    .map(line => `data: ${line}\n`)
    .join('')}\n`
}

function start(write: (writer: Writer) => Promise<void> | void, { run: name, heartbeat }: Options): Run {
  const stop = new AbortController()
  const run: Run = {
    events: [],
    ended: false,
    hear: new Set(),
    stop,
    heartbeat: heartbeat ? written(heartbeat()) : ': \n\n',
  }
  if (name) runs.set(name, run)
  const tell = () => run.hear.forEach(hear => hear())
  const fault = faultMet.getStore()
  const { after = 0, rest = 0 } = fault ?? {}
  let rested = false
  const writer: Writer = {
    signal: stop.signal,
    send(event) {
      const id = event.id ?? String(run.events.length + 1)
      run.events.push({ id, text: written(event, name && id) })
      tell()
    },
    wait: ms =>
      new Promise((resolve, reject) => {
        stop.signal.throwIfAborted()
        const isResting = !rested && run.events.length > after
        if (isResting) {
          rested = true
          ms += rest
        }
        const end = () => {
          clearTimeout(timer)
          reject(stop.signal.reason)
        }
        const goOn = () => {
          clearTimeout(timer)
          stop.signal.removeEventListener('abort', end)
          resolve()
        }
        const timer = setTimeout(goOn, ms)
        if (isResting && fault?.after !== undefined) run.wake = goOn
        stop.signal.addEventListener('abort', end)
      }),
    async type(text, hand) {
      for (const piece of text.match(/[\s\S]{1,4}/g) ?? []) {
        hand(piece)
        await writer.wait(pace.piece)
      }
    },
  }
  void (async () => write(writer))()
    .catch(error => stop.signal.aborted || console.error('[backend] a stream broke off:', error))
    .finally(() => {
      run.ended = true
      tell()
    })
  return run
}

function follow(run: Run, lastId: string | null, own: boolean): Response {
  // Services repeat the last event rather than lose one.
  let at = Math.max(
    0,
    run.events.findIndex(event => event.id === lastId),
  )
  let beat: ReturnType<typeof setInterval>
  let hear = () => {}
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      hear = () => {
        while (at < run.events.length) controller.enqueue(encoder.encode(run.events[at++].text))
        if (!run.ended) return
        clearInterval(beat)
        run.hear.delete(hear)
        controller.close()
      }
      let heard = 0
      beat = setInterval(() => {
        if (heard === at) controller.enqueue(encoder.encode(run.heartbeat))
        heard = at
      }, silence)
      run.hear.add(hear)
      hear()
    },
    cancel() {
      clearInterval(beat)
      run.hear.delete(hear)
      if (own) run.stop.abort()
    },
  })
  return new Response(body, {
    headers: {
      'content-type': 'text/event-stream; charset=utf-8',
      'cache-control': 'no-cache, no-transform',
    },
  })
}

/** Starts a stream and answers it. */
export const eventStream = (write: (writer: Writer) => Promise<void> | void, options: Options = {}) =>
  follow(start(write, options), null, !options.run)

/** Joins a named run again; nothing when there is none. */
export function joinRun(name: string, request: Request): Response | undefined {
  const run = runs.get(name)
  run?.wake?.()
  return run && follow(run, request.headers.get('last-event-id'), false)
}

export const runIsActive = (name: string) => runs.has(name) && !runs.get(name)!.ended

/** Stops a run's writing; `last` is its last event. */
export function stopRun(name: string, last?: StreamEvent) {
  const run = runs.get(name)
  if (!run || run.ended) return false
  run.stop.abort()
  if (last)
    run.events.push({
      id: last.id ?? String(run.events.length + 1),
      text: written(last, String(run.events.length + 1)),
    })
  run.ended = true
  run.hear.forEach(hear => hear())
  return true
}
