/*
 * Checks which thread a new comment joins, what place is sent with it, and when a thread on the
 * whole recording is found by its text. The functions under test work on their arguments alone, so
 * small handmade threads are enough and no backend is needed.
 */
import { expect, it } from 'vitest'
import { newCommentary, targetOfThread, threadAt, wholeRecording, type RemarkTarget } from './commentAnchor'
import type { CommentaryThread } from './commentApi'

/**
 * The end is 900 ms after the start and so never 0 here; a target with a text but no end or thread
 * would count as the whole recording.
 */
const sentence = (text: string, startTime: number): RemarkTarget => ({
  originalIndex: 3,
  text,
  startTime,
  endTime: startTime + 900,
  commentaryNum: 0,
  audioType: '1',
})
const thread = (commentaryId: string, text: string, startTime: number): CommentaryThread => ({
  commentaryId,
  type: 2,
  text,
  startTime,
  userInfo: { name: '许诺' },
})
/** "好的" was said twice; only the first is commented on. */
const threads = [thread('a', '好的', 1000), thread('b', '几楼？', 5000)]
/**
 * Has no text, so `newCommentary` finds it by its type 1.
 */
const whole: CommentaryThread = { commentaryId: 'w', type: 1 }

it.each<[string, RemarkTarget, CommentaryThread[], object]>([
  ['on the thread of its sentence', sentence('好的', 1000), threads, { type: 2, commentaryId: 'a' }],
  [
    'in a new thread when the same words were said at another moment',
    sentence('好的', 9000),
    threads,
    { type: 2, commentaryId: '', text: '好的', startTime: 9000, endTime: 9900 },
  ],
  [
    'on the answered thread',
    targetOfThread(threads[1], '1'),
    threads,
    { type: 2, commentaryId: 'b', text: '', startTime: 0 },
  ],
  ['on the whole recording', wholeRecording(), [...threads, whole], { type: 1, commentaryId: 'w' }],
  ['on the whole recording for the first time', wholeRecording(), threads, { type: 1, commentaryId: '' }],
])('puts a comment %s', (_, target, known, expected) => {
  const { audioType, commentaryText, commentaryInfo } = newCommentary('7', target, known, {
    toUserIds: ['1', '2'],
    text: '好',
  })
  // Zeros and an empty text are sent unless the comment opens a thread on a paragraph; that case
  // overrides them with 9000 and 9900.
  expect(commentaryText).toMatchObject({ audioId: '7', startTime: 0, endTime: 0, text: '', ...expected })
  expect([audioType, commentaryInfo]).toEqual(['1', { toUserId: '1,2', text: '好' }])
})

// `threadAt` compares the texts strictly, so neither undefined nor null equals the empty text of
// the target, although `isSamePlace` alone would treat them alike.
it.each([
  [undefined, undefined],
  [null, undefined],
  ['', 'w'],
])('opened on the whole recording, finds its thread with the text %j: %s', (text, commentaryId) => {
  const known = [...threads, { ...whole, text } as CommentaryThread]
  expect(threadAt(known, wholeRecording())?.commentaryId).toBe(commentaryId)
})
