/** The ways in which a consultant keeps in touch, by the code of a follow-up record. */
export interface FollowMethod {
  name: string
  icon: string
  iconColor: string
  /** A call has a recording with a length, anything else a number of messages. */
  isCall: boolean
}

export const followMethodNames: Readonly<Record<number, FollowMethod>> = {
  0: { name: '电话', icon: 'i-hlv-phone-follow-line', iconColor: '#0C5EFF', isCall: true },
  1: { name: '短信', icon: 'i-hlv-Text-message-line', iconColor: '#E08700', isCall: false },
  2: { name: '微信聊天', icon: 'i-hlv-weixin-line', iconColor: '#04C15F', isCall: false },
  3: { name: '微信语音电话', icon: 'i-hlv-weixin-call', iconColor: '#04C15F', isCall: true },
}
