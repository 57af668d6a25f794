/*
 * Streams an AI rewrite of a prompt into a text of its own, which the user can adopt, reject or
 * have polished again. `start` opens the stream, `handleMessage` collects the chunks, and
 * `polishStatus` decides what is shown and whether events still count.
 */
import { computed, ref, type Ref } from 'vue'
import { promptPolishStreamUrl } from '@/api/template-api'
import type { SseStreamMessage } from '@/components/ai/SseStream.vue'
import { showToast } from '@/platform/dialogs'
import { failureText } from '@/qv-base/http/failure'
import { analyticsEvents } from '@/utils/qt-analytics'
import { useStreamedText } from '../useStreamedText'

/** Has the AI rewrite a prompt. `prompt` changes only on `adopt`, so no failure can lose it. */
export function usePromptPolish(prompt: Ref<string>, tracking: () => [type: string, name: string]) {
  const stream = useStreamedText()
  const polishStatus = ref<'idle' | 'preparing' | 'streaming' | 'done'>('idle')
  const isRunning = computed(() => ['preparing', 'streaming'].includes(polishStatus.value))
  const showsResult = computed(() => ['streaming', 'done'].includes(polishStatus.value))
  // True from the `complete` event on, while the status may still be `streaming` until `finish`
  // calls back. It keeps the closing connection from being reported as a failure in that time.
  let isComplete = false

  function start() {
    if (isRunning.value) return
    // With a result on show, that text is polished further, not the original prompt.
    const promptContent = showsResult.value ? stream.text.value : prompt.value
    if (!promptContent.trim()) return showToast('请输入内容')
    polishStatus.value = 'preparing'
    isComplete = false
    stream.start(promptPolishStreamUrl(), 'text/event-stream', { promptContent })
    analyticsEvents.TemplateCenter.templatePageAiPolishClick(...tracking())
  }

  function reject() {
    stream.stop()
    polishStatus.value = 'idle'
  }

  function fail(reason?: unknown) {
    // Back to `idle` first, so the unfinished text is hidden and later events are ignored.
    reject()
    showToast(failureText(reason, 'AI润色失败，请稍后重试'))
  }

  function handleMessage({ event, data }: SseStreamMessage) {
    if (!isRunning.value || isComplete) return
    if (event === 'error') return fail(data)
    if (event === 'chunk' && data?.content) {
      polishStatus.value = 'streaming'
      stream.push(String(data.content))
    } else if (event === 'complete') {
      isComplete = true
      // A result of nothing but white space counts as a failure.
      stream.finish(() => (stream.text.value.trim() ? (polishStatus.value = 'done') : fail()))
    }
  }

  return {
    sseUrl: stream.sseUrl,
    sseOptions: stream.sseOptions,
    polishResultText: stream.text,
    polishStatus,
    isRunning,
    showsResult,
    start,
    reject,
    handleMessage,
    /** The connection failed or closed. */
    handleEnd(reason?: unknown) {
      if (isRunning.value && !isComplete) fail(reason)
    },
    /** Keeps what has arrived so far for the user to judge. */
    stop() {
      // Must precede `stop`, so that text received but not yet shown is part of what the user
      // judges.
      stream.flush()
      stream.stop()
      polishStatus.value = 'done'
    },
    adopt() {
      prompt.value = stream.text.value
      polishStatus.value = 'idle'
    },
  }
}
