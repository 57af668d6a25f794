/*
 * Fixes the choice of the main recording and the texts for lengths, with values at the edges of
 * their units.
 */
import { expect, it } from 'vitest'
import { audioConf, explanationTime, receptionLength } from './rules'

it('lists recordings with video first and takes the first of the longest', () => {
  // Recordings a and c tie at 9. Video moves b to the front, yet a stays ahead of c and wins the
  // tie.
  const audios = [
    { id: 'a', duration: 9 },
    { id: 'b', duration: 2, hasVideo: 1 },
    { id: 'c', duration: 9 },
  ]
  expect(audioConf(audios)).toMatchObject({ audioIds: 'b,a,c', maxDurationAudioId: 'a' })
  expect(audioConf([]).maxDurationAudioId).toBe('')
})

it.each([
  [400, '1秒', '0.40 秒'],
  [59_999, '60秒', '60.00 秒'],
  [90_000, '2分钟', '01分钟30秒'],
  [3_725_000, '62分钟', '02分钟05秒'],
])('%i ms reads %s as a reception and %s as an explanation', (ms, length, time) => {
  expect([receptionLength(ms), explanationTime(ms)]).toEqual([length, time])
})
