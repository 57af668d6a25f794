/*
 * Checks how a staff voice session becomes a transcript and a recording, above all where its data
 * is incomplete: missing or negative times, textless sentences, absent names and files in two
 * shapes.
 */
import { expect, it } from 'vitest'
import { staffAudioRecord, staffTranscript } from './staffVoiceRecord'

it('numbers the speakers in the order in which they speak', () => {
  const { texts, talkRatios } = staffTranscript({
    sessionId: 1,
    transcripts: [
      { speakerId: 'b', text: '一', beginTime: '0', endTime: '900' },
      { speakerId: 'a', text: '二', beginTime: 900, endTime: -1 },
      { speakerId: 'c', text: '' },
      { speakerId: 'b', text: '三' },
    ],
  })
  // c has no text and so gets no number; b speaks twice and keeps the number of its first
  // sentence.
  expect(talkRatios.map(({ role, userName }) => `${role} ${userName}`)).toEqual(['b 发言人1', 'a 发言人2'])
  // The text '900' becomes a number, while the end of -1 and the missing times become 0.
  expect(texts.map(({ beginTime, endTime }) => [beginTime, endTime])).toEqual([
    [0, 900],
    [900, 0],
    [0, 0],
  ])
})

it('takes a text without sentences as one, over the whole length', () => {
  const recording = { sessionId: '12', transcriptText: '全文', transcripts: [], audioDurationMs: '5000' }
  expect(staffTranscript(recording).texts).toMatchObject([{ beginTime: 0, endTime: 5000, text: '全文' }])
  expect(staffTranscript({ sessionId: 1 }).texts).toEqual([])
})

// Columns: the given fields, then the expected status, file and name.
it.each([
  [{ asrStatus: 'SUCCESS', fileId: 8, targetStaffName: '许诺' }, 2, { id: '8', url: '' }, '许诺的盘销笔记'],
  [{ asrStatus: 'FAILED', fileId: { id: '8', url: '/8' } }, 5, { id: '8', url: '/8' }, '员工的盘销笔记'],
  [{}, 1, { id: '', url: '' }, '员工的盘销笔记'],
])('makes a recording of %j', (given, status, fileId, audioName) =>
  expect(staffAudioRecord({ sessionId: '12', ...given }, [])).toMatchObject({
    id: '12',
    status,
    fileId,
    audioName,
  }),
)
