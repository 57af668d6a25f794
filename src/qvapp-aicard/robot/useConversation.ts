import { useIntervalFn } from '@vueuse/core'
import { computed, reactive, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { formatDate, toTimestampMs } from '@/utils/date'
import { reportClick } from '../reportClick'
import type { RobotChatRecord, RobotPromptWord } from './api'

export interface ChatMessage {
  /** Unique within the page, unlike the server's ids. */
  key: number
  record: RobotChatRecord
  /** `img` waits for the answer; `answer` came from the server and can be rated. */
  type?: 'img' | 'guide' | 'error' | 'answer'
  /** The questions of a guide. */
  questions?: RobotPromptWord[]
  showJiaohu?: boolean
}

let newestKey = 0
export const messageOf = (record: Partial<RobotChatRecord>, type?: ChatMessage['type']): ChatMessage => ({
  key: ++newestKey,
  record: {
    ...record,
    chatRecordId: record.chatRecordId ?? newestKey,
    direct: Number(record.direct) || 0,
    time: record.time ?? Date.now(),
  },
  type,
})

/** The label above a message that follows a pause of more than five minutes. */
export function timeLabel(messages: readonly ChatMessage[], index: number) {
  const [before, now] = [index - 1, index].map(at => toTimestampMs(messages[at]?.record.time))
  return before && now - before > 300_000 ? formatDate(now, 'M月D日 HH:mm') : ''
}

/** Returns the next four questions on each call; the last group is filled up from the first ones. */
export function rotation<T>(list: readonly T[]) {
  const groups = Math.ceil(list.length / 4)
  let counter = 0
  return () => {
    const first = (counter++ % groups) * 4
    return Array.from({ length: Math.min(4, list.length) }, (_, at) => list[(first + at) % list.length])
  }
}

/** One question at a time; each answer is typed out. */
export function useConversation() {
  const messages = ref<ChatMessage[]>([])
  /** The text of the input. A question from there that got no answer comes back into it. */
  const draft = ref('')
  let asked = ''
  const isWaiting = ref(false)
  const typing = reactive({ key: 0, letters: [] as string[], shown: 0 })
  const sending = computed(() => isWaiting.value || typing.shown < typing.letters.length)

  const typewriter = useIntervalFn(() => ++typing.shown >= typing.letters.length && typewriter.pause(), 50, {
    immediate: false,
  })
  const textOf = ({ key, record }: ChatMessage) =>
    key === typing.key ? typing.letters.slice(0, typing.shown).join('') : (record.content ?? '')

  function isBusy() {
    if (sending.value) showToast('发送太过频繁，请稍后')
    return sending.value
  }

  /** Puts a placeholder at `index`, then the answer or an error line. */
  async function answer(
    request: () => Promise<Partial<RobotChatRecord> | undefined>,
    index = messages.value.length,
  ) {
    reportClick('AI助理:搜索问题')
    isWaiting.value = true
    messages.value[index] = messageOf({}, 'img')
    try {
      const record = await request()
      if (!record) throw new Error('no answer')
      const message = messageOf({ ...record, direct: 0, feedback: 0 }, 'answer')
      for (const other of messages.value) other.showJiaohu = false
      messages.value[index] = { ...message, showJiaohu: true }
      Object.assign(typing, { key: message.key, letters: [...(record.content ?? '')], shown: 0 })
      typewriter.resume()
    } catch (error) {
      reportError('assistant', error)
      messages.value[index] = messageOf({ content: failureText(error, '回答失败，请稍后重试') }, 'error')
      draft.value ||= asked
    } finally {
      asked = ''
      isWaiting.value = false
    }
  }

  function say(content: string) {
    messages.value.push(messageOf({ direct: 1, content }))
    // A suggestion leaves a half-typed question alone.
    asked = content === draft.value.trim() ? content : ''
    if (asked) draft.value = ''
  }
  return { messages, draft, sending, typing, textOf, isBusy, say, answer }
}
