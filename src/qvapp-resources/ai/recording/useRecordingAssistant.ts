/*
 * Runs the recording chat: it sends questions, streams the answers into the thread's entries, and
 * handles regenerating, copying and rating. handleSend and regenerateLastAnswer refuse while
 * isSending is set and otherwise end in startStream. Completion, failure, silence, an early close
 * and leaving the thread all pass through stopConnection, which frees the chat for the next
 * question. run and replaced hold what it needs to settle the entry.
 */
import { ref } from 'vue'
import { useAnswerStream } from '@/components/ai/chat/useAnswerStream'
import { showToast } from '@/platform/dialogs'
import { getEstateInfoSync, getUserInfoSync } from '@/qv-base/utils/store'
import { analyticsEvents } from '@/utils/qt-analytics'
import { copyAnswerText, textOfAnswer } from '../answerOperations'
import {
  createMessage,
  restoreAnswers,
  streamTexts,
  updateMessageOnInterruption,
  type AssistantChatMessage,
} from '../chat/messages'
import { collectText } from './answerText'
import { audioRunStreamUrl, type AudioRunRequest } from './audioAgentApi'
import { audioRun } from './audioRun'
import type { RecordingAssistantRoute } from './route'
import { useAudioThread } from './useAudioThread'

/** The controller of the recording assistant's chat. */
export function useRecordingAssistant(route: RecordingAssistantRoute) {
  const stream = useAnswerStream()
  const isSending = ref(false)
  // stopConnection is hoisted, and it reads thread and run only when called, after both exist.
  const threads = useAudioThread(route, stopConnection)
  const { thread } = threads
  let run: ReturnType<typeof audioRun> | undefined
  /** What the current run replaces once it is complete. */
  let replaced: AssistantChatMessage[] = []

  const report = (name: string) => analyticsEvents.AudioAssistant[name]({ type: route.questionType })

  // Comes without a note when a run completes or its thread is left, and with one when the run
  // breaks off. If restoreAnswers reports that it put the earlier answers back, the note goes to a
  // toast; otherwise it goes to the run's entry.
  function stopConnection(note?: string) {
    stream.stop()
    if (run && restoreAnswers(thread.count, run.entry, replaced)) {
      if (note) showToast(note)
    } else if (run) updateMessageOnInterruption(run.entry, note)
    run = undefined
    isSending.value = false
  }

  const runRequest = (text: string): AudioRunRequest => ({
    assistant_id: 'audio-agent',
    input: {
      messages: [{ role: 'user', content: [{ type: 'text', text }] }],
      ...threads.metadata(),
      tenant_id: getUserInfoSync().tenant?.id ?? '',
      estate_id: getEstateInfoSync().id ?? '',
      context_id: route.contextId || undefined,
    },
    config: { configurable: { enable_thinking: true, thinking_budget_tokens: 3000 } },
    stream_mode: ['updates', 'custom'],
  })

  function startStream(text: string, usageEvent: string, replaces: AssistantChatMessage[] = []) {
    replaced = replaces
    report(usageEvent)
    isSending.value = true
    const entry = createMessage(2, '', { isStreaming: true, showMoreStatus: true, feedback: null })
    entry.contextId = String(entry.sentenceId)
    thread.count.push(entry)
    // The constant ties the message and close handlers to this run, whatever run is set to later.
    const current = (run = audioRun(entry, stopConnection))
    stream.open(audioRunStreamUrl(thread.threadId), runRequest(text), {
      onMessage: current.onSseMessage,
      onError: () => stopConnection(streamTexts.failed),
      // The service may end a complete run by closing the stream, without an end event.
      onClose: () => (current.hasAnswer() ? current.finishAiMessage() : stopConnection(streamTexts.closed)),
      onSilence: () => stopConnection(streamTexts.silent),
    })
  }

  /** Resolves to whether the question went out, so that a refused one stays in the input. */
  async function handleSend(question: string) {
    const text = question.trim()
    // Waiting must come before the checks, because opening a thread sets threadId and stops an
    // answer still running. Blank text is refused without opening anything.
    if (text) await threads.ready()
    const refusal = !text
      ? '请输入内容'
      : isSending.value
        ? '请等待上一次回复完成'
        : !thread.threadId && '会话未初始化'
    if (refusal) {
      showToast(refusal)
      return false
    }
    thread.count.push(createMessage(1, text))
    startStream(text, 'sendMessage')
    return true
  }

  function regenerateLastAnswer(entry: AssistantChatMessage) {
    if (isSending.value) return showToast('正在生成内容，请稍后')
    const at = thread.count.indexOf(entry)
    if (at < 0) return
    // Searches upwards for the nearest question that isn't blank. slice makes a copy, so reverse
    // leaves the thread's order alone.
    const question = thread.count
      .slice(0, at)
      .reverse()
      .find(({ chatType, context }) => chatType === 1 && context.trim())
    if (!question) return showToast('未找到原提问，无法重新回答')
    // splice removes the answer and everything after it and hands them to the run, so that they
    // can return if the rewrite breaks off.
    startStream(question.context.trim(), 'reanalyze', thread.count.splice(at))
  }

  async function onCopy(answer: AssistantChatMessage) {
    if (await copyAnswerText(textOfAnswer(answer) || collectText(answer.contextData)))
      report('copyToClipboard')
  }

  /** The rating stays on the phone; the service takes none. */
  function chatUpReq(entry: AssistantChatMessage, value: 1 | -1, txt = '') {
    // A rating of -1 needs a text, except when the entry already has it and this call takes it
    // back.
    if (value === -1 && entry.feedback !== -1 && !txt.trim()) {
      showToast('内容不能为空')
      return false
    }
    // The same value again withdraws the rating: 1 and then 1 gives 0, while 1 and then -1 gives
    // -1.
    entry.feedback = entry.feedback === value ? 0 : value
    showToast('已反馈')
    return true
  }

  return { ...threads, isSending, handleSend, regenerateLastAnswer, onCopy, chatUpReq }
}
