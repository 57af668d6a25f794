/*
 * Checks the pure calculations behind the pages with small inputs: strip geometry, radar series,
 * risk clips, ranking periods and ranking rows. Much of it concerns gaps, such as a null count, a
 * stage without rates or a row without fields, which have to end in a defined value or
 * placeholder.
 */
import { expect, it } from 'vitest'
import { scoreRadar, stageRadar } from './analysis/radars'
import { barHeights, columnWidthOf, isNearRightEnd, snappedColumn } from './components/stripGeometry'
import { riskClips } from './lists/riskClips'
import { rankings, rowsOf } from './rankings/rankings'
import { storedPeriod } from './rankings/storedPeriod'

it('snaps the strip to the nearest column that exists, and finds its right end', () => {
  // floor(375 / 7) + 0.5 = 53.5.
  const width = columnWidthOf(375)
  // Halves round up, so 2.5 columns settle on 3. Offsets beyond the ends are clamped to columns 9
  // and 0.
  expect([2.49, 2.5, 12, -1].map(at => snappedColumn(at * width, width, 10))).toEqual([2, 3, 9, 0])
  // The offset is 9 * 53.5 = 481.5. With a spacer of 3 the strip ends at 16 * 53.5 - 375 = 481, so
  // it is reached; with 6 it ends at 641.5, which is more than 10 away.
  expect([3, 6].map(spacer => isNearRightEnd(9 * width, 375, 10, spacer))).toEqual([true, false])
  // When the largest count is 0, the divisor falls back to 100, so the bars get 0 and not NaN.
  expect([barHeights([1, 3, null]), barHeights([0, undefined])]).toEqual([
    [33.33, 100, 0],
    [0, 0],
  ])
})

it('puts the chosen stage last on the radar, and every rate on the axis of its dimension', () => {
  const stage = (visitType: string, rates: Record<string, number> = {}) => ({
    visitType,
    dimensionList: Object.entries(rates).map(([dimensionId, rate]) => ({ dimensionId, rate })),
  })
  const entries = [stage('all', { a: 1, b: 2 }), stage('first', { a: 3, b: 4 }), stage('second', { b: 5 })]
  // `second` has no rate for `a` and `third_more` has none at all, so zeros fill their places and
  // the positions still match the axes.
  const { radarData, indicator } = stageRadar([...entries, stage('third_more')], 'first', String)
  expect(radarData.map(({ name, value }) => `${name} ${value}`)).toEqual([
    'third_more 0,0',
    'second 0,5',
    'all 1,2',
    'first 3,4',
  ])
  expect(indicator.map(({ subName }) => subName)).toEqual(['3%', '4%'])
  // A chosen stage without rates gives an empty list instead of zeros.
  expect(stageRadar([...entries, stage('third_more')], 'third_more', String).radarData.at(-1)!.value).toEqual(
    [],
  )
})

const talk = { speechId: '1', speechName: '地铁', dimensionName: '区位' }
// The speech level accepts three shapes: a stage with its own `speechList`, a stage whose
// `dimensionList` holds the speeches, and bare rows without a stage around them.
it.each([
  ['dimension', [{ visitType: 'all', dimensionList: [talk], speechList: [] }], '区位'],
  ['speech', [{ visitType: 'all', dimensionList: [], speechList: [talk] }], '地铁'],
  ['speech', [{ visitType: 'all', dimensionList: [talk] }], '地铁'],
  ['speech', [talk], '地铁'],
] as const)('reads the axes of the %s level from %j', (level, entries, name) => {
  expect(stageRadar(entries, 'all', String, level).indicator).toMatchObject([{ name }])
})

it("pages the score radar by twelve and matches a consultant's rows by dimension", () => {
  // The page index counts from 0, so page 1 of 14 rows holds just rows 12 and 13.
  const rows = Array.from({ length: 14 }, (_, dimensionId) => ({ dimensionId, teamRate: dimensionId }))
  const { radarData, indicator } = scoreRadar(rows, 1, {
    name: '许诺',
    rows: [{ dimensionId: 13, teamRate: 90 }],
  })
  expect(radarData).toEqual([
    { name: '沟通表现平均分', value: [12, 13] },
    { name: '许诺', value: [0, 90] },
  ])
  // The consultant has no row for dimension 12: the radar draws 0 there, but the label shows a
  // dash to tell it from a real zero.
  expect(indicator.map(({ subName }) => subName)).toEqual(['—', '90分'])
})

it("gives a hit clip its recording's id under both names", () => {
  const hit = { beginTime: '1200' as any, endTime: 3000, text: '优惠' }
  const clips = riskClips([{ fileId: { audioId: '5' }, hitItemList: [hit] }, { fileId: null }], {
    speechName: '让价',
  })
  // The string '1200' becomes a number, and the recording with neither an id nor hits adds no
  // clip.
  expect(clips).toMatchObject([{ id: '5', audioId: '5', beginTime: 1200, text: '优惠', speechName: '让价' }])
})

it.each([
  [{ ptabIndex: '4' }, '2022-01-01 00:00:00'],
  [{ ptabIndex: '2', pdate: ['a'] }, '2024-05-06 00:00:00'],
  [{ pdate: ['a', 'b'] }, 'a'],
])('starts a ranking on %j', (filter, startTime) => {
  // Two stored dates are used as they are. With a single one, the period starts at midnight of the
  // day passed in.
  expect(storedPeriod(filter, '2024-05-06').startTime).toBe(startTime)
})

it("reads each ranking's rows and fills the gaps in them", () => {
  const many = Array(30).fill({})
  const { lunexPanke, lunexDeal, lunexFocus, lunexPlan } = rankings
  const read = [
    rowsOf(lunexPanke, many),
    rowsOf(lunexPanke, { list: many }),
    rowsOf(lunexDeal, { ranks: many }),
    rowsOf(lunexFocus, { list: many }),
  ]
  // `lunexPanke` expects a bare array and stops at 25 rows, so the wrapped list gives it none. The
  // other two unwrap their lists and keep all 30 rows.
  expect(read.map(rows => rows.length)).toEqual([25, 0, 30, 30])
  expect(lunexDeal.columns.map(({ text }) => text({ dealRate: '7.5' }))).toEqual(['-', '0', '7.50%'])
  expect(lunexPlan.columns.map(({ text }) => text({ clickCount: 3 }))).toEqual([
    '-',
    '微信用户',
    '',
    '3次',
    '0s',
    '-',
    '-',
  ])
})
