/*
 * Checks the text built for a transcript file: whose name is used, how times are written and which
 * entries are dropped.
 */
import { expect, it } from 'vitest'
import { buildTranscriptText } from './transcriptFile'

/**
 * 69,400 ms is cut to 00:01:09, and 3,725,000 ms is 1 h 2 min 5 s. An empty text with a role still
 * makes an entry; a blank one without a role does not.
 */
const texts = [
  { role: '1', roleKey: -1, text: '您好', beginTime: 65_000, endTime: 69_400 },
  { role: '2', roleKey: 0, text: '', beginTime: 70_000, endTime: 71_000 },
  { text: '谁在说话', beginTime: 0, endTime: 3_725_000 },
  { text: ' ' },
]

it('writes who says what and when, and leaves out what is empty', () => {
  const talkRatios = [{ role: '1', name: '许诺', roleName: '销售顾问' }, { role: '2' }]
  expect(buildTranscriptText({ talkRatios, texts })).toBe(
    '开始时间:00:01:05\n销售顾问:您好\n结束时间:00:01:09\n\n' +
      '开始时间:00:01:10\n2:\n结束时间:00:01:11\n\n' +
      '开始时间:00:00:00\n谁在说话\n结束时间:01:02:05',
  )
  // A name given under the role key, here '-1', goes before the speaker's own `roleName`.
  expect(buildTranscriptText({ talkRatios, texts: texts.slice(0, 1) }, { '-1': '小许' })).toContain(
    '小许:您好',
  )
  expect(buildTranscriptText({ texts: [{ text: '' }] })).toBe('')
  expect(buildTranscriptText({ texts: [{ text: null as never, role: '客户' }] })).not.toContain('null')
})
