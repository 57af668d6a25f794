/*
 * Checks how overlapping film segments are cut into entries, by their name, start time and seconds
 * into the film.
 */
import { expect, it } from 'vitest'
import { videoEntries } from './videoSegments'

/**
 * '10:00' is filled up to '10:00:00', while '10:04:30' already has eight characters and stays.
 */
const at = (time: string) => `2026-03-01 ${time.padEnd(8, ':00')}`
const segment = (start: string, end: string) => ({ startTime: at(start), endTime: at(end), filePath: start })

// In the first case the second film starts at 10:04 but is shown from 10:05, 60 seconds in, and
// the third ends inside the second. In the second case 10:06 is compared with 10:05, the end of a
// segment that was itself left out, and not with 10:10.
it.each([
  [
    'one that overlaps begins where the one before it ends',
    [
      ['10:00', '10:05'],
      ['10:04', '10:06'],
      ['10:04:30', '10:05:30'],
    ],
    [
      ['点位1', '10:00:00', 0],
      ['点位2', '10:05:00', 60],
    ],
  ],
  [
    'only the one just before counts, and none without length',
    [
      ['10:00', '10:10'],
      ['10:02', '10:05'],
      ['10:06', '10:08'],
      ['10:09', '10:09'],
    ],
    [
      ['点位1', '10:00:00', 0],
      ['点位3', '10:06:00', 0],
    ],
  ],
])('%s', (_, segments, entries) =>
  expect(
    videoEntries(segments.map(([start, end]) => segment(start, end))).map(
      ({ region, startTime, locations }) => [region, startTime.slice(11), locations[0].videoPlayTime],
    ),
  ).toEqual(entries),
)
