/*
 * Pins down the short texts of customer cards, lists and details: search hits in names and
 * numbers, deadlines, the last trajectory entry, phone formats and the customers per consultant.
 * Each table row pairs an input with the exact text or number expected.
 */
import { expect, it } from 'vitest'
import type { TextSegment } from '@/utils/highlight'
import { formatPhoneByRegion } from '@/utils/phone'
import { formatDetailPhone, listPhone } from '@/vorenza/qv-base/utils/phone'
import { shareOf } from '../components/allocationPopup/useAllocation'
import { getDateFriendlyText, getTextFromLastLocus } from '../composables/useCustomerCard'
import { nameSegments, phoneSegments } from './searchHits'

/**
 * Writes hits in brackets, so that text and marking are compared in one string.
 */
const marked = (segments: TextSegment[]) =>
  segments.map(({ text, active }) => (active ? `[${text}]` : text)).join('')
const long = 'abcdefghijklmnopqrst'

// Twenty letters are cut to 14 and "...". A hit on letters 3 and 4 is marked, one on 6 and 7 is
// not, and one from 3 to 15, past the cut, leaves just the text before it.
it.each([
  ['周小宁', '小', '周[小]宁'],
  [long, 'fg', 'abcdefghijklmn...'],
  [long, 'cd', 'ab[cd]efghijklmn...'],
  [long, 'cdefghijklmno', 'ab...'],
  [long, '', 'abcdefghijklmn...'],
])('marks the name %s for %s', (name, match, shown) => expect(marked(nameSegments(name, match))).toBe(shown))

// The grouping space does not break a hit, and the number that holds it is chosen from the list.
// "." is taken literally, so like an empty search it shows the first number unmarked.
it.each([
  ['1380', '[138 0]000 1111'],
  ['', '159 1234 0317'],
  ['.', '159 1234 0317'],
])('shows the number that holds "%s"', (match, shown) =>
  expect(marked(phoneSegments('15912340317,13800001111', match, formatPhoneByRegion))).toBe(shown),
)

it.each([
  [2, -1, '2天后回收'],
  [0, 1, '今日回收'],
  [-1, 1, '1天后逾期'],
  [10, 2, '2天后逾期'],
  [10, 10, ''],
  [-2, 1, ''],
  [null, null, ''],
])('words overDay %s and waitExpiredDay %s', (overDay, waitExpiredDay, text) => {
  expect(getDateFriendlyText({ overDay, waitExpiredDay })).toBe(text)
  // The exemption overrides both day counts, even when they are null.
  expect(getDateFriendlyText({ overDay, waitExpiredDay, exemptionLate: 1 })).toBe('免逾期')
})

it('words the last trajectory entry', () => {
  const lastLocus = { locusTime: '2024-05-07 09:30:00', locusTitle: '到访', locusDesc: '首访' }
  expect(getTextFromLastLocus({ lastLocus })).toBe('05-07 09:30 到访 首访')
})

// A prefix before "_" is dropped, and a leading "00" turns into "+". A number that arrives with
// stars stays as it is.
it.each([
  ['86_13812346620', false, '138 1234 6620'],
  ['86_13812346620', true, '138####6620'],
  ['00886912345678', false, '+886 912 345 678'],
  ['0085261230000', false, '+852 612 30000'],
  ['138****6620', true, '138****6620'],
  [null, false, ''],
])('shows %s in the detail (mask: %s)', (phone, mask, shown) =>
  expect(formatDetailPhone(phone, mask)).toBe(shown),
)

it('masks each of several numbers in a list', () =>
  expect(listPhone('86_13812346620,139 0000 0001,137****2222')).toBe('138####6620,139####0001,137****2222'))

// No consultants give 0 instead of a division by zero.
it.each([
  [10, 3, 3],
  [2, 3, 1],
  [5, 0, 0],
])('shares %i customers among %i consultants', (customers, consultants, share) =>
  expect(shareOf(customers, consultants)).toBe(share),
)
