import { onScopeDispose, ref, shallowRef } from 'vue'
import { BaseUrlOem } from '@/config/baseUrl'
import { getToken } from '@/qv-base/utils/store'
import type { SseOptions } from '@/utils/sse'

/** Drives an `SseStream` view and shows its text at an even pace, however the pieces arrive. */
export function useStreamedText() {
  const sseUrl = ref('')
  const sseOptions = shallowRef<SseOptions>()
  const text = ref('')
  let buffer = ''
  let afterShown: (() => void) | undefined
  let startTimer: ReturnType<typeof setTimeout> | undefined
  let renderTimer: ReturnType<typeof setInterval> | undefined

  function render() {
    if (!buffer) return afterShown?.()
    let step = Math.max(2, Math.ceil(buffer.length / 15))
    // An emoji is two code units and must not be split.
    if (buffer.codePointAt(step - 1)! > 0xffff) step++
    text.value += buffer.slice(0, step)
    buffer = buffer.slice(step)
  }

  /** Closes the connection and drops the text not yet shown. */
  function stop() {
    clearTimeout(startTimer)
    clearInterval(renderTimer)
    renderTimer = afterShown = undefined
    sseUrl.value = buffer = ''
  }

  function start(url: string, accept: string, body: object) {
    stop()
    text.value = ''
    const headers = {
      accept,
      'content-type': 'application/json',
      'x-platform-client': BaseUrlOem.sourcePlatform.toLowerCase(),
      'x-auth-token': getToken() || '',
    }
    sseOptions.value = { method: 'POST', headers, body }
    // The view opens a new connection only after it has seen an empty url.
    startTimer = setTimeout(() => (sseUrl.value = url), 50)
  }

  onScopeDispose(stop)
  return {
    sseUrl,
    sseOptions,
    text,
    start,
    stop,
    push(piece: string) {
      buffer += piece
      renderTimer ??= setInterval(render, 30)
    },
    /** Shows everything received at once. */
    flush() {
      text.value += buffer
      buffer = ''
    },
    /** Stops and calls `done` as soon as everything received is shown. */
    finish(done: () => void) {
      afterShown = () => {
        stop()
        done()
      }
      if (!buffer) afterShown()
    },
  }
}
