import { expect, it } from 'vitest'
import { customerRanges } from './voiceSalesFinish'

it('groups the marks by customer, cuts them at the end of the audio and drops those under a second', () => {
  const marks = (
    [
      ['1', null, 0, 800],
      ['1', '5', 2000, 9000],
      ['2', null, 9000, 9500],
      ['1', null, 12_000, 20_000],
      ['3', null, 16_000, 19_000],
    ] as const
  ).map(([vorCustomerId, visitId, startOffsetMs, endOffsetMs]) => ({
    vorCustomerId,
    visitId,
    startOffsetMs,
    endOffsetMs,
  }))
  expect(customerRanges(marks, 15_000)).toEqual([
    {
      vorCustomerId: '1',
      visitId: '5',
      ranges: [
        { sequence: 1, startOffsetMs: 2000, endOffsetMs: 9000 },
        { sequence: 2, startOffsetMs: 12_000, endOffsetMs: 15_000 },
      ],
    },
  ])
})
