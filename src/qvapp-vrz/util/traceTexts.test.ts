import { expect, it } from 'vitest'
import { dayDurationText, knowWaySentence } from './traceTexts'

it.each([
  [null, '0秒'],
  [59, '59秒'],
  [125, '2分5秒'],
  [3725, '1时2分'],
])('writes %s seconds as %s', (seconds, text) => expect(dayDurationText(seconds)).toBe(text))

it.each([
  [{ clueType: 5 }, '通过自主访问 线上-公众号 成为潜客'],
  [{ clueType: 2 }, '2024-05-05 10:20通过潜客【晴天】 转发的线上-公众号  成为潜客'],
  [{ clueType: 3, cognitiveWays: null }, '2024-05-05 10:20 通过-- 成为潜客'],
  [{ clueType: 3, cognitiveWays: [] }, '2024-05-05 10:20 通过 成为潜客'],
  [{ clueType: 8 }, ''],
])('tells the origin of %j', (source, sentence) => {
  const base = { clueTypeTime: '2024-05-05 10:20:30', saleName: '晴天', cognitiveWays: ['线上', '公众号'] }
  expect(knowWaySentence({ ...base, ...source })).toBe(sentence)
})
