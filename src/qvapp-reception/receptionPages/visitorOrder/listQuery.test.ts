/*
 * Checks how filters become a list query and how a row becomes a route with or without matching
 * checks.
 */
import { expect, it } from 'vitest'
import { queryOf } from '../../util/routes'
import { visitListQuery, visitRoute } from './listQuery'

it('sends one day as a whole day, and no filter while searching', () => {
  const filters = { date: ['2024-05-06'], registerAway: ['渠道带看'] }
  // Months count from 0 here, so 4 is May. Local midnight is meant, as the query also reads the
  // day in local time.
  const startTime = new Date(2024, 4, 6).getTime()
  expect(visitListQuery(['0'], filters)).toMatchObject({
    startTime,
    endTime: startTime + 86_399_999,
    registerAway: '渠道带看',
  })
  expect(visitListQuery(['0'], filters, { phone: '139' })).toEqual({
    status: ['0'],
    mark: 0,
    registerAway: '',
    phone: '139',
  })
})

// The first row's `repId` is missing from its route because its number isn't hidden; the last has
// no `status` because it is opened from the 'all' tab.
it.each([
  [{ status: 0, saleId: '1', repId: '7' }, '0', true, { pageType: 'edit', saleId: '1' }],
  [
    { status: '0', ifHidePhone: 1, repId: '7', oppId: '9' },
    '0',
    false,
    { pageType: 'edit', repId: '7', oppId: '9' },
  ],
  [{ status: 3 }, '3', false, { pageType: 'detail', status: '3' }],
  [
    { status: 3, sameHiddenPhoneMatch: true, oppId: '9' },
    'all',
    false,
    { pageType: 'detail', sameHiddenPhoneMatch: 'true', oppId: '9' },
  ],
])('opens %j from tab %s', (row, tabId, needsCheck, query) => {
  const route = visitRoute({ visitId: '5', ...row }, tabId)
  expect([route.needsCheck, queryOf(route.url)]).toEqual([needsCheck, { visitId: '5', ...query }])
})
