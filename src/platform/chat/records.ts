/** What the chat client and the chat service of the local back end say to each other. */
export interface ChatAnswer<T = any> {
  /** 0 is success. */
  code: number
  msg?: string
  data: T
}
/** The group does not exist, or the account is not in it. */
export const noSuchGroup = 10007
export type ConversationType = 'C2C' | 'GROUP'

export interface ChatMessage {
  ID: string
  type: string
  conversationType: ConversationType
  from: string
  to: string
  nick: string
  avatar: string
  flow: 'in' | 'out'
  status: 'unSend' | 'success' | 'fail'
  payload: any
  messageForShow: string
  cloudCustomData: string
  /** Seconds. */
  lastTime: number
}

export interface Receiver {
  to: string
  conversationType: ConversationType
}

export interface ChatProfile {
  userID: string
  nick: string
  name: string
  avatar: string
  profileCustomField: { key: string; value: string }[]
}

export interface ChatGroup {
  groupID: string
  name: string
  nick?: string
  avatar: string
  memberCount?: number
}

export interface ChatConversation {
  conversationID: string
  type: ConversationType | '@TIM#SYSTEM'
  userProfile?: ChatProfile
  groupProfile?: ChatGroup
  lastMessage?: ChatMessage
  unreadCount: number
}

export type Asked = { id: number; call: string; with: any }
export type Told =
  | { id: number; answer: ChatAnswer }
  | { event: string; data?: any }
  | { push: { jump: Record<string, unknown>; title: string; text: string } }

/** Below the app's own address. */
export const chatSocket = '/im/chat'
