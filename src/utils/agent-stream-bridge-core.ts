/** Gives an event stream a clear life cycle: opened on 2xx only, an optional idle timer, one close. */
import { AppConfig } from '@/config/baseUrl'
import { reportError } from '@/platform/log'
import { firstFilled, firstText } from './looseFields'
import { openSseStream, type SseConnection, type SseMessage, type SseOptions, type SseRequest } from './sse'

export interface StreamError {
  message: string
  code: string | number
  statusCode: string | number
  raw: any
}

export interface StreamCloseInfo {
  reason: string
  error: StreamError | null
}

export interface StreamBridgeOptions {
  connect?(request: SseRequest): Partial<SseConnection>
  url: string
  options?: SseOptions
  timeout?: number
  /** Longest silence in ms once the stream is open; 0 turns the timer off. */
  idleTimeout?: number
  /** Messages that follow another within this many ms are delivered together, so the page renders once. */
  batchDelay?: number
  onOpen?(info: { statusCode: number }): void
  onMessage?(message: SseMessage): void
  onError?(error: StreamError): void
  /** Called at most once, and never after a silent abort. */
  onClose?(info: StreamCloseInfo): void
}

export interface StreamAbort {
  silent?: boolean
  reason?: string
}

export interface StreamBridge {
  abort(request?: StreamAbort): void
}

const streamError = (raw: unknown): StreamError => ({
  message: firstText(raw, 'errMsg', 'message', 'msg') || '网络异常，请稍后重试',
  code: firstFilled(raw, 'errCode', 'code') ?? '',
  statusCode: firstFilled(raw, 'statusCode', 'data.statusCode', 'response.status', 'raw.statusCode') ?? '',
  raw: raw ?? null,
})

function connectorRequest({ url, options = {}, timeout = 1_800_000 }: StreamBridgeOptions): SseRequest {
  const { method = 'GET', headers = {}, body } = options
  const text = typeof body === 'string' ? body : body == null ? undefined : JSON.stringify(body)
  return { url, method, headers, body: text, timeout, protocol: 'sse', autoParseJson: false }
}

export function createStreamBridge(options: StreamBridgeOptions): StreamBridge {
  const { connect, idleTimeout = 0, batchDelay = 0 } = options
  let connection: Partial<SseConnection> = {}
  let closed = false
  let lastError: StreamError | null = null
  let idleTimer: ReturnType<typeof setTimeout> | undefined
  let aborted = { silent: false, reason: '' }
  let lastHeardAt = 0
  let batchTimer: ReturnType<typeof setTimeout> | undefined
  const batch: SseMessage[] = []

  function flush() {
    while (batch.length && !aborted.silent) {
      try {
        options.onMessage?.(batch.shift()!)
      } catch (error) {
        reportError('stream listener', error)
      }
    }
  }

  function deliverBatch() {
    batchTimer = batch.length && batchDelay ? setTimeout(deliverBatch, batchDelay) : undefined
    flush()
  }

  function report(raw: unknown) {
    flush()
    if (closed) return
    lastError = streamError(raw)
    options.onError?.(lastError)
  }

  function finish(reason = aborted.reason || (lastError ? 'error' : 'normal-complete')) {
    flush()
    if (closed) return
    closed = true
    clearTimeout(idleTimer)
    clearTimeout(batchTimer)
    try {
      for (const off of ['offOpen', 'offChunk', 'offMessage', 'offError', 'offComplete'] as const)
        connection[off]?.()
    } catch (error) {
      reportError('cleanup', error)
    }
    if (!aborted.silent) options.onClose?.({ reason, error: lastError })
  }

  function restartIdleTimer() {
    if (closed || !(idleTimeout > 0)) return
    // Cheaper than replacing the timer for every chunk.
    lastHeardAt = performance.now()
    idleTimer ??= setTimeout(checkIdle, idleTimeout)
  }

  function checkIdle() {
    const left = lastHeardAt + idleTimeout - performance.now()
    if (left > 0) return void (idleTimer = setTimeout(checkIdle, left))
    report({ message: '流连接长时间未返回数据，请重试', code: 'StreamIdleTimeout' })
    try {
      connection.abort?.()
    } catch (error) {
      lastError = streamError(error)
    }
    finish('error')
  }

  try {
    if (typeof connect !== 'function') throw new Error('缺少流连接器')
    connection = connect(connectorRequest(options)) ?? {}
  } catch (error) {
    report(error)
    finish('error')
  }

  connection.onOpen?.(info => {
    if (closed || !(info?.statusCode >= 200 && info.statusCode < 300)) return
    restartIdleTimer()
    options.onOpen?.(info)
  })
  connection.onChunk?.(restartIdleTimer)
  connection.onMessage?.(message => {
    if (closed) return
    restartIdleTimer()
    batch.push(message)
    if (batchTimer === undefined) deliverBatch()
  })
  connection.onError?.(error => closed || report(error))
  connection.onComplete?.(() => finish())

  return {
    abort({ silent = false, reason = '' } = {}) {
      if (closed) return
      aborted = { silent, reason: reason || (silent ? 'dispose-abort' : 'manual-abort') }
      try {
        connection.abort?.()
      } catch (error) {
        if (!silent) {
          report(error)
          finish('error')
        }
      }
      if (silent) finish()
    },
  }
}

export const connectAgentStream = (options: StreamBridgeOptions) =>
  createStreamBridge({ ...options, connect: openSseStream })

/** Streams need an absolute address; a path goes to the main API host. */
export function buildAgentUrl(path?: string): string {
  const trimmed = path?.trim()
  if (!trimmed) return ''
  if (/^https?:\/\//i.test(trimmed)) return trimmed
  return (AppConfig.vorane ?? '').replace(/\/$/, '') + (trimmed.startsWith('/') ? '' : '/') + trimmed
}
