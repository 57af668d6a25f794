/*
 * Defines the follow-up methods and WeChat states of the follow card, and reduces the card's
 * settings to the keys listed here.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { parseConfig, type CardConfig } from './condition'

export const followMethods = [
  { key: 'phone', label: '电话', field: 'phoneFollow' },
  { key: 'chat', label: '聊天', field: 'chatFollow' },
  { key: 'sms', label: '短信', field: 'smsFollow' },
  { key: 'wxPhone', label: '微信电话', field: 'wxPhoneFollow' },
] as const

export const wechatStates = [
  { key: 'added', label: '已添加微信', field: 'addedWechatCustomer', color: '#28c445' },
  { key: 'notAdded', label: '未添加微信', field: 'notAddedWechatCustomer', color: '#c5ccd5' },
] as const

export function normalizeFollowCardConfig(config: unknown): CardConfig {
  const given = parseConfig(config)
  // A setting that is absent means all options, but one that is present is taken at its word, even
  // when nothing is left of it. Repeats and unknown keys go, and the given order stays.
  function known(name: string, options: readonly { key: string }[]) {
    const keys = options.map(({ key }) => key)
    return name in given ? [...new Set(listOf(given[name]).filter(key => keys.includes(key)))] : keys
  }
  return {
    ...given,
    dimension: given.dimension === 'customer_num' ? 'customer_num' : 'follow_times',
    followTypes: known('followTypes', followMethods),
    wechatStatusTypes: known('wechatStatusTypes', wechatStates),
  }
}
