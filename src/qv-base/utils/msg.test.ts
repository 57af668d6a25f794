import { expect, it } from 'vitest'
import type { ImMessage } from './imRecords'
import { tidyMsgAbstract } from './msg'
import { setImInfo } from './store'

const text = (cloudCustomData: string) => ({ type: 'TIMTextElem', payload: { text: '好' }, cloudCustomData })
const card = (data: object) => ({ type: 'TIMCustomElem', payload: { data: JSON.stringify(data) } })
const tip = (operationType: number) => ({
  type: 'TIMGroupTipElem',
  messageForShow: '提示',
  payload: { operationType, memberList: [{ nick: 'A' }, { nick: 'B' }] },
})
const footer = [{ target: { url: '/qvapp-sales-center/pages/staff/detail/index?id=1&tab=comment' } }]
const messageForShow = { prefix: '[新]', content: '另一句' }

it.each([
  ['C2C', text('{"me":{},"MSG_AT_ALL":{}}'), '[@所有人]', '好'],
  ['GROUP', text('{"me":{}}'), '[有人@我]', 'C: 好'],
  ['C2C', text('{"other":{}}'), '', '好'],
  ['C2C', card({ title: '标题', messageForShow }), '[新]', '另一句'],
  [
    'C2C',
    card({ title: 'A：有人评论了你的员工详情', footer, messageForShow }),
    '[新]',
    '有人评论了你的员工详情',
  ],
  ['GROUP', { type: 'TIMCustomElem', payload: { data: '{' } }, '', '[卡片]'],
  ['C2C', { type: 'TIMSoundElem', payload: { second: 12 } }, '', "[语音] 12''"],
  ['C2C', tip(1), '', 'A,B 加入了群组'],
  ['C2C', tip(2), '', 'C 退出了群组'],
  ['C2C', tip(8), '', '提示'],
  ['GROUP', { type: 'new', payload: {} }, '', 'C: '],
  ['C2C', { type: 'new', payload: { a: 1 } }, '', '[未知]'],
] as const)('sums up a %s conversation that ends with %j', (type, message, prefix, content) => {
  setImInfo({ accId: 'me' })
  const lastMessage = { nick: 'C', ...message } as ImMessage
  expect(tidyMsgAbstract({ type, lastMessage })).toEqual({ prefix, content })
})
