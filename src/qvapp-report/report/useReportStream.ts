/*
 * Follows one report run: start publishes a request, the listeners feed what arrives into an
 * accumulated state, and end closes the run. A run is loading exactly as long as a request is set.
 * It can end by the end mark, a failure or a closed connection, and onDone is called just for the
 * first.
 */
import { computed, ref, shallowRef } from 'vue'
import { agentStreamRequest } from '@/api/agentStreamRequest'
import { useFrames } from '@/components/ai/markdown/useFrames'
import { failureText } from '@/qv-base/http/failure'
import type { SseFailure, SseOptions } from '@/utils/sse'
import { buildReportRunStreamUrl } from './runStream'
import { noProgress, reduceReport } from './utils/reportStream'

export interface ReportRun {
  threadId: string
  stage: string
  startDate: string
  endDate: string
}

/** The state of a report while it is written, with the properties and listeners for its `SseStream`. */
export function useReportStream(onDone: () => void) {
  const request = shallowRef<{ url: string; options: SseOptions }>()
  const error = ref('')
  // The newest state. progress follows it through useFrames, so a burst of messages needn't redraw
  // the page for each one.
  let received = noProgress
  const progress = shallowRef(received)
  const publishSoon = useFrames(() => (progress.value = received))

  function start({ threadId, stage, startDate, endDate }: ReportRun) {
    if (!threadId) return void (error.value = '缺少threadId')
    const input = { reportCategory: stage, startTime: startDate, endTime: endDate }
    const options = agentStreamRequest({ input, stream_mode: ['messages-tuple'], on_disconnect: 'continue' })
    request.value = { url: buildReportRunStreamUrl(threadId), options }
  }

  function end(failure = '') {
    request.value = undefined
    progress.value = received
    // Keeps the first message: a close that follows an error doesn't overwrite the more exact
    // text.
    error.value ||= failure
  }

  const listeners = {
    message({ data }: { data: unknown }) {
      // Anything after the end mark is ignored, so onDone isn't called a second time.
      if (received.isDone) return
      // The end mark is bare text, so it is wrapped to have the shape of a message.
      received = reduceReport(received, data === '[DONE]' ? { content: data } : data)
      if (!received.isDone) return publishSoon()
      // Runs before onDone, so the callback already finds the final progress and loading false.
      end()
      onDone()
    },
    error: (failure: SseFailure) =>
      received.isDone || end(failureText(failure, '连接中断，请稍后在报告列表中查看')),
    close: () => received.isDone || end('报告未生成完整，请稍后在报告列表中查看'),
  }

  return { request, listeners, progress, error, loading: computed(() => !!request.value), start }
}
