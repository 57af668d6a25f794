import { openLine } from './chat/line'
import type {
  ChatAnswer,
  ChatConversation,
  ChatGroup,
  ChatMessage,
  ChatProfile,
  Receiver,
} from './chat/records'
import { facility } from './phone'
import { receivePush } from './push'

export type { Receiver } from './chat/records'

export interface ChatEvent {
  name: string
  data: any
}

export interface ChatClient {
  /** SDK_READY, MESSAGE_RECEIVED, CONVERSATION_LIST_UPDATED, KICKED_OUT and the service's other event names. */
  on(name: string, hear: (event: ChatEvent) => void): void
  conversations(): Promise<ChatAnswer<{ isSyncCompleted: boolean; conversationList: ChatConversation[] }>>
  messages(from: {
    conversationID: string
    nextReqMessageID?: string
  }): Promise<ChatAnswer<{ messageList: ChatMessage[]; nextReqMessageID: string }>>
  markRead(conversationID: string): Promise<ChatAnswer>
  textMessage(
    to: Receiver,
    text: string,
    mention?: {
      atUserList: string[]
      cloudCustomData: string
      needReadReceipt?: boolean
      isSupportExtension?: boolean
    },
  ): ChatMessage
  /** ms and bytes; `sound` is a `data:` URL, as only the web view can read the path. */
  voiceMessage(
    to: Receiver,
    file: { path: string; duration: number; size: number; sound: string },
  ): ChatMessage
  /** Changes the message's own `status`. */
  sendMessage(message: ChatMessage): Promise<ChatAnswer<{ message: ChatMessage }>>
  deleteConversations(ids: string[], clearHistory: boolean): Promise<ChatAnswer>
  createGroup(group: {
    name: string
    avatar: string
    memberList: { userID: string }[]
  }): Promise<ChatAnswer<{ group: { groupID: string } }>>
  addMembers(groupID: string, userIDList: string[]): Promise<ChatAnswer>
  quitGroup(groupID: string): Promise<ChatAnswer>
  group(groupID: string): Promise<ChatAnswer<{ group: ChatGroup }>>
  updateGroup(change: { groupID: string; name?: string; avatar?: string }): Promise<ChatAnswer>
  members(of: {
    groupID: string
    offset: number
    count: number
  }): Promise<ChatAnswer<{ memberList: ChatProfile[] }>>
  profiles(userIDList: string[]): Promise<ChatAnswer<ChatProfile[]>>
  nameCards(accounts: string[]): Promise<{ account: string }[]>
  unreadCount(): Promise<number>
  signOut(): Promise<void>
}

export interface ChatAccount {
  /** The base address of the servers; another service's client knows its own. */
  server: string
  SDKAppID: number
  userID: string
  credential: string
}

let kick: (() => void) | undefined

/** The account has signed in elsewhere: this client is out. */
export const kickOut = () => kick?.()

async function signIn(account: ChatAccount): Promise<ChatClient> {
  const hearers = new Map<string, Set<(event: ChatEvent) => void>>()
  const emit = (name: string, data: any = {}) => hearers.get(name)?.forEach(hear => hear({ name, data }))

  const line = openLine(account, told => {
    if ('push' in told) void receivePush(told.push.jump, told.push.title, told.push.text)
    else emit(told.event, told.data)
    // Messages may have arrived while the line was down.
    if ('event' in told && told.data?.state === 'connected') emit('CONVERSATION_LIST_UPDATED')
  })
  kick = () => {
    line.close()
    emit('KICKED_OUT', { type: 'multipleAccount' })
  }

  let me: Partial<ChatProfile> = {}
  let made = 0
  function message(type: string, to: Receiver, payload: object, cloudCustomData = ''): ChatMessage {
    made += 1
    return {
      ID: `${account.userID}-${Date.now()}-${made}`,
      type,
      ...to,
      from: account.userID,
      nick: me.nick ?? '',
      avatar: me.avatar ?? '',
      flow: 'out',
      status: 'unSend',
      payload,
      messageForShow: '',
      cloudCustomData,
      lastTime: Math.floor(Date.now() / 1000),
    }
  }
  const sounds = new WeakMap<ChatMessage, string>()

  const client: ChatClient = {
    on(name, hear) {
      hearers.set(name, (hearers.get(name) ?? new Set()).add(hear))
    },
    conversations: () => line.ask('conversations'),
    messages: from => line.ask('messages', from),
    markRead: conversationID => line.ask('markRead', { conversationID }),
    textMessage: (to, text, mention) =>
      message('TIMTextElem', to, { text, atUserList: mention?.atUserList ?? [] }, mention?.cloudCustomData),
    voiceMessage(to, { sound, duration, size }) {
      const made = message('TIMSoundElem', to, {
        url: '',
        second: Math.max(1, Math.round(duration / 1000)),
        size,
      })
      sounds.set(made, sound)
      return made
    },
    async sendMessage(sent) {
      sent.status = 'unSend'
      const settle = ({ code, data }: ChatAnswer<{ message: ChatMessage }>) => {
        if (code === 0) Object.assign(sent, data.message)
        sent.status = code === 0 ? 'success' : 'fail'
      }
      try {
        const answer = await line.ask<{ message: ChatMessage }>(
          'send',
          { message: sent, sound: sounds.get(sent) },
          late => {
            settle(late)
            if (late.code === 0) emit('MESSAGE_RECEIVED', [{ ...sent }])
          },
        )
        settle(answer)
        return { ...answer, data: { message: sent } }
      } catch (thrown) {
        sent.status = 'fail'
        return { code: -1, msg: (thrown as Error).message, data: { message: sent } }
      }
    },
    deleteConversations: (ids, clearHistory) => line.ask('deleteConversations', { ids, clearHistory }),
    createGroup: group => line.ask('createGroup', group),
    addMembers: (groupID, userIDList) => line.ask('addMembers', { groupID, userIDList }),
    quitGroup: groupID => line.ask('quitGroup', { groupID }),
    group: groupID => line.ask('group', { groupID }),
    updateGroup: change => line.ask('updateGroup', change),
    members: of => line.ask('members', of),
    profiles: userIDList => line.ask('profiles', { userIDList }),
    async nameCards(accounts) {
      const { data } = await line.ask<ChatProfile[]>('profiles', { userIDList: accounts })
      return Array.isArray(data) ? data.map(profile => ({ ...profile, account: profile.userID })) : []
    },
    async unreadCount() {
      const { data } = await line.ask<{ count: number }>('unreadCount')
      return data.count ?? 0
    },
    async signOut() {
      line.close()
      emit('SDK_NOT_READY')
      hearers.clear()
    },
  }

  await line.opened
  void client.profiles([account.userID]).then(({ data }) => {
    if (Array.isArray(data)) me = data[0] ?? {}
    emit('SDK_READY')
    // A page that asked while an earlier sign-in failed has no list yet.
    emit('CONVERSATION_LIST_UPDATED')
  })
  return client
}

export const { signInToChat } = facility('chat', { signInToChat: signIn })
