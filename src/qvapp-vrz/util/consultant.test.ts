/*
 * Checks that `signText` keeps a text's precision, formats milliseconds and copes with a missing
 * time.
 */
import { expect, it } from 'vitest'
import { signText } from './consultant'

// Month 2 is March, as `Date` counts months from 0.
it.each([
  ['2026-03-05 09:30', '已签到 09:30'],
  ['2026-03-05 09:30:12', '已签到 09:30:12'],
  [new Date(2026, 2, 5, 9, 30, 12).getTime(), '已签到 09:30:12'],
  [null, '已签到'],
])('shows the sign-in at %j as %s', (signTime, text) => {
  expect(signText({ signStatus: true, signTime })).toBe(text)
})
