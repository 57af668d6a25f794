import { ref, shallowRef } from 'vue'
import type { Receiver } from '@/platform/chat'
import { isImSuccess, type ImMessage } from '@/qv-base/utils/imRecords'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { im } from '@/qv-base/utils/tim'
import { insertByTime, mergeMessages } from './messageList'
import { unsentMessages, type UnsentMessage } from './unsentMessages'
import type { VoiceFile } from './useVoiceMessage'

/** The messages of one conversation: history page by page, what arrives and what is sent. */
export function useMessages(receiver: () => Receiver) {
  const msgList = shallowRef<ImMessage[]>([])
  const history = ref<'more' | 'loading' | 'failed' | 'complete'>('more')
  let nextReqMessageID = ''

  const conversationID = () => receiver().conversationType + receiver().to
  const markRead = () => void im.setMessageRead({ conversationID: conversationID() })
  const unsent = unsentMessages(conversationID)
  /** From earlier visits; they show with the part of the history in which they were written. */
  let earlier: UnsentMessage[] | undefined
  /** The service has taken a message although its answer was lost or late. */
  function forgetTaken(messages: ImMessage[]) {
    const waiting = unsent.list()
    for (const { ID, status } of messages)
      if (status === 'success' && waiting.some(({ message }) => message.ID === ID)) unsent.forget(ID)
  }
  const replace = (ID: string, entry: ImMessage) =>
    void (msgList.value = msgList.value.map(one => (one.ID === ID && one.status !== 'success' ? entry : one)))

  function add(messages: ImMessage[], end: 'older' | 'newer' = 'newer') {
    forgetTaken(messages)
    msgList.value = mergeMessages(msgList.value, messages, end)
  }

  /** The unsent messages that belong to a page of the history, or to what came before all of it. */
  function takeEarlier(page: ImMessage[], reachesStart: boolean): ImMessage[] {
    earlier ??= unsent.list().filter(({ message }) => !msgList.value.some(({ ID }) => ID === message.ID))
    const isDue = ({ message }: UnsentMessage) => reachesStart || !(message.lastTime < page[0]?.lastTime)
    const due = earlier.filter(isDue).filter(({ message }) => !page.some(({ ID }) => ID === message.ID))
    earlier = earlier.filter(one => !isDue(one))
    return due.map(({ message }) => {
      const sending = unsent.underway(message.ID)
      void sending?.then(settled => replace(message.ID, settled))
      return sending ? { ...message, status: 'unSend' } : message
    })
  }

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
    if (!page) return
    add(insertByTime(page.messages, takeEarlier(page.messages, history.value === 'complete')), 'older')
    if (!page.messages.length) return
    nextReqMessageID = page.next
    markRead()
  }

  /** After a lost connection, or another page: reads back from the newest message to one that had arrived before. */
  async function catchUp() {
    // Until the first page has come, it brings the newest messages itself.
    if (!nextReqMessageID && ['loading', 'failed'].includes(history.value)) return getHistoryMsgs()
    // The same chat, opened above this page, may have left some unsent.
    earlier = undefined
    msgList.value = insertByTime(msgList.value, takeEarlier(msgList.value, history.value === 'complete'))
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

  async function deliver(message: ImMessage): Promise<ImMessage> {
    const answer = await im.sendMessage(message)
    return answer && String(answer.code ?? '0') === '0'
      ? { ...(answer.data?.message ?? message), status: 'success' }
      : { ...message, status: 'fail' }
  }

  /** Shows the message at once and sends it; returns whether the service took it. */
  async function sendMsg(message: ImMessage, label: string, file?: VoiceFile) {
    const { ID } = message
    add([{ ...message }])
    const settled = await unsent.track(message, file, () => deliver(message))
    replace(ID, settled)
    const isSent = settled.status === 'success'
    if (isSent) safeCustomReport({ eventType: 'button_click' }, { button_title: label })
    return isSent
  }

  /** Whether the history has a message that counts as failed; undefined when it can't be read. */
  async function wasTaken({ ID, lastTime }: ImMessage) {
    // The service's clock may differ from the phone's.
    const earliest = lastTime - 600
    let mark = ''
    do {
      const page = await fetchPage(mark)
      if (!page) return
      const taken = page.messages.find(message => message.ID === ID && message.status !== 'fail')
      if (taken) return (add([taken]), true)
      mark = page.messages[0]?.lastTime < earliest ? '' : page.next
    } while (mark)
    return false
  }

  const recordingOf = ({ ID }: ImMessage) => unsent.list().find(({ message }) => message.ID === ID)?.file

  /** Takes a failed message out of the chat, once it has been written anew. */
  function drop({ ID }: ImMessage) {
    unsent.forget(ID)
    msgList.value = msgList.value.filter(message => message.ID !== ID)
  }

  return {
    msgList,
    history,
    conversationID,
    markRead,
    add,
    getHistoryMsgs,
    catchUp,
    sendMsg,
    recordingOf,
    wasTaken,
    drop,
  }
}
