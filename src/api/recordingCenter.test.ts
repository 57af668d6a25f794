/*
 * Pins down the contract of the recording centre's parsers, which either return a cleaned value or
 * throw a TypeError whose message names the field. The tables pair inputs with results or labels,
 * so a new edge case is one more row. The last table fixes the exact route to the template centre,
 * including the order of its query. Nothing is requested from a server.
 */
import { expect, it } from 'vitest'
import {
  buildSummaryTemplateRoute,
  isRecordingCenterSource,
  normalizeRecordingCenterStatus,
  normalizeRecordingUser,
  normalizeRoleVoiceMap,
  normalizeTalkRatios,
  normalizeTranscriptText,
  parseFiniteInteger,
  parseIdentifier,
} from './recordingCenter'

it.each([
  [12, 12],
  ['12', 12],
  ['-3', -3],
])('reads %j as a whole number', (value, number) => expect(parseFiniteInteger(value, 'a')).toBe(number))
// The 400 nines pass the digit pattern but become Infinity as a number, so this row covers the
// second check.
it.each([1.5, '1.5', '12a', '1e3', '', '9'.repeat(400), NaN, null])('refuses %j as one', value =>
  expect(() => parseFiniteInteger(value, 'a')).toThrow(new TypeError('a必须是有限整数')),
)
// A 0 is a valid identifier although it is falsy; 2 ** 53 is the first whole number past the exact
// range.
it('takes texts and exact numbers as identifiers', () => {
  expect([parseIdentifier('0', 'a'), parseIdentifier(0, 'a')]).toEqual(['0', '0'])
  for (const value of ['', 1.5, 2 ** 53, undefined])
    expect(() => parseIdentifier(value, 'a')).toThrow('a必须是有效标识')
})

// The readers are wrapped in functions so that they throw inside `expect`. "toString" makes sure
// that names inherited by every object don't count as states.
it.each([
  ['texts[3].endTime', () => normalizeTranscriptText({ beginTime: 1, endTime: 'x' }, 3)],
  ['talkRatios[1]', () => normalizeTalkRatios([{}, null], 'talkRatios')],
  ['roleVoiceMap.0', () => normalizeRoleVoiceMap({ 0: 7 })],
  ['userInfo.id', () => normalizeRecordingUser({ name: '许诺' })],
  ['status', () => normalizeRecordingCenterStatus(3)],
  ['status', () => normalizeRecordingCenterStatus('toString')],
  ['audioId', () => buildSummaryTemplateRoute('')],
])('names %s when it breaks the contract', (label, read) =>
  expect(read).toThrow(
    expect.objectContaining({ name: 'TypeError', message: expect.stringContaining(label) }),
  ),
)
it('lets null stand for what is absent, and knows states by name', () => {
  expect([normalizeRoleVoiceMap(null), normalizeRecordingUser(null)]).toEqual([null, null])
  expect([normalizeRecordingCenterStatus('FAILED'), normalizeRecordingCenterStatus(-1)]).toEqual([5, -1])
  expect(['recording-center', 'Recording-Center', ' recording-center'].map(isRecordingCenterSource)).toEqual([
    true,
    false,
    false,
  ])
})

// The first two rows differ only in `dataSource`, which appears only when a scene was passed.
it.each([
  [undefined, '&bizType=8&type=2&source=voice&sceneCode=meeting-summary'],
  ['meeting', '&bizType=8&type=2&source=voice&sceneCode=meeting-summary&dataSource=meeting'],
  ['panke-sale', '&bizType=7&type=2&source=voice&dataSource=staff'],
  ['interview', '&bizType=8&type=2&source=voice&dataSource=interview'],
])('opens the template centre for the scene %s', (scene, query) =>
  expect(buildSummaryTemplateRoute(7, scene)).toBe(`/pages/template/index?bizId=7${query}`),
)
