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

export const followMethodTabs = [
  { label: '全部', value: 'all' },
  ...Object.entries(followMethodNames).map(([code, { name }]) => ({ label: name, value: Number(code) })),
]

export const followSourceLabels: Readonly<Record<string, string | undefined>> = {
  work: '数据来源于工作手机',
  normal: '数据来源于普通电话',
}

const journeyMethod = (key: string, name: string, icon: string, iconColor: string, isCall: boolean) => ({
  key,
  name,
  icon,
  iconColor,
  isCall,
})

/** The journey's own codes; `key` names the method's record in a journey item. */
export const followMethods: Readonly<Record<number, (FollowMethod & { key: string }) | undefined>> = {
  10: journeyMethod('phone', '电话', 'i-hlv-phone-follow', '#0C5EFF', true),
  11: journeyMethod('wechatPhone', '微信语音', 'i-hlv-weixin-call', '#04C15F', true),
  12: journeyMethod('qwPhone', '企微语音', 'i-hlv-qiwei-call', '#0C5EFF', true),
  13: journeyMethod('wechatChat', '微信聊天', 'i-hlv-weixin2', '#04C15F', false),
  14: journeyMethod('qwChat', '企微聊天', 'i-hlv-qiwei-call', '#0C5EFF', false),
  15: journeyMethod('mes', '短信', 'i-hlv-text-message', '#E08700', false),
}

/** The codes of follow-up tasks; "qywx" is the enterprise edition of WeChat. */
export const taskFollowMethods: Readonly<Record<string, FollowMethod | undefined>> = {
  phone: followMethodNames[0],
  sms: followMethodNames[1],
  wechat_chat: followMethodNames[2],
  wechat_call: { ...followMethodNames[3], name: '微信语音' },
  qywx_chat: { name: '企微聊天', icon: 'i-hlv-qiyeweixin-line', iconColor: '#04C15F', isCall: false },
  qywx_call: { ...followMethodNames[3], name: '企微语音' },
}

export const taskFollowMethodLabel = (code: string) => taskFollowMethods[code]?.name ?? code
