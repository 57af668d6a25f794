/*
 * Pins the comparison rules for two staff members: when deal scores may be compared, how the
 * performance block supplies a row and a total, how maxima are worded and which side wins.
 */
import { describe, expect, it } from 'vitest'
import { dealMetricCodes } from './dealMetricCatalogue'
import { maximumLabel, mergeDealRows, validateStaffCompare, winnerOf } from './staffCompare'

const pair = { leftUserId: '1', rightUserId: '2', period: 'ALL' }
const metric = (score: number) => [{ code: dealMetricCodes[0], status: 'AVAILABLE', score, maxScore: 20 }]

describe('staff compare', () => {
  // Scores 15 and 12 differ by 3 only under one scheme version. A different or unknown version
  // withholds the difference and the common maximum, while actualMaxScore still reports 20.
  it.each([
    [true, 3, 20],
    [false, null, null],
    [null, null, null],
  ])('same scheme %s gives difference %s and maximum %s', (isSame, difference, maxScore) => {
    expect(mergeDealRows(metric(15), metric(12), isSame)).toMatchObject([
      { difference, left: { maxScore, actualMaxScore: 20 }, right: { maxScore } },
    ])
  })

  // There are no other items, so the average of 80 serves as the left total.
  it.each([
    ['AVAILABLE', 1, 80],
    ['FAILED', 0, null],
  ])('a %s performance block gives %s rows and the total %s', (status, rows, leftTotal) => {
    const communicationPerformance = { status, leftAverage: 80, leftCommunicationPerformanceSampleCount: 2 }
    const result = validateStaffCompare({ communicationPerformance }, pair)
    expect(result.items).toHaveLength(rows)
    expect(result).toMatchObject({ leftTotal, rightTotal: null })
  })

  it.each([
    [0, null, '不参与评分'],
    [20, null, '总分 20'],
    [20, 20, '总分 20'],
    [20, 0, '满分 20 | 0'],
  ])('labels the maxima %s and %s', (left, right, label) => expect(maximumLabel(left, right)).toBe(label))

  // The direction is matched regardless of case, and a difference of 0 has no winner.
  it.each([
    ['Lower', -1, 'left'],
    ['higher', -1, 'right'],
    ['higher', 0, null],
  ])('direction %s with difference %s is won by %s', (betterDirection, difference, winner) =>
    expect(winnerOf({ hasData: true, betterDirection, difference })).toBe(winner),
  )
})
