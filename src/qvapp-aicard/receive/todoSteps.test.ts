/*
 * Checks the pure steps behind the to-do sheet: grouping chosen visitors into parties and
 * recordings, then turning either into bind requests. The fixtures share one reception from 10:00
 * to 12:00, so to-dos built from it count as one recording. Expected values are short strings of
 * ids and clock times, which the helpers derive from the results.
 */
import { expect, it } from 'vitest'
import type { ReceptionTodo } from './api'
import {
  correctSlice,
  getSameAndBind,
  initDataTidy,
  partyBindItems,
  sliceBindItems,
  tidyNonGroupCustomerData,
  toRecordingItems,
} from './todoSteps'

const at = (clock: string) => `2025-03-01 ${clock}:00`
const visitor = (id: string, clock: string) => ({
  id,
  visitInfo: { id: `order-${id}` },
  startVisitTime: at(clock),
  preCutStartTime: at(clock),
})
/**
 * The clock times are set around the five-minute window: near comes 2 minutes after the reception
 * starts, a and e are 1 minute apart, as are c and d, while b is 10 minutes before c.
 */
const [near, a, e, b, c, d] = [
  visitor('near', '10:02'),
  visitor('a', '10:40'),
  visitor('e', '10:41'),
  visitor('b', '11:20'),
  visitor('c', '11:30'),
  visitor('d', '11:31'),
]
const host = { id: 'host', mateVisitId: 'order-host', startVisitTime: at('10:00'), endVisitTime: at('12:00') }
const todo = (...visitList: (typeof a)[]): ReceptionTodo => ({ relevanceVisit: host, visitList })
const ids = (visitors?: { id?: string }[] | null) => visitors?.map(({ id }) => id).join()
const slices = (item: ReceptionTodo) =>
  sliceBindItems(item).map(
    one => `${one.matchVisitId} ${one.startVisitTime.slice(11, 16)}-${one.endVisitTime.slice(11, 16)}`,
  )

it.each([
  ['in answer order, once', [b, a, a], [todo(a, b, c)], true, [], ['a,b']],
  ['a close arrival is a suspected party', [near, a], [todo(near, a)], true, ['near'], ['a']],
  ['visitors are compared with each other', [b, d, c], [todo(b, c, d)], true, ['c,d'], ['b']],
  ['each party of a recording by itself', [a, e, c, d], [todo(a, c), todo(d, e)], true, ['a,e', 'c,d'], []],
  ['no party after all', [a, near], [todo(near, a)], false, [], ['near,a']],
  ['two to-dos of one recording merge', [c, a], [todo(a, b), todo(a, c)], true, [], ['a,c']],
  ['unknown visitors are skipped', [c, {}], [todo(a)], true, [], []],
])('groups: %s', (_, chosen, todos, suspectsParties, parties, sliced) => {
  // The snapshot shows that grouping and slicing leave the to-dos they were given unchanged.
  const before = JSON.stringify(todos)
  const { similarGroupVisitList, sameGroupVisitList } = getSameAndBind(chosen, todos, { suspectsParties })
  expect(similarGroupVisitList.map(one => ids(one.visitList))).toEqual(parties)
  // For near and a, grouping leaves a in visitList but both in sameGroupVisitList.
  // toRecordingItems then drops near, who already went to a party, so only a is sliced.
  const items = initDataTidy(toRecordingItems(sameGroupVisitList))
  expect(items.map(one => ids(one.sameGroupVisitList))).toEqual(sliced)
  expect(JSON.stringify(todos)).toBe(before)
})

it('gives a party the whole reception, and hands on those who were not ticked', () => {
  const groups = [todo(near, a, b), todo(c)]
  const whole = { startVisitTime: at('10:00'), endVisitTime: at('12:00') }
  // The items follow the order of the group, not the order in which the ids were ticked.
  expect(partyBindItems(groups[0], ['a', 'near'])).toEqual([
    { virtuallyVisitId: 'near', matchVisitId: 'order-near', ...whole },
    { virtuallyVisitId: 'a', matchVisitId: 'order-a', ...whole },
  ])
  // The first result keeps only the rest of the group on show, here b; the second gathers the
  // unticked of all groups, so c joins.
  const { unselectedItem, otherItem } = tidyNonGroupCustomerData(groups, groups[0], ['a', 'near'])
  expect([ids(unselectedItem[0].visitList), ids(otherItem)]).toEqual(['b', 'b,c'])
})

// Each slice ends where the next begins, and the last ends with the reception at 12:00. A
// mateVisitId of '0' drops the reception's own slice without moving a, and a missing
// preCutStartTime falls back to the arrival.
it.each([
  [host, [a], ['order-host 10:00-10:40', 'order-a 10:40-12:00']],
  [host, [a, b], ['order-host 10:00-10:40', 'order-a 10:40-11:20', 'order-b 11:20-12:00']],
  [{ ...host, mateVisitId: '0' }, [a], ['order-a 10:40-12:00']],
  [
    host,
    [a, b].map(one => ({ ...one, preCutStartTime: undefined })),
    ['order-host 10:00-10:40', 'order-a 10:40-11:20', 'order-b 11:20-12:00'],
  ],
])('slices without a gap %#', (relevanceVisit, sameGroupVisitList, expected) => {
  expect(slices(initDataTidy([{ relevanceVisit, sameGroupVisitList }])[0])).toEqual(expected)
})

// 'other' matches no visitor, so the correction goes to the reception's own slice.
it.each([
  ['a', ['order-host 10:00-10:40', 'order-a 10:10-10:20']],
  ['other', ['order-host 10:10-10:20', 'order-a 10:40-12:00']],
])('corrects only the slice of %s', (id, expected) => {
  const [item] = initDataTidy([{ relevanceVisit: host, sameGroupVisitList: [a] }])
  expect(slices(correctSlice(item, { id, startTime: at('10:10'), endTime: at('10:20') }))).toEqual(expected)
})
