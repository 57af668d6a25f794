/*
 * Checks the rules that pages derive from a reception, mostly at the values where an answer flips,
 * including numbers that arrive as text and fields that are null or absent.
 */
import { expect, it } from 'vitest'
import * as rules from './virtualVisit'
import type { VirtualVisit } from './virtualVisit'

// Each row changes one open visit with status -1. Null audio and a null delay count as absent,
// whereas a delay of "0" is a late order and ends the no-match state.
it.each<[object, boolean]>([
  [{}, true],
  [{ serviceStatus: '-1', mateAudioIds: null, isDelay: null }, true],
  [{ endVisitTime: '2025-03-10 10:00:00' }, false],
  [{ serviceStatus: 10 }, false],
  [{ mateAudioIds: ['7'] }, false],
  [{ isDelay: '0' }, false],
])('an open visit without service and with %j has no match: %s', (change, expected) => {
  expect(rules.isNoMatchConfig({ serviceStatus: -1, ...change })).toBe(expected)
})

// A late order is looked at first, then a delayed opening, and only then the reason for missing
// audio.
it.each<[VirtualVisit, string]>([
  [{ audioStatus: 'NO_AUDIO', noAudioReason: 'NO_OPEN' }, '销售未开启'],
  [{ audioStatus: 'NO_AUDIO', noAudioReason: 'CHARGING' }, ''],
  [{ audioStatus: 'NO_AUDIO', noAudioReason: 'NO_OPEN', isDelay: 0 }, '来访单同步不及时'],
  [{ audioStatus: 'NO_AUDIO', noAudioReason: 'NO_OPEN', isDelayedOpen: true }, '人为延误'],
])('labels %j as "%s"', (visit, label) => expect(rules.receptionLabel(visit)).toBe(label))

// The comparison is strict, so the number 0 doesn't count as waiting.
it('waits for a match only while the server sends the text "0"', () => {
  const ids = ['0', '7', undefined, 0 as never]
  expect(ids.map(mateVisitId => rules.isWaitingForMatch({ mateVisitId }))).toEqual([
    true,
    false,
    false,
    false,
  ])
})

it('counts a reception as current until it is ended by hand', () => {
  const visits = [{ id: '8' }, { id: '8', manualEndStatus: 1 }, {}, null]
  expect(visits.map(rules.isCurrentReception)).toEqual([true, false, false, false])
})

const ended = { startVisitTime: '2025-03-10 10:00:20', endVisitTime: '2025-03-10 10:40:10' }

it('allows a correction for less than seven days', () => {
  // Whole days are counted: one millisecond before this limit gives 6, the limit itself 7, which
  // is too late.
  const limit = new Date('2025-03-10T10:40:10').getTime() + 7 * 86_400_000
  expect([limit - 1, limit].map(now => rules.canCorrectTime(ended, now))).toEqual([true, false])
  // Without an end time there is nothing to correct, whatever the clock says.
  expect(rules.canCorrectTime({}, limit)).toBe(false)
})
