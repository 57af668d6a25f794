/** The texts that stand for chat messages: a conversation's last line, group tips, notice titles. */
import { reportError } from '@/platform/log'
import type { ImConversation, ImCustomMessageData, ImMessage, MentionMap } from './imRecords'
import { getImInfo } from './store'

export const C2C = 'C2C'
export const GROUP = 'GROUP'

export const groupTipTexts: Record<number, string> = {
  1: '加入了群组',
  2: '退出了群组',
  3: '有群成员被踢出群',
  4: '有群成员被设为管理员',
  5: '有群成员被撤销管理员',
  6: '群组资料变更',
  7: '群成员资料变更',
  10: '封禁直播群群成员',
  11: '解封直播群群成员',
}

/** The record in a JSON text; an empty one when the text holds none. */
export function messageData<T extends object>(json: unknown): Partial<T> {
  try {
    const record = typeof json === 'string' ? JSON.parse(json || '{}') : json
    return record && typeof record === 'object' ? record : {}
  } catch (error) {
    reportError('chat message data', error)
    return {}
  }
}

export function groupTipText({ payload, nick }: Partial<ImMessage>): string {
  const type = Number(payload?.operationType)
  if (!groupTipTexts[type]) return ''
  const members: { nick?: string }[] = payload.memberList ?? []
  const names = type === 1 ? members.map(member => member?.nick).join(',') : type === 2 ? (nick ?? '') : ''
  return `${names} ${groupTipTexts[type]}`
}

export const isStaffCommentNotice = ({ footer }: ImCustomMessageData) =>
  Array.isArray(footer) &&
  footer.some(button => {
    const url = button?.target?.url
    return (
      typeof url === 'string' &&
      url.includes('/qvapp-sales-center/pages/staff/detail/index') &&
      /(?:^|[?&])tab=comment(?:&|$)/.test(url)
    )
  })

export function staffCommentNoticeTitle(text?: string | null): string {
  const title = String(text ?? '').trim()
  const known = ['有人回复了你的评论', '有人评论了你的员工详情'].find(one => title.includes(one))
  return known ?? title.split(/[：:]/)[0].trim()
}

export interface MsgAbstract {
  prefix: string
  content: string
}

/** Fills `abstract` step by step, so that what was found survives damaged JSON. */
function describe(message: Partial<ImMessage>, abstract: MsgAbstract) {
  const { type, payload, messageForShow = '' } = message
  if (type === 'TIMTextElem') {
    abstract.content = payload?.text ?? ''
    const mentions: MentionMap = JSON.parse(message.cloudCustomData || '{}') ?? {}
    const accounts = Object.keys(mentions)
    if (accounts.includes('MSG_AT_ALL')) abstract.prefix = '[@所有人]'
    else if (accounts.includes(getImInfo().accId ?? '')) abstract.prefix = '[有人@我]'
  } else if (type === 'TIMCustomElem') {
    abstract.content = '[卡片]'
    const data: ImCustomMessageData = JSON.parse(payload?.data || '{}')
    const base = data.title || messageForShow || data.content || ''
    abstract.prefix = data.messageForShow?.prefix || ''
    abstract.content = isStaffCommentNotice(data)
      ? staffCommentNoticeTitle(base)
      : data.messageForShow?.content || base
  } else if (type === 'TIMImageElem') abstract.content = '[图片]'
  else if (type === 'TIMSoundElem')
    abstract.content = `[语音] ${messageData<{ second: number }>(payload).second ?? 0}''`
  else if (type === 'TIMGroupSystemNoticeElem') abstract.content = messageForShow ?? ''
  else if (type === 'TIMGroupTipElem') abstract.content = groupTipText(message) || messageForShow || ''
  else if (!Object.keys(payload ?? {}).length) abstract.content = ''
}

export function tidyMsgAbstract({ type, lastMessage }: Pick<ImConversation, 'type' | 'lastMessage'>) {
  const abstract: MsgAbstract = { prefix: '', content: '[未知]' }
  try {
    describe(lastMessage ?? {}, abstract)
    if (type === GROUP && lastMessage) abstract.content = `${lastMessage.nick ?? ''}: ${abstract.content}`
  } catch (error) {
    reportError('conversation abstract', error)
  }
  return abstract
}
