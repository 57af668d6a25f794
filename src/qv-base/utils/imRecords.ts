/** The chat records as the app reads them. */
import type { ChatProfile } from '@/platform/chat/records'

export type {
  ChatConversation as ImConversation,
  ChatGroup as ImGroupProfile,
  ChatMessage as ImMessage,
  ChatProfile as ImProfile,
} from '@/platform/chat/records'

export type ImGroupMember = Pick<ChatProfile, 'userID' | 'nick' | 'avatar'>

export interface ImAnswer<T = unknown> {
  code: number | string
  msg?: string
  data: T
}

/** Mentioned chat accounts, or "MSG_AT_ALL", with the name that follows "@" in the text. */
export type MentionMap = Record<string, { nick: string }>

export interface CardButton {
  text?: string
  action?: string
  target?: { url?: string; p?: Record<string, unknown> | null }
}

export interface CardItem {
  type?: string
  url?: string
  content?: string
  label?: string
  value?: string
}

export interface ImCustomMessageData {
  businessID?: string
  content?: string
  type?: number | string | null
  title?: string
  body?: { type?: number | string; content?: CardItem[] }
  footer?: CardButton[]
  ext?: { tenantId?: string; estateId?: string }
  messageForShow?: { prefix?: string; content?: string }
}

export const isImSuccess = <A extends ImAnswer>(answer: A | undefined): answer is A =>
  String(answer?.code) === '0'

/** The person's user id in the app's own back end. */
export const staffUserIdOf = (profile?: Partial<ChatProfile>) =>
  profile?.profileCustomField?.find(field => field.key === 'Tag_Profile_Custom_UserId')?.value ?? ''
