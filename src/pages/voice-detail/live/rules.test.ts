/*
 * Checks the plain rules behind the live reception page: sound spans, reminder states and ages,
 * drawn steps, hour groups, reasons and template choice. The rules are called directly with small
 * made-up pieces and steps, without mounting a page or asking a server. All times fall on one
 * fixed day, so the expected texts carry no date.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import type { RealTimeRecordStep, VisitAudioFragment } from '@/api/realTimeApi'
import { latestTagged } from '@/composables/realTimeSteps'
import { isReasonChosen, withReason } from './feedbackReason'
import { groupByHour, pieceOf } from './hourGroups'
import { findRealFileTemplate } from './realFileTemplate'
import { keepPlaying, receptionSpan } from './receptionSound'
import { ageText, reminderView } from './reminderRules'
import { drawnStep } from './stepRules'

const day = '2026-03-01'
/**
 * Without an end time the piece ends where it starts, which is enough for tests that look only at
 * ids and starts.
 */
const piece = (id: string, startTime: string, endTime = startTime): VisitAudioFragment => ({
  fileId: { id, url: `/${id}?first` },
  startTime: `${day} ${startTime}`,
  endTime: `${day} ${endTime}`,
  duration: 30_000,
})
/**
 * `more` is spread last, so a test can override the defaults, the status included.
 */
const step = (fileId: string, startTime: string, more: Partial<RealTimeRecordStep> = {}) =>
  ({ fileId, startTime: `${day} ${startTime}`, endTime: `${day} ${startTime}`, status: 2, ...more }) as const
afterEach(() => void vi.useRealTimers())

describe('the sound of a reception', () => {
  it('lasts from the first piece to the last, gaps included', () => {
    // The two pieces hold 40 seconds of sound each, but the span from 10:00:00 to 10:20:30 is 1230
    // seconds, so the silence between them counts.
    const pieces = [piece('a', '10:00:00', '10:00:40'), piece('b', '10:19:50', '10:20:30')]
    expect(receptionSpan(pieces)).toMatchObject({ duration: 1_230_000, endTime: `${day} 10:20:30` })
    expect(receptionSpan([])).toEqual({})
  })
  it('goes on under the address at which it plays', () => {
    const playing = piece('a', '10:00:00')
    // The same ids come back under new addresses. Only `a` is playing, so it alone keeps the old
    // one.
    const fresh = ['a', 'b'].map(id => ({ ...piece(id, '10:00:00'), fileId: { id, url: `/${id}?second` } }))
    expect(keepPlaying(fresh, playing).map(({ fileId }) => fileId.url)).toEqual(['/a?first', '/b?second'])
  })
})

// The first row shows that a text wins even over a failed analysis.
it.each([
  ['谈得太急', -1, 'text'],
  ['', -1, 'failed'],
  ['', 1, 'analysing'],
  ['', undefined, 'analysing'],
  ['', 2, 'nothing'],
])('a reminder "%s" in state %s shows %s', (text, status, view) => {
  expect(reminderView(text, status)).toBe(view)
})

// These sit on the borders between units, plus one time that lies in the future.
it.each([
  [-2, '刚刚'],
  [59, '59分钟前'],
  [60, '1小时前'],
  [1439, '23小时前'],
  [1440, '1天前'],
])('%i minutes old reads %s', (minutes, text) => {
  // The age is added to the parsed start, so the result does not depend on the time zone or on
  // when the test runs.
  expect(ageText(`${day} 10:00:00`, new Date(`${day} 10:00:00`).getTime() + minutes * 60_000)).toBe(text)
})

describe('a step', () => {
  const drawn = (more: Partial<RealTimeRecordStep>, chosen: [string, number | ''][] = []) =>
    drawnStep(step('7', '10:00:00', more), '7', new Map(chosen))
  it('names both reminders, the lost deal first, and nothing else', () => {
    expect(drawn({ tagValue: [20, 30] })).toMatchObject({
      tagText: '丢单/逼单',
      tagTheme: 'danger',
      check: true,
    })
    // A tag that is neither of the two reminders leaves the text empty.
    expect(drawn({ tagValue: [40] }).tagText).toBe('')
  })
  it('shows the verdict chosen here before the stored one', () => {
    // The stored text '0' becomes the number 0; the second step has a 1 chosen under its file id,
    // which wins.
    const values = [drawn({ feedbackAccuracy: '0' }), drawn({ feedbackAccuracy: '0' }, [['7', 1]])]
    expect(values.map(({ feedbackAccuracy }) => feedbackAccuracy)).toEqual([0, 1])
    expect(drawn({ feedbackAccuracy: null }).feedbackAccuracy).toBe('')
  })
})

it('finds the latest reminder, whichever step the server sends first', () => {
  // The last step is later than `b` but carries no tag, so it must be passed over in both orders.
  const steps = [
    step('a', '10:00:00', { tagValue: [20] }),
    step('b', '10:01:00', { tagValue: [30] }),
    step('c', '10:02:00'),
  ]
  for (const list of [steps, [...steps].reverse()])
    expect(latestTagged(list, 'forcing', 'missing')?.fileId).toBe('b')
})

it('groups steps by the hour in which they began, and finds their sound by file or time', () => {
  // One second before eleven still belongs to the hour from ten. Groups and their steps keep the
  // order given, here newest first.
  const steps = [step('c', '11:00:00'), step('b', '10:59:59'), step('a', '10:01:00')]
  expect(groupByHour(steps).map(({ time, fileIds }) => [time, fileIds])).toEqual([
    ['11:00-12:00', ['c']],
    ['10:00-11:00', ['b', 'a']],
  ])
  const pieces = [piece('a', '10:01:00'), piece('other', '10:59:59')]
  // `c` matches nothing, `b` is found by its start time although the file id differs, and `a` is
  // found by its id.
  expect(steps.map(one => pieceOf(pieces, one))).toEqual([-1, 1, 0])
})

it('adds a reason once, and knows one that was typed', () => {
  // The second 正常接待 changes nothing; 提醒延误 is then joined on with a space.
  const text = ['正常接待', '正常接待', '提醒延误'].reduce(withReason, '')
  expect(text).toBe('正常接待 提醒延误')
  // A reason counts only as a whole word between spaces, so 没有提醒延误 does not contain it.
  expect([isReasonChosen('其实 提醒延误', '提醒延误'), isReasonChosen('没有提醒延误', '提醒延误')]).toEqual([
    ...[true, false],
  ])
})

it('finds the record template where its kind stands in a list', () => {
  // `level2Type` may be a single kind or a list of kinds, and both forms have to be searched.
  const templates = [
    { id: '1', templateName: '', level2Type: 'note-summary' },
    { id: '2', templateName: '', level2Type: ['note-summary', 'real-file-summary'] },
  ]
  expect(findRealFileTemplate(templates)?.id).toBe('2')
})
