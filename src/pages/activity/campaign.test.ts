import { describe, expect, it } from 'vitest'
import { campaignPhase, deliveryProblem, mainStep, todayOf } from './campaign'

const now = new Date(2026, 4, 10, 12).getTime()

it.each([
  ['2026-05-01 00:00:00', '2026-05-10 13:00:00', { isDoing: true, remainingDays: 1 }],
  ['2026-05-01 00:00:00', '2026-05-12 12:00:00', { isDoing: true, remainingDays: 3 }],
  ['2026-05-01 00:00:00', '2026-05-10 11:00:00', { isDoing: false, isEnd: true, remainingDays: 0 }],
  ['2026-05-11 00:00:00', '2026-05-12 00:00:00', { isDoing: false, isStart: false, isEnd: false }],
])('from %s to %s', (startTime, endTime, phase) =>
  expect(campaignPhase({ startTime, endTime }, now)).toMatchObject(phase),
)

it.each([
  [[{ today: true, achieve: true }, {}], { isFinishToday: true, currentDayId: 'day-0' }],
  [[{ achieve: true }, { today: true }], { isFinishToday: false, currentDayId: 'day-1' }],
  [[{ achieve: true }], { isFinishToday: false, currentDayId: 'day-0' }],
])('finds today in %j', (days, today) =>
  expect(todayOf(days.map(day => ({ date: '2026-05-10', ...day })))).toEqual(today),
)

describe('the main button', () => {
  const running = campaignPhase({ startTime: '2026-05-01', endTime: '2026-05-20' }, now)
  const over = campaignPhase({ startTime: '2026-05-01', endTime: '2026-05-02' }, now)
  it.each([
    [0, running, 'achieved', 0, undefined],
    [1, over, 'achieved', 0, 'receivePri'],
    [1, running, 'achieved', 3, 'priShow'],
    [1, running, undefined, 0, 'pickPri'],
    [1, running, 'ongoing', 0, undefined],
    [1, over, 'notparticipating', 0, undefined],
  ] as const)('with status %i, %j, %s and prize %i opens %s', (status, phase, joined, prizeId, popup) =>
    expect(mainStep(status, phase, { status: joined }, { prizeId }).opens).toBe(popup),
  )

  it('says nothing of a campaign that has not loaded', () =>
    expect(mainStep(undefined, campaignPhase({}), {}, {}).text).toBe(''))
})

it.each([
  [{ name: '' }, '请输入收货姓名'],
  [{ phone: '1380000000' }, '请输入11位手机号'],
  [{ phone: 'abcdefghijk' }, undefined],
  [{ address: '' }, '请输入收货地址'],
  [{ name: '许诺😀' }, '姓名只能输入中文、字母、数字、下划线'],
  [{ name: '许—诺_a-1' }, undefined],
  [{ address: '云栖路 1号' }, '地址只能输入中文、字母、数字、下划线'],
  [{ address: '云栖路，1号' }, '地址只能输入中文、字母、数字、下划线'],
])('says of %j: %s', (typed, title) =>
  expect(deliveryProblem({ name: '许诺', phone: '13800000001', address: '云栖路1号', ...typed })?.title).toBe(
    title,
  ),
)
