import { onScopeDispose } from 'vue'
import { AppConfig, BaseUrlOem } from '@/config/baseUrl'
import { reportError } from '@/platform/log'
import { getToken } from '@/qv-base/utils/store'
import { openSseStream, type SseConnection, type SseFailure, type SseMessage } from '@/utils/sse'
import { streamRequest } from '../streamRequest'

export interface AnswerListeners {
  onMessage(message: SseMessage): void
  onError(failure: SseFailure): void
  /** Follows an error too, unless the error listener stopped the stream. */
  onClose(): void
  /** The server has sent nothing for `longestSilence` ms. Without this listener there is no limit. */
  onSilence?(): void
}

/** Events are handed on in batches, so that the page updates once for several small pieces. */
export const batchDelay = 80

/** The address of a path on the main API. */
export const apiUrl = (path: string) => AppConfig.vorane.replace(/\/$/, '') + path

/** One streamed answer at a time. The stream ends with its page, and a stopped one reports nothing more. */
export function useAnswerStream(accept = '*/*') {
  let connection: SseConnection | undefined
  let batchTimer: ReturnType<typeof setTimeout> | undefined
  let batch: SseMessage[] = []

  function stop() {
    clearTimeout(batchTimer)
    batch = []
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
    const options = { method: 'POST', headers, body, endsInSilence: !!listeners.onSilence }
    const opened = (connection = openSseStream(streamRequest(url, options)))
    /** Returns whether the stream is still wanted: a listener may stop it in the middle of a batch. */
    function flush() {
      clearTimeout(batchTimer)
      while (batch.length) {
        try {
          listeners.onMessage(batch.shift()!)
        } catch (error) {
          reportError('stream listener', error)
        }
      }
      return connection === opened
    }
    opened.onMessage(message => {
      if (batch.push(message) === 1) batchTimer = setTimeout(flush, batchDelay)
    })
    opened.onError(failure => {
      if (!flush()) return
      if (failure.code === 'silence') listeners.onSilence?.()
      else listeners.onError(failure)
    })
    opened.onComplete(() => {
      if (!flush()) return
      stop()
      listeners.onClose()
    })
  }

  onScopeDispose(stop)
  return { open, stop }
}
