/*
 * Holds the table of supported channels and turns loosely typed service data into fixed shapes. A
 * raw status is reduced to one state, which is also the key of its label. Session records are
 * normalised before they are filtered, so the channel type is matched in lower case, and a session
 * without a usable time gets 0 and sorts last.
 */
import { toTimestampMs } from '@/utils/date'
import { firstText } from '@/utils/looseFields'

export const clawChannels = [
  { type: 'wechat', label: '微信', icon: 'i-hlv-weixin', activationRequired: true },
  { type: 'feishu', label: '飞书', icon: 'i-hlv-feishu-fill-c', activationRequired: true },
  { type: 'dingtalk', label: '钉钉', icon: 'i-design-dingtalk', activationRequired: true },
  { type: 'wecom', label: '企业微信', icon: 'i-hlv-qiyeweixin', activationRequired: true },
]
export const channelOf = (type: string) => clawChannels.find(channel => channel.type === type)
export const activationTipOf = (type: string) => `在${channelOf(type)?.label ?? ''}中给机器人发送任意一条消息`

export const channelStateLabels = {
  ready: '已激活',
  'pending-activation': '待激活',
  disabled: '暂不可用',
  expired: '已失效',
  unbound: '未绑定',
  unknown: '',
}
/**
 * Derived from the labels, so a new state has to be given a label first.
 */
export type ClawChannelState = keyof typeof channelStateLabels

export interface ChannelRecord {
  channelId?: string
  enabled?: boolean
}
export interface ClawChannelStatus {
  bound?: boolean
  externalIdAvailable?: boolean
  channelId?: string | null
}
/** null: that type's request failed. */
export type ChannelStatuses = Record<string, ClawChannelStatus | null>

/** Only the channel list tells a disabled channel. It is read where the status is unknown. */
export function channelStateOf(status?: ClawChannelStatus | null): ClawChannelState {
  if (!status) return 'unknown'
  // bound decides before channelId is looked at. A bound channel without an external id is still
  // waiting for its first message.
  if (status.bound) return status.externalIdAvailable ? 'ready' : 'pending-activation'
  // An id that remains on an unbound channel marks a binding that has lapsed; without an id there
  // is none.
  return status.channelId ? 'expired' : 'unbound'
}

export interface ClawChannelSession {
  sessionId: string
  channelType: string
  channelId: string
  title: string
  /** Milliseconds; 0 when unknown. */
  lastActivityAt: number
}

/** Newest first, without sessions that have no id or an unknown channel type. */
export const readChannelSessions = (records: unknown[]): ClawChannelSession[] =>
  records
    .map(record => ({
      sessionId: firstText(record, 'sessionId'),
      channelType: firstText(record, 'channelType').toLowerCase(),
      channelId: firstText(record, 'channelId'),
      title: firstText(record, 'title'),
      lastActivityAt: toTimestampMs(firstText(record, 'lastActivityAt', 'updatedAt', 'createdAt')) || 0,
    }))
    .filter(({ sessionId, channelType }) => sessionId && channelOf(channelType))
    .sort((one, other) => other.lastActivityAt - one.lastActivityAt)
