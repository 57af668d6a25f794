import type { WebSocket } from 'ws'
import type { Told } from '@/platform/chat/records'
import { keep } from './kept'
import { withOrigin } from './origin'
import { type Written, assistant, chats } from '../world/chats'
import { people } from '../world/people'

/** The open sockets of each chat account: one person may use two windows. */
const lines = keep('lines', () => new Map<string, Map<WebSocket, string>>())

export function openLine(account: string, socket: WebSocket, origin: string) {
  const open = lines.get(account) ?? new Map()
  lines.set(account, open.set(socket, origin))
  socket.on('close', () => open.delete(socket))
}

export const write = (socket: WebSocket, told: Told, origin: string) =>
  socket.send(withOrigin(JSON.stringify(told), origin))

export const tell = (account: string, told: Told) =>
  lines.get(account)?.forEach((origin, socket) => write(socket, told, origin))

/** A push for a person's phone; a tap on it opens the jump. */
export function push(userId: string, jump: Record<string, unknown>, title: string, text = '') {
  const person = people.find(userId)
  if (person) tell(person.accId, { push: { jump, title, text } })
}

/** Sends a chat message to all who should see it. */
export function sendMessage(written: Written) {
  const known = chats.sentBefore(written)
  if (known) return known
  const message = chats.write(written)
  const group = written.conversationType === 'GROUP' ? chats.group(written.to) : undefined
  const receivers = group ? group.members : [written.to]
  for (const account of new Set([written.from, ...receivers])) {
    if (account !== written.from) {
      tell(account, { event: 'MESSAGE_RECEIVED', data: [chats.seenBy(account, message)] })
      const { name } = people.all.find(person => person.accId === written.from) ?? { name: '工作助手' }
      tell(account, {
        push: {
          jump: {
            path: '/pages/messageChat/index',
            p: { type: written.conversationType, chatId: group?.groupID ?? written.from },
          },
          title: group?.name ?? name,
          text: message.messageForShow,
        },
      })
    }
    tell(account, { event: 'CONVERSATION_LIST_UPDATED', data: chats.conversationsOf(account) })
  }
  return message
}

interface Card {
  title: string
  /** Label and value of each line. */
  facts?: Record<string, string>
  button: string
  url: string
  p?: Record<string, string>
  tenantId: string
  estateId: string
}

/** Sends a person a card of the assistant whose button opens a page. It stays in the chat when they are away. */
export function sendCard(userId: string, { title, facts = {}, button, url, p, tenantId, estateId }: Card) {
  const receiver = people.find(userId)
  if (!receiver) return
  const content = Object.entries(facts).map(([label, value]) => ({ label, value }))
  const data = {
    type: 0,
    title,
    ...(content.length && { body: { type: 1, content } }),
    footer: [{ text: button, action: 'open', target: { url, p } }],
    ext: { tenantId, estateId },
  }
  sendMessage({
    from: assistant,
    to: receiver.accId,
    conversationType: 'C2C',
    type: 'TIMCustomElem',
    messageForShow: title,
    payload: { data: JSON.stringify(data) },
  })
}
