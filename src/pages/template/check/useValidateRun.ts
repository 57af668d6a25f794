/*
 * Keeps the state of one validate task while its result streams in, and stops the task on request.
 * `startAnalyzeStream` clears the old result and opens the stream, then the message, error and
 * close handlers fill `analysisText` until one of them ends the run. `loadingResult` tracks what
 * the page shows, whereas `currentDraftStatus` tracks the draft and is also set by the code that
 * starts checks.
 */
import { computed, reactive, ref } from 'vue'
import { terminateValidateTask, validateTaskStreamUrl } from '@/api/template-api'
import { TemplateDraftStatus } from '@/api/template-records'
import type { SseStreamMessage } from '@/components/ai/SseStream.vue'
import { chunkText, isStreamComplete } from '@/components/recording/summaries/summaryRules'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { useStreamedText } from '../useStreamedText'

/** One check of a draft: its ids, its status and the result as it streams in. */
export function useValidateRun() {
  const stream = useStreamedText()
  const analysisText = stream.text
  const currentDraftStatus = ref<number>(TemplateDraftStatus.none)
  const loadingResult = ref<'' | 'pending' | 'streaming' | 'done'>('')
  const isRunning = computed(() => loadingResult.value === 'pending' || loadingResult.value === 'streaming')
  /** Why the result on show is incomplete. */
  const problem = ref('')
  // Kept after the run has ended, which is why `interruptCurrentTask` looks at the status as well.
  let ids = { taskId: '', runId: '' }
  /** False once the stream has ended or was stopped; its late events are then ignored. */
  let isListening = false

  // Also called before a task exists, so that `isRunning` is already true while the task is being
  // requested.
  function reset() {
    stream.stop()
    analysisText.value = problem.value = ''
    loadingResult.value = 'pending'
  }

  function end(why = '') {
    isListening = false
    stream.stop()
    problem.value = why
    loadingResult.value = 'done'
  }

  function startAnalyzeStream(task: typeof ids) {
    reset()
    ids = task
    isListening = true
    currentDraftStatus.value = TemplateDraftStatus.validating
    stream.start(validateTaskStreamUrl(), '*/*', task)
  }

  function fail() {
    currentDraftStatus.value = TemplateDraftStatus.failed
    end('验证失败，可重新验证')
  }

  function handleStreamMessage({ event, data }: SseStreamMessage) {
    if (!isListening) return
    if (isStreamComplete(data)) {
      // Set here and not left to `end`, which `finish` gets as a callback. A close event in
      // between would otherwise be handled as a second ending.
      isListening = false
      currentDraftStatus.value = TemplateDraftStatus.validated
      stream.finish(end)
    } else if (event === 'error') {
      // Brings the text still waiting into `analysisText`, so that the server's message lands
      // after it. A blank line separates the two, and an empty part is dropped.
      stream.flush()
      analysisText.value = [analysisText.value, String(data?.message ?? '').trim()]
        .filter(Boolean)
        .join('\n\n')
      showToast('效果验证异常，请稍后重试')
      fail()
    } else if (chunkText(data)) {
      loadingResult.value = 'streaming'
      stream.push(chunkText(data))
    }
  }

  function handleStreamError(error: unknown) {
    reportError('effect check stream', error)
    if (!isListening) return
    // Text that has already arrived is kept, and the fallback fills in for an empty result.
    analysisText.value ||= '效果验证失败，请稍后重试'
    fail()
  }

  function handleStreamClose() {
    if (!isListening) return
    isListening = false
    // A connection that closes without the completing message still counts as validated if text
    // has arrived. Without text the status stays as it was and `problem` gives the reason.
    stream.finish(() => {
      if (analysisText.value) currentDraftStatus.value = TemplateDraftStatus.validated
      end(analysisText.value ? '' : '连接已中断，没有收到结果，可重新验证')
    })
  }

  /** Returns whether a running check was stopped. */
  async function interruptCurrentTask({ silent = false } = {}) {
    if (!ids.taskId || !ids.runId || currentDraftStatus.value !== TemplateDraftStatus.validating) return false
    // Comes before the request, because stopping the task may close the stream, and that close
    // would be taken for a finished check.
    isListening = false
    try {
      await terminateValidateTask(ids, silent ? { isShowToast: 'none' } : undefined)
      // Changed after the server has agreed. If the request fails the status stays `validating`,
      // so stopping can be tried again.
      currentDraftStatus.value = TemplateDraftStatus.unpublished
      end('已停止验证')
      return true
    } catch (thrown) {
      if (!silent) showToast(failureText(thrown, '终止验证失败'))
      end('未能停止验证，任务可能仍在进行')
      return false
    }
  }

  return reactive({
    sseUrl: stream.sseUrl,
    sseOptions: stream.sseOptions,
    analysisText,
    currentDraftStatus,
    loadingResult,
    isRunning,
    problem,
    reset,
    end,
    startAnalyzeStream,
    handleStreamMessage,
    handleStreamError,
    handleStreamClose,
    interruptCurrentTask,
  })
}
export type ValidateRun = ReturnType<typeof useValidateRun>
