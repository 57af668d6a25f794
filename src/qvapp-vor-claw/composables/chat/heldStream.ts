/*
 * Opens a stream early and queues its events until commit names the listeners. The caller awaits
 * ready and then either commits, which delivers the queue in order and returns the handle, or
 * discards.
 */
import { PhoneError } from '@/platform/phone'
import type { ClawStreamEvent } from '../../protocol'
import { connectChatStream, type ChatRequest, type StreamListeners } from '../clawApi'

const openWithin = 10_000

/** A chat stream whose events are held back until its conversation takes the screen. */
export function openHeldStream(request: ChatRequest) {
  const queue: ClawStreamEvent[] = []
  let listeners: StreamListeners | undefined
  let failed = false
  let isReady: () => void
  let reject: (error: unknown) => void
  // The executor runs at once, so both functions are set before the stream can call back.
  const opened = new Promise<void>((...ends) => ([isReady, reject] = ends))

  function fail(error: unknown) {
    failed = true
    queue.length = 0
    reject(error)
  }

  const handle = connectChatStream(request, {
    onOpen: () => isReady(),
    onEvent(event) {
      // An event proves that the stream is open, even if onOpen has not been called.
      isReady()
      if (listeners) listeners.onEvent(event)
      else queue.push(event)
    },
    onError: error => (listeners ? listeners.onError?.(error) : fail(error)),
    onClose: info =>
      listeners ? listeners.onClose?.(info) : fail(info.error ?? new Error('新会话流在提交前已关闭')),
  })
  const timer = setTimeout(() => fail(new PhoneError('timeout', '新会话连接超时')), openWithin)

  return {
    ready: opened.finally(() => clearTimeout(timer)),
    // A failure after ready has resolved can't reject it any more, so it shows only here.
    hasFailed: () => failed,
    discard(reason: string) {
      handle.abort({ silent: true, reason })
      fail(new PhoneError('cancelled', '新会话流已取消'))
    },
    commit(next: StreamListeners) {
      listeners = next
      queue.splice(0).forEach(next.onEvent)
      return handle
    },
  }
}
