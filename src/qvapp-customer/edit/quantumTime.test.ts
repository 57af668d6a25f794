/*
 * Pins down which time condition the board's period follows after a filter was edited. Both tests
 * hand `boardTime` a stored board and a new list of conditions, then compare the days, the tab
 * index and the time field that come back.
 */
import { expect, test } from 'vitest'
import { boardTime } from './quantumTime'

const time = (filedCode: string, ...values: string[]) => ({ filedCode, fieldFormat: 5, values })
const stored = {
  pdate: ['a', 'b'],
  ptabIndex: '2',
  ptimeType: 'last_event_time',
  tempCondition: { conditions: [time('last_event_time', 'a', 'b')] },
}

test('the board keeps its period until a time condition changes, then takes over that one', () => {
  const visit = time('last_event_time', 'a', 'b')
  const follow = time('follow_time', 'c', 'd')
  const { pdate, ptabIndex, ptimeType } = stored
  expect(boardTime(stored, [visit, { filedCode: 'age', values: ['x'] }])).toEqual({
    pdate,
    ptabIndex,
    ptimeType,
  })
  expect(boardTime(stored, [visit, follow])).toEqual({
    pdate: ['c', 'd'],
    ptabIndex: '0',
    ptimeType: 'follow_time',
  })
  const both = [time('last_event_time', 'e', 'f'), follow]
  expect(boardTime(stored, both, 'follow_time').ptimeType).toBe('follow_time')
  // `age` is not among the changed time fields, so the first changed one in the order of
  // `timeTypeList` wins.
  expect(boardTime(stored, both, 'age').ptimeType).toBe('last_event_time')
  // Removing the period's own condition does count as a change: the days go, the field's code
  // stays.
  expect(boardTime(stored, [])).toEqual({ pdate: [], ptabIndex: '0', ptimeType: 'last_event_time' })
  expect(boardTime({}, [])).toEqual({ pdate: [], ptabIndex: '0', ptimeType: '' })
  const onTwoFields = { ...stored, tempCondition: { conditions: [visit, follow] } }
  expect(boardTime(onTwoFields, [visit], 'follow_time')).toEqual({ pdate, ptabIndex, ptimeType })
})

test('a relative time stays the same condition on another day, and differs by its length', () => {
  const last = (variable: number, ...values: string[]) => ({
    ...time('follow_time', ...values),
    dynamicsTime: { timeType: 'LAST', variable },
  })
  const week = { ...stored, ptimeType: 'follow_time', tempCondition: { conditions: [last(7, 'a', 'b')] } }
  // The days differ, yet both conditions reduce to LAST and 7, so the stored period is returned.
  expect(boardTime(week, [last(7, 'b', 'c')])).toMatchObject({ pdate: ['a', 'b'], ptabIndex: '2' })
  expect(boardTime(week, [last(8, 'a', 'b')])).toMatchObject({ ptabIndex: '0' })
})
