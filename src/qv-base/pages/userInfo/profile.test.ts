/*
 * Runs the plain functions of the profile page over tables of input and expected result. The years
 * of work are tried at their edges, such as 99 against 100 and blank input against a number.
 */
import { expect, it } from 'vitest'
import { voiceprintKind } from '../../http/interfaces/voiceprint'
import { readWorkYears, voiceprintRoute, voiceprintTexts, workYearsText } from './profile'

it.each([
  ['99', { value: 99 }],
  ['100', { problem: '工作年限不能超过99' }],
  ['-1', { problem: '工作年限不能为负数' }],
  ['abc', { problem: '请输入正确的工作年限' }],
  ['2.5', { value: 2.5 }],
  [' 7 ', { value: 7 }],
  ['  ', { value: '' }],
])('reads "%s" years of work', (typed, expected) => expect(readWorkYears(typed)).toEqual(expected))

it.each([
  [0, '0年'],
  ['', '0年'],
  ['null', '0年'],
  ['3', '3年'],
])('shows %s years', (years, text) => expect(workYearsText(years)).toBe(text))

// `hasActive` matters to the text alone: PROCESSING with an active voiceprint reads as an update,
// while the route goes by `status`.
it.each([
  [undefined, '未录制', 'index'],
  [{ status: 'NONE' }, '未录制', 'index'],
  [{ status: 'PROCESSING', hasActive: true }, '更新中', 'task'],
  [{ status: 'FAILED' }, '生成失败', 'task'],
  [{ status: 'ACTIVE', hasActive: true }, '已生效', 'detail'],
] as const)('leads on from the voiceprint %j', (record, text, page) => {
  expect(voiceprintTexts[voiceprintKind(record)!]).toBe(text)
  expect(voiceprintRoute(record)).toBe(`/qv-base/pages/voiceprint/${page}`)
})
