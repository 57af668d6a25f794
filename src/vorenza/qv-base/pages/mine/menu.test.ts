/*
 * Builds the menu for four roles and compares the labels of the shown entries, in order. No `func`
 * switches are set, so the entries that depend on the tenant stay hidden.
 */
import { expect, it } from 'vitest'
import type { SessionUser } from '../../utils/storage'
import { mineMenu } from './menu'

it.each([
  ['ZYGW', '置业顾问', false, '消息中心 交易审批 快捷用语 意见反馈 设置'],
  ['XSJL', '销售经理', true, '消息中心 交易审批 意见反馈'],
  ['commissioner', '自渠专员', true, '消息中心 快捷用语 意见反馈'],
  ['ZKY', '案场助理', true, '意见反馈'],
])(
  'offers %s (%s, inside the app: %s) its own entries',
  (currentRoleCode, currentRoleName, isHosted, texts) => {
    const menu = mineMenu({ user: { currentRoleCode, currentRoleName } as SessionUser }, { isHosted })
    expect(menu.filter(entry => entry.isShow).map(entry => entry.leftText)).toEqual(texts.split(' '))
  },
)
