/*
 * Checks how the third card orders, counts and reads its tabs for each card type, and that slides
 * keep their interpretation numbers.
 */
import { expect, it } from 'vitest'
import { thirdCardOf } from './cardRecords'
import { slidesOf } from './sections'

/**
 * Makes two points, s40 with one row and s10 with null for its rows, so a missing list is covered
 * too.
 */
const points = (rateKey: string, listKey: string, row: object) =>
  [40, 10].map(rate => ({ speechId: `s${rate}`, [rateKey]: rate, [listKey]: rate > 10 ? [row] : null }))

it.each([
  ['speech', { speechInfos: points('rate', 'speechInfos', { speechRate: 7 }) }, ['s10', 's40'], 2],
  ['demand', { demandInfos: points('speechRate', 'demandInfos', { demandRate: 7 }) }, ['s10', 's40'], 2],
  [
    'revisit',
    { speechInfos: points('rate', 'speechInfos', { speechRate: 7 }), bindAudioTwoVisitCount: 9 },
    ['s40', 's10'],
    9,
  ],
] as const)('orders and counts the tabs of the %s card', (type, answer, order, titleNum) => {
  const { tabs, partTitle } = thirdCardOf(type, answer)
  expect(tabs.map(tab => tab.speechId)).toEqual(order)
  // The single 7 shows that the row's rate was read from the right key and that the null list gave
  // no rows.
  expect(tabs.flatMap(tab => tab.rows.map(row => row.rate))).toEqual([7])
  expect(partTitle.titleNum).toBe(titleNum)
})

// Sections that are off leave gaps: the slides stay 2 and 7 to 10 instead of being renumbered from
// 1.
it("keeps a card's interpretation number whichever sections are on", () =>
  expect(slidesOf(['scriptRate', 'audioCover', 'other']).map(slide => slide.reportType)).toEqual([
    2, 7, 8, 9, 10,
  ]))
