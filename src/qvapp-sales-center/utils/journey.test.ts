/*
 * Pins down the edge cases of customer tags, time labels, de-duplication and page validation in
 * the journey helpers. Table rows pair an input with the exact text or error expected.
 */
import { expect, it } from 'vitest'
import { dayLabel, timeLabel } from './display'
import { customerTypeLabel, intentLevelOptions, journeyEventText, validateJourneyPage } from './journey'

// The medical rows show that the guest type is trimmed and that an unknown one stays blank despite
// a visit count. The others show that a stage id takes precedence over the count.
it.each([
  [{ communicationType: 'medical_beauty', guestType: ' 复诊' }, '新客'],
  [{ communicationType: 'medical_beauty', guestType: '其他', visitCount: 2 }, ''],
  [{ visitStageId: 32, visitCount: 7 }, '复访'],
  [{ visitCount: 7 }, '五访及以上'],
])('tags %j as "%s"', (event, label) => expect(customerTypeLabel(event)).toBe(label))

it.each([
  ['2026-03-09 23:50:00', '昨天 23:50'],
  ['2026-03-11 08:00:00', '03/11 08:00'],
  ['soon', '- --:--'],
  [null, '- --:--'],
])('shows the time %s as %s', (time, text) => {
  // Ten past midnight on 10 March, as months count from 0. An event twenty minutes earlier must
  // already read 昨天, which proves that calendar days are compared, not elapsed hours.
  const now = new Date(2026, 2, 10, 0, 10).getTime()
  expect(`${dayLabel(time, { invalid: '-', withYear: false, now })} ${timeLabel(time)}`).toBe(text)
})

it('lists equal event labels and intent levels once', () => {
  expect(journeyEventText({ eventSubTypeCode: ['reception', 'RECEPTION'] }, new Map())).toBe('接待')
  // 'a' and 'A ' merge after trimming and uppercasing, and B is dropped because its status is the
  // string '1', not the number.
  const items = [...['a', 'A ', 'F'].map(value => ({ value, status: 1 })), { value: 'B', status: '1' }]
  expect(intentLevelOptions(items).map(({ name }) => name)).toEqual(['A级', 'F级'])
})

it.each([
  [{ items: null }, '旅程列表数据格式异常'],
  [{ items: [], hasMore: true, nextCursorTime: 't' }, '旅程分页游标数据异常'],
  [{ items: [], snapshotCutoffTime: ' ' }, '旅程分页结果缺少快照截止时间'],
  [{ items: [], snapshotCutoffTime: 'later' }, '旅程续页快照截止时间与首屏不一致'],
])('refuses the page %j', (page, message) => {
  // The blank cutoff in the third row also differs from this one, so its message shows that the
  // blank test runs first.
  const first = { cursorTime: 't', cursorEventUid: 'u', snapshotCutoffTime: 'first' }
  expect(() => validateJourneyPage(page, first)).toThrow(message)
})
