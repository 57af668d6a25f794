/*
 * Tests the pure functions that turn a customer record into what its card shows, with no component
 * mounted. Small builders fill in the record and the configuration, so that a case names just what
 * matters to it. Rows, marks, reminders, follow-ups and missing recordings are covered in turn,
 * largely along their edge cases.
 */
import { describe, expect, it } from 'vitest'
import type { CustomerRecord } from '@/api/customerApi'
import { formatRecentTime } from '@/utils/date'
import {
  cardRows,
  fixedMark,
  isFieldOn,
  normalizeFollowOption,
  promptOf,
  recordingFault,
  splitTodoTitle,
} from './card'

const customer = (fields: Partial<CustomerRecord> = {}): CustomerRecord => ({
  vorId: '1',
  valid: 1,
  ...fields,
})
/**
 * By default a field is named like its code and switched on.
 */
const field = (cardValue: string, cardName = cardValue, show = true) => ({ cardValue, cardName, show })

describe('the rows of a card', () => {
  const info = customer({
    visitStatus: 2,
    predict: { categoryName: '改善置换型' },
    tags: [{ tagName: '关注点', tagValue: '学区' }, { tagName: '预算' }],
    aivoicePropertyV2: { interflow: 1, audioDuration: 46 * 60_000 },
  })
  const rows = (...args: Parameters<typeof cardRows>) =>
    cardRows(...args).map(row => `${row.label}: ${row.value}`)

  it('are the prediction and the chosen fields, "-" where there is nothing', () => {
    const config = [field('name'), field('visit_status', '到访状态'), field('focus', '关注点')]
    // The name row is missing because it is drawn elsewhere, and the area because it is off. The
    // budget tag exists but has no value, hence the "-".
    expect(rows(info, [...config, field('budget', '预算'), field('area', '面积', false)])).toEqual([
      '客户预测: 改善置换型',
      '到访状态: 复访 · 接待 46分钟',
      '关注点: 学区',
      '预算: -',
    ])
  })

  it('may be named by their codes, and are left out with the tags', () => {
    // The two rows are the prediction and the visit status; the other two codes are drawn
    // elsewhere.
    expect(rows(info, ['visit_status', 'intent_level', 'name'])).toHaveLength(2)
    const config = [field('visit_status', '到访状态'), field('focus', '关注点')]
    // Without tags the prediction goes as well, not just the profile field.
    expect(rows(info, config, { showTags: false })).toEqual(['到访状态: 复访 · 接待 46分钟'])
  })

  it('know the description by its name', () => {
    // The code is "describe" too, but it is the label that has to match cardDescribe.
    const [row] = cardRows(customer(), [field('describe', '客户描述')], { cardDescribe: '客户描述' })
    expect(row.kind).toBe('describe')
  })

  it('switch marks off only when the configuration says so', () => {
    // The grade is not in the list at all, which counts as switched on.
    const config = [field('todo', '待办提醒', false)]
    expect([isFieldOn(config, 'todo'), isFieldOn(config, 'intent_level')]).toEqual([false, true])
  })
})

// The first rows meet several conditions at once and so fix the order of precedence; without the
// look notice a reminder yields to the heart.
it.each([
  [{ valid: 0, focus: 1, todos: [{ id: '1', linkCode: 'x', title: '' }] }, true, 'i-hlv-wuxiao'],
  [{ focus: 1, todos: [{ id: '1', linkCode: 'x', title: '' }] }, true, 'i-hlv-uni-notify'],
  [{ focus: 1, todos: [{ id: '1', linkCode: 'x', title: '' }] }, false, 'i-hlv-heart-3'],
  [{ isShare: true, todos: [] }, true, 'i-hlv-share-mini'],
  [{}, true, ''],
])('marks %j', (fields, hasLookNotice, mark) => expect(fixedMark(customer(fields), hasLookNotice)).toBe(mark))

describe('a reminder', () => {
  it('has its time cut out of the title', () => {
    const title = '回复价格申请 2026.03.05  18:00:00'
    expect(splitTodoTitle({ id: '1', linkCode: 'memo_reminder', title })).toEqual({
      text: '回复价格申请',
      time: formatRecentTime('2026/03/05 18:00:00'),
    })
  })
  it('keeps a title whose time has no seconds', () => {
    const title = '回复 2026.03.05 18:00'
    expect(splitTodoTitle({ id: '1', linkCode: 'memo_reminder', title })).toEqual({ text: title, time: '' })
  })
  it('of some kinds counts from when it was made', () => {
    const todo = { id: '1', linkCode: 'customer_intent_pending_confirm', title: '确认 2026.03.05 18:00:00' }
    expect(splitTodoTitle({ ...todo, createTime: '2026-03-01 09:00:00' })).toEqual({
      text: todo.title,
      time: formatRecentTime('2026-03-01 09:00:00'),
    })
  })
})

// Durations are in milliseconds: 125,000 gives 2分5秒. A connected call of length 0 counts as a lost
// recording, and a negative count is shown as 0.
it.each([
  [{ method: 0, callConnected: 1, duration: 125_000 }, '2分5秒', '#E08700'],
  [{ method: 3, callConnected: 1, duration: 0 }, '录音丢失', '#C5CCD5'],
  [{ method: '0' }, '未接通', '#C5CCD5'],
  [{ method: 2, count: 4 }, '4条', '#E08700'],
  [{ method: 1, count: -2 }, '0条', '#E08700'],
])('sums up the follow-up %j', (option, commentText, commentColor) =>
  expect(normalizeFollowOption(option)).toMatchObject({ commentText, commentColor, timeText: '—' }),
)
it('knows no follow-up without a method', () => {
  expect([
    normalizeFollowOption(undefined),
    normalizeFollowOption({}),
    normalizeFollowOption({ method: 9 }),
  ]).toEqual([null, null, null])
})

// The reason may come from either voice record, the newer one first. With a recording of 60,000 ms
// the reason is ignored, because nothing is missing.
it.each<[Partial<CustomerRecord>, string]>([
  [
    { aivoicePropertyV2: { interflow: 1, virtuallyAudioStatus: 'DONE', noAudioReasonEnums: 'NO_OPEN' } },
    'noaudio',
  ],
  [{ aivoicePropertyV2: { interflow: 0, noAudioReasonEnums: 'NO_OPEN' } }, 'noaudio'],
  [
    {
      aivoicePropertyV2: { interflow: 1, virtuallyAudioStatus: 'NO_AUDIO' },
      aivoiceProperty: { abnormalAudioReason: 'NO_OPEN' },
    },
    'noaudio',
  ],
  [{ aivoicePropertyV2: { interflow: 1, audioDuration: 60_000, noAudioReasonEnums: 'NO_OPEN' } }, ''],
])('finds the reason behind 无录音 in %j', (fields, fault) =>
  expect(recordingFault(customer(fields))).toBe(fault),
)

it('explains a missing recording only when there is a reason', () => {
  const silent = customer({ aivoicePropertyV2: { virtuallyAudioStatus: 'NO_AUDIO' } })
  expect(recordingFault(silent)).toBe('')
  // The same record is changed in place: the state alone is not a fault until a reason joins it.
  silent.aivoicePropertyV2!.noAudioReasonEnums = 'NO_OPEN'
  expect(recordingFault(silent)).toBe('noaudio')
  expect(promptOf(silent, 'noaudio')).toEqual({
    title: '无录音原因',
    subTitle: '接待时，销售未开启接待',
    leftButtonText: '确定',
  })
})
