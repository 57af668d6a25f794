/*
 * Checks the pure functions behind the filter bar: which label a form gives a filter, what a reset
 * leaves, and how taps and typed digits change a value. The clock is fixed, because date labels
 * and the reset depend on today.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { StaffTeam } from '@/api/consultantApi'
import { clampDigits, resetForm, setMenuList, toggleChoice, toggleTeam } from './menus'

// Months count from 0, so this is 10 March 2025, 15:00 local time.
beforeEach(() => vi.useFakeTimers({ now: new Date(2025, 2, 10, 15) }))
afterEach(() => vi.useRealTimers())

const team = (teamName: string, ...ids: string[]) =>
  ({ teamName, userInfoList: ids.map(userId => ({ userId, userName: `销售${userId}` })) }) as StaffTeam
/**
 * The team without members comes first, to show that it never passes for a fully chosen one.
 */
const teams = [team('空组'), team('一组', '1', '2'), team('二组', '3', '4')]
/**
 * The values are the numbers 0 and 1, while the form holds texts, so a match needs the conversion
 * in `setMenuList`.
 */
const communicationTypes = ['来电', '来访'].map((label, code) => ({ label, value: code as never }))
const portraits = [{ typeId: '7', typeName: '户型', valueList: [{ valueId: '71', valueName: '三房' }] }]

// 4 to 10 March is the last week; starting on the 3rd makes eight days and no preset. The ids 2, 3
// and 4 complete the second team, whereas 4 and 2 complete none, so the first chosen member in
// team order gives the label.
it.each([
  ['dateAll', {}, '全部'],
  ['date', {}, '今日'],
  ['dateAll', { startTime: '2025-03-04 00:00:00', endTime: '2025-03-10 23:59:59' }, '近1周'],
  ['dateAll', { startTime: '2025-03-09 00:00:00', endTime: '2025-03-09 23:59:59' }, '昨日'],
  ['dateAll', { startTime: '2025-03-03 00:00:00', endTime: '2025-03-10 23:59:59' }, '自定义'],
  ['majorUserIds', { majorUserIds: [2, 3, 4] }, '二组'],
  ['majorUserIds', { majorUserIds: ['4', '2'] }, '销售2'],
  ['majorUserIds', { majorUserIds: [] }, '主销'],
  ['hasAudio', { hasAudio: true }, '有录音'],
  ['dealStatuses', { dealStatuses: 0 }, '未成交'],
  ['compRate', { compRate: [1, 2] }, '执行率'],
  ['level2Type', { level2Type: ['1'] }, '来访'],
  ['portraitValueIds', { portraitTypeIds: ['7'], portraitValueIds: ['71'] }, '三房'],
  ['portraitValueIds', { portraitTypeIds: '', portraitValueIds: ['71'] }, '全部标签点'],
])('labels %s with %j as %s', (key, form, label) => {
  const menus = setMenuList(['unknown', key], { form, teams, portraits, communicationTypes })
  // A single label is expected, as the unknown key yields no menu.
  expect(menus.map(menu => menu.label)).toEqual([label])
})

it('resets the dates to today unless all dates are offered', () => {
  const form = { startTime: 'a', toDate: 'b', majorUserIds: ['1'], status: '1' }
  expect(resetForm(form, true)).toEqual({ startTime: '', toDate: '', majorUserIds: [], status: '' })
  expect(resetForm(form)).toMatchObject({ startTime: '2025-03-10 00:00:00', toDate: '2025-03-10 23:59:59' })
})

it('edits choices, teams and ranges', () => {
  // Removing the last choice and tapping "all" both end in the empty text, not in an empty list.
  expect([toggleChoice('', 'a'), toggleChoice(['a'], 'a'), toggleChoice(['a'], '')]).toEqual([['a'], '', ''])
  expect([toggleTeam(['3', '1'], teams[1]), toggleTeam(['1', '2', '3'], teams[1])]).toEqual([
    ['3', '1', '2'],
    ['3'],
  ])
  expect(['12a5', 'abc', '07'].map(text => clampDigits(text, 0, 100))).toEqual([100, 0, 7])
})
