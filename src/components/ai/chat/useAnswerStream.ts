import { onScopeDispose } from 'vue'
import { AppConfig, BaseUrlOem } from '@/config/baseUrl'
import { getToken } from '@/qv-base/utils/store'
import { openSseStream, type SseConnection, type SseFailure, type SseMessage } from '@/utils/sse'
import { streamRequest } from '../streamRequest'

export interface AnswerListeners {
  onMessage(message: SseMessage): void
  onError(failure: SseFailure): void
  /** Follows an error too, unless the error listener stopped the stream. */
  onClose(): void
  /** No event came for `sseTimeoutDuration` ms. Without this listener there is no limit. */
  onSilence?(): void
}

export const sseTimeoutDuration = 60_000

/** The address of a path on the main API. */
export const apiUrl = (path: string) => AppConfig.vorane.replace(/\/$/, '') + path

/** One streamed answer at a time. The stream ends with its page, and a stopped one reports nothing more. */
export function useAnswerStream(accept = '*/*') {
  let connection: SseConnection | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function stop() {
    clearTimeout(timer)
    connection?.offComplete()
    connection?.abort()
    connection = undefined
  }

  function open(url: string, body: object, listeners: AnswerListeners) {
    stop()
    const headers = {
      Accept: accept,
      'content-type': 'application/json',
      'x-platform-client': BaseUrlOem.sourcePlatform.toLowerCase(),
      'x-auth-token': getToken(),
    }
    function restartTimer() {
      clearTimeout(timer)
      if (listeners.onSilence) timer = setTimeout(listeners.onSilence, sseTimeoutDuration)
    }
    connection = openSseStream(streamRequest(url, { method: 'POST', headers, body }))
    connection.onMessage(message => {
      restartTimer()
      listeners.onMessage(message)
    })
    connection.onError(listeners.onError)
    connection.onComplete(() => {
      stop()
      listeners.onClose()
    })
    restartTimer()
  }

  onScopeDispose(stop)
  return { open, stop }
}
