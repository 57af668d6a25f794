/*
 * Runs the request for an answer from its placeholder to its end. requestAnswer appends the
 * placeholder and opens the stream, whose events go to the liveAnswer object. Completion, errors,
 * silence, a closed connection and a failed start all end in stopConnection, which clears `answer`
 * and both flags. `replaced` is set by requestAnswer and read when an answer ends unfinished;
 * requestAnswer doesn't take those messages out of the list itself.
 */
import { ref, type Ref } from 'vue'
import { chatContextDown, chatContextUp, chatStreamPath, getSuggestedQuestions } from '@/api/aiAgentApi'
import { apiUrl, useAnswerStream } from '@/components/ai/chat/useAnswerStream'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'
import { getEstateInfoSync, getUserInfoSync } from '@/qv-base/utils/store'
import { liveAnswer } from './liveAnswer'
import {
  createBaseAiMessage,
  createMessage,
  restoreAnswers,
  streamTexts,
  updateMessageOnInterruption,
  type AssistantChatMessage,
} from './messages'
import { idsImg } from './storedTurns'
import { reportTap, type ChatVariant } from './variants'

async function sseSuggested(message: AssistantChatMessage) {
  if (!message.contextId) return
  const { data } = await getSuggestedQuestions(message.contextId)
  // A reply that is no list gives no follow-ups, and blank or non-text entries are dropped.
  message.recommendQuestions = Array.isArray(data)
    ? data.filter(text => text && typeof text === 'string')
    : []
}

/** Streams answers into the current list, one at a time, and rates them. */
export function useAnswers(count: Ref<AssistantChatMessage[]>, variant: ChatVariant) {
  const stream = useAnswerStream()
  const sending = ref(false)
  const isStreaming = ref(false)
  // Set only while an answer is running, so a second stopConnection adds no second note.
  let answer: ReturnType<typeof liveAnswer> | undefined
  /** What the current answer replaces once it is complete. */
  let replaced: AssistantChatMessage[] = []

  /** Only the newest message keeps its action bar open. */
  function append(message: AssistantChatMessage) {
    for (const earlier of count.value) earlier.showJiaohu = false
    count.value.push(message)
  }

  /** Ends the stream; an unfinished answer gets `note`, and an unfinished new version gives way to the old one. */
  function stopConnection(note = streamTexts.stopped) {
    stream.stop()
    answer?.finish()
    // Both branches act only on a message that still has `isStreaming`, so a completed answer
    // keeps its text and its place.
    if (answer && restoreAnswers(count.value, answer.message, replaced)) {
      // The placeholder that would carry the note is gone once the old answer is back, so a
      // failure is told by toast; a plain stop stays silent.
      if (note !== streamTexts.stopped) showToast(note)
    } else if (answer) updateMessageOnInterruption(answer.message, note)
    void answer?.showVideos()
    answer = undefined
    sending.value = isStreaming.value = false
  }

  // With `asStreaming` false only `sending` tells that an answer is running; the message itself is
  // marked as streaming either way.
  function requestAnswer(body: object, { asStreaming = true, replaces = [] as AssistantChatMessage[] } = {}) {
    const message = createBaseAiMessage()
    replaced = replaces
    append(message)
    sending.value = true
    isStreaming.value = asStreaming
    try {
      answer = liveAnswer(message, () => {
        // The stream is closed and the flags cleared first, so the next question needn't wait for
        // pictures and follow-ups. Both steps start at once, and a failure of one is logged
        // without touching the other.
        stopConnection()
        for (const step of [idsImg([message]), sseSuggested(message)])
          step.catch(error => reportError('answer not completed', error))
      })
      const { id: userId, tenant } = getUserInfoSync()
      // Spread after the body below, so these ids win over members of the same name.
      const sender = { tenantId: tenant?.id, estateId: getEstateInfoSync().id, userId }
      stream.open(
        apiUrl(chatStreamPath),
        { ...body, ...sender },
        {
          onMessage(event) {
            try {
              answer?.parse(event)
            } catch (error) {
              reportError('answer event', error)
              stopConnection('处理消息时出错')
            }
          },
          onError: () => stopConnection(streamTexts.failed),
          onClose: () => stopConnection(streamTexts.closed),
          onSilence: () => stopConnection(streamTexts.silent),
        },
      )
    } catch (error) {
      reportError('question not sent', error)
      // The placeholder is still the last message here, so this must come before the failure note
      // is appended. stopConnection then no longer finds it in the list and can't restore
      // `replaced` twice.
      count.value.splice(-1, 1, ...replaced)
      stopConnection()
      if (variant.sendFailure) append(createMessage(2, variant.sendFailure, { isNotice: true }))
    }
  }

  /** A repeated vote is sent again and takes the mark back. Resolves to whether it was saved. */
  async function chatUpReq(message: AssistantChatMessage, value: number, txt = '') {
    // With a mark of 1, voting 1 gives 0 and voting -1 gives -1. The mark changes only after the
    // request succeeds, so a failed vote leaves the old one.
    const feedback = message.feedback === value ? 0 : value
    try {
      await masked('正在反馈', () =>
        value === 1 ? chatContextUp(message.contextId!) : chatContextDown(message.contextId!, txt),
      )
    } catch (error) {
      showToast(failureText(error, '反馈失败'))
      return false
    }
    message.feedback = feedback
    showToast({ title: '已反馈', icon: 'success' })
    if (variant.reportsFeedback) reportTap(`AI助理:反馈${feedback}`)
    return true
  }

  return { sending, isStreaming, append, requestAnswer, stopConnection, chatUpReq }
}
