import { describe, expect, it } from 'vitest'
import {
  clueFollowSummary,
  customerPhoneText,
  formatDynamicsTimeLabel,
  formatFollowDistance,
  getCusPhone,
  getTimeStatus,
  receptionStatusText,
  spacedPhone,
} from './customerText'

it.each([
  ['13812346620', '138 1234 6620'],
  ['138****6620', '138 **** 6620'],
  ['66123456', '66123456'],
  ['20250101120000123', '20250101120000123'],
  [undefined, ''],
])('groups the phone %j', (phone, shown) => expect(customerPhoneText(phone)).toBe(shown))

it('marks a keyword in the phone, across the gaps, unless the name holds it', () => {
  const marked = (cusName: string) =>
    spacedPhone(getCusPhone({ cusName, cusPhone: '13812346620' }, '1381')).map(({ text, active }) =>
      active ? `[${text}]` : text,
    )
  expect(marked('林晓').join('')).toBe('[138 1]234 6620')
  expect(marked('林晓1381').join('')).toBe('138 1234 6620')
})

describe('the last reception', () => {
  const record = (facts: object | null, special?: unknown) => ({
    aivoicePropertyV2: facts,
    lastVisit: { specialVisit: special, specialReason: '拿资料' },
  })
  it.each([
    [record(null), false, ''],
    [record({ audioDuration: 90_000 }), false, '1分钟'],
    [record({ interflow: '1', virtuallyAudioStatus: 'IN_SYNC' }), 'syncing', '同步中'],
    [record({ interflow: true, virtuallyAudioStatus: 'IN_SERVICE' }, 1), 'audioing', '接待中'],
    [record({ interflow: true, virtuallyAudioStatus: 'NO_AUDIO' }, 1), 'specialVisit', '特殊来访：拿资料'],
    [record({ interflow: 1, virtuallyAudioStatus: 'NO_AUDIO', audioDuration: 5 }), 'nodata', '无录音'],
    [record({ interflow: 1, noAudioReasonEnums: 'NO_OPEN', audioDuration: 59_999 }), 'done', '59秒'],
    [
      record({ interflow: null, virtuallyAudioStatus: 'IN_SYNC', audioDuration: 3_599_999 }),
      'done',
      '59分钟',
    ],
    [record({ interflow: 0, noAudioReasonEnums: 'NO_OPEN' }), 'abnormalAudio', ''],
  ])('%j', (one, status, text) => {
    expect(getTimeStatus(one)).toBe(status)
    expect(receptionStatusText(0, one)).toBe(text)
  })
})

it('says how long ago something was', () => {
  const now = new Date(2025, 5, 10, 12).getTime()
  const ago = (seconds: number) => formatFollowDistance(now - seconds * 1000, { now })
  const day = 86_400
  expect([7199, 7200, day, 364 * day, 730 * day].map(ago)).toEqual([
    '',
    '距今2小时',
    '距今1天',
    '距今364天',
    '距今2年',
  ])
  expect(formatFollowDistance(now / 1000 - 7200, { now })).toBe('距今2小时')
  expect(formatFollowDistance('2025-06-01T11:00:00', { now })).toBe('距今9天')
  expect(formatFollowDistance('soon', { now })).toBe('')
})

it('names a relative time', () => {
  expect(formatDynamicsTimeLabel({ dynamicsTime: { timeType: 'LAST', variable: 7 } })).toBe('过去7天')
  expect(formatDynamicsTimeLabel({ dynamicsTime: { item: { timeType: 'LAST' } } })).toBe('过去')
  expect(formatDynamicsTimeLabel({ dynamicsTime: { timeType: 'SOME_DAY', variable: 7 } })).toBe('')
  expect(formatDynamicsTimeLabel({})).toBe('')
})

it.each([
  [{ followMethod: 0, connectedState: 0, duration: 5000 }, '未接通'],
  [{ followMethod: 3, connectedState: -1 }, '未知'],
  [{ followMethod: '5', duration: 0 }, '录音丢失'],
  [{ followMethod: 0, duration: 59_900 }, '59秒'],
  [{ followMethod: 0, duration: 120_000 }, '2分钟'],
  [{ followMethod: 0, duration: 120_400 }, '2分0秒'],
  [{ followMethod: 0, duration: 4_503_000 }, '75分3秒'],
  [{ followMethod: 2, messagesNumber: 3 }, '3条'],
  [{}, '0条'],
])('sums up the follow-up %j', (follow, text) => expect(clueFollowSummary(follow)).toBe(text))
