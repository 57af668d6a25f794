import { ref, shallowRef } from 'vue'
import type { Receiver } from '@/platform/chat'
import { isImSuccess, type ImMessage } from '@/qv-base/utils/imRecords'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { im } from '@/qv-base/utils/tim'
import { mergeMessages } from './messageList'

/** The messages of one conversation: history page by page, what arrives and what is sent. */
export function useMessages(receiver: () => Receiver) {
  const msgList = shallowRef<ImMessage[]>([])
  const history = ref<'more' | 'loading' | 'failed' | 'complete'>('more')
  let nextReqMessageID = ''

  const conversationID = () => receiver().conversationType + receiver().to
  const markRead = () => void im.setMessageRead({ conversationID: conversationID() })
  const add = (messages: ImMessage[], end: 'older' | 'newer' = 'newer') =>
    void (msgList.value = mergeMessages(msgList.value, messages, end))

  async function fetchPage(mark: string) {
    const answer = await im.getMessageList({ conversationID: conversationID(), nextReqMessageID: mark })
    if (!isImSuccess(answer)) return
    return { messages: answer.data?.messageList ?? [], next: answer.data?.nextReqMessageID ?? '' }
  }

  async function getHistoryMsgs() {
    if (history.value === 'loading' || history.value === 'complete') return
    history.value = 'loading'
    const page = await fetchPage(nextReqMessageID)
    history.value = !page ? 'failed' : page.messages.length && page.next ? 'more' : 'complete'
    if (!page?.messages.length) return
    add(page.messages, 'older')
    nextReqMessageID = page.next
    markRead()
  }

  /** After a lost connection: reads back from the newest message to one that had arrived before. */
  async function catchUp() {
    // Until the first page has come, it brings the newest messages itself.
    if (!nextReqMessageID && ['loading', 'failed'].includes(history.value)) return getHistoryMsgs()
    const known = new Set(msgList.value.filter(({ status }) => status === 'success').map(({ ID }) => ID))
    const missed: ImMessage[] = []
    let mark = ''
    do {
      const page = await fetchPage(mark)
      if (!page) return
      missed.unshift(...page.messages)
      mark = page.messages.some(({ ID }) => known.has(ID)) ? '' : page.next
    } while (mark)
    msgList.value = mergeMessages(msgList.value, missed, 'newer').sort((a, b) => a.lastTime - b.lastTime)
  }

  /** Shows the message at once and sends it; returns whether the service took it. */
  async function sendMsg(message: ImMessage, label: string) {
    const { ID } = message
    add([{ ...message }])
    const answer = await im.sendMessage(message)
    const isSent = !!answer && String(answer.code ?? '0') === '0'
    const entry: ImMessage = isSent
      ? { ...(answer.data?.message ?? message), status: 'success' }
      : { ...message, status: 'fail' }
    msgList.value = msgList.value.map(one => (one.ID === ID && one.status !== 'success' ? entry : one))
    if (isSent) safeCustomReport({ eventType: 'button_click' }, { button_title: label })
    return isSent
  }

  return { msgList, history, conversationID, markRead, add, getHistoryMsgs, catchUp, sendMsg }
}
