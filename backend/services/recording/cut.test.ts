// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { later, minute, msOf } from '#backend/world/time'
import actions from './actions'

const { ask, as } = backendOf(actions)
/**
 * Gives the length by the clock in milliseconds, apart from the recorded duration, which can be
 * shorter.
 */
const clock = ({ startTime, endTime }: { startTime: string; endTime: string }) =>
  msOf(endTime) - msOf(startTime)
/**
 * More than three minutes are needed so that something is left once a minute goes from each end.
 */
const own = world.recordings
  .ofEstate('1101')
  .filter(one => one.userId === '9001' && one.fileId && clock(one) > 3 * minute)

it.each([
  ['a talk that is as long as its reception', own.find(one => clock(one) < one.duration + 1000)!],
  ['a talk that is shorter than its reception', own.find(one => clock(one) > one.duration + minute)!],
])('cuts the first and the last minute off %s', async (_, recording) => {
  const [startTime, endTime] = [later(recording.startTime, minute), later(recording.endTime, -minute)]
  // The service changes this very object, so the old values must be copied before the cut.
  const before = { ...recording }
  const cut = (times: object) =>
    ask('PUT /vorane-audio/app/note/cut', { id: recording.id, ...times }, as('9001'))
  // An end beyond the recorded one is refused. This goes first, while the times are still uncut.
  expect(await cut({ startTime, endTime: later(before.endTime, minute) })).toMatchObject({ code: '400' })
  expect(await cut({ startTime, endTime })).toMatchObject({ code: '0' })
  expect(recording).toMatchObject({ startTime, endTime })
  // Speech shrinks in proportion: 8 minutes of talk in a 10 minute reception, cut to 8, leave
  // about 6.4.
  expect(recording.duration / before.duration).toBeCloseTo(clock(recording) / clock(before), 2)
  expect(recording.fileId).not.toBe(before.fileId)
})
