/*
 * Checks the pure parts of the badge home: how a drill-down becomes a filter form, how ranges are
 * validated, what is sent to the server, and which entrances are visible.
 */
import { expect, it } from 'vitest'
import { setCardPermission } from '@/utils/cardPermission'
import { visibleEntries } from './entries'
import { assignRangeAndCheck, listParams, setFormData, sourceFormOf, Tab } from './listForm'

it('starts a drill-down with its query, and the payload over it', () => {
  const query = {
    startTime: 'a',
    endTime: 'b',
    majorUserIdsStr: '1、2',
    visitTimerStr: '0、30',
    hasAudio: 'true',
  }
  // The payload's empty `startTime` falls back to the query, while its `endTime` and user list
  // replace the query's values.
  const form = setFormData(
    Tab.visits,
    sourceFormOf(query, { startTime: '', endTime: 'c', majorUserIds: ['9'] }),
  )
  expect(form).toMatchObject({
    startTime: 'a',
    endTime: 'c',
    majorUserIds: ['9'],
    hasAudio: true,
    intentLevelAi: '',
  })
  // '0、30' is split into the two bounds, and the untouched `compRate` gets its full span.
  expect(form).toMatchObject({ visitTimerMin: 0, visitTimerMax: 30, compRateMIN: 0, compRateMAX: 100 })
})

// Equal ends and the outer bounds are valid. The second form has two bad ranges and reports the
// one that is checked first, not the one written first.
it.each([
  [{ compRate: [20, 20], visitTimer: [0, 1000] }, undefined],
  [{ demandRate: [9, 1], serviceScore: [0, 101] }, '请填写正确的服务分区间'],
  [{ visitTimer: [NaN, 5] }, '请填写正确的接待时长区间'],
])('checks the ranges %j', (form, message) => expect(assignRangeAndCheck(form).message).toBe(message))

it('sends the deal status and empty portrait filters as lists', () => {
  const sent = listParams({ dealStatuses: '0', portraitTypeIds: '', portraitValueIds: ['3'] })
  expect(sent).toEqual({ dealStatuses: ['0'], portraitTypeIds: [], portraitValueIds: ['3'] })
})

it('shows an entry only with its right and the server’s consent', () => {
  setCardPermission(['*'])
  // Entry 7 is in neither list, so the wildcard does not cover its right.
  const ids = (isOn: boolean) =>
    visibleEntries({ supportPhoneAudio: isOn, hasGoldenSquare: isOn }).map(({ id }) => id)
  expect([ids(false), ids(true)]).toEqual([
    [2, 3, 4, 6, 8, 9],
    [2, 3, 4, 5, 6, 8, 9, 10],
  ])
})
