/*
 * Runs `useCustomerList` against a fake server whose customers live in `people`. A test opens some
 * pages of two rows, changes `people` behind the list's back, and then checks which rows take up
 * the change. Since `open` empties the request log, `asked` tells just the pages requested
 * afterwards.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { ref } from 'vue'
import type { CustomerRecord } from '@/api/customerApi'
import { useBackend } from '@/qv-base/testing/backend'
import { useCustomerList } from './useCustomerList'

/**
 * The handlers read this at each request, so a replaced or removed entry shows in the next answer.
 */
let people: CustomerRecord[]
let backend: ReturnType<typeof useBackend>
const groupId = ref('1')
const person = (id: number, fields = {}): CustomerRecord => ({ id: `${id}`, vorId: `${id}`, ...fields })

beforeEach(() => {
  groupId.value = '1'
  // Twelve customers at two a page make six pages; page 2 is `slice(2, 4)`, customers 3 and 4.
  people = Array.from({ length: 12 }, (_, index) => person(index + 1, { todos: [] }))
  backend = useBackend({
    'POST /customer/customer/list': ({ data: { page, size } }) => ({
      data: {
        content: people.slice((page - 1) * size, page * size),
        totalPages: Math.ceil(people.length / size),
      },
    }),
    'GET /customer/customer/list-item': ({ data }) => ({ data: people.find(({ id }) => id === data.id) }),
  })
})
afterEach(() => backend.end())

async function open(pages: number) {
  const list = useCustomerList(() => ({ groupId: groupId.value }), { size: 2 })
  await list.record.reset()
  // `reset` brings page 1 and the loop the others: `open(5)` ends with ten rows.
  for (let page = 1; page < pages; page++) await list.record.loadMore()
  backend.requests.length = 0
  return list
}
const asked = () => backend.requests.map(({ data }) => data.page)
const ids = ({ record }: { record: { list: CustomerRecord[] } }) => record.list.map(({ id }) => id)

describe('one customer', () => {
  it('is renewed in place, and stays when the server has nothing for it', async () => {
    const list = await open(2)
    people[2] = person(3, { cusName: '林晓' })
    expect(await list.updateCustomerSingle(3)).toBe(true)
    // Customer 2 is gone from the server, so the answer has no data and the row must stay.
    people.splice(1, 1)
    expect(await list.updateCustomerSingle('2')).toBe(false)
    expect(ids(list)).toEqual(['1', '2', '3', '4'])
    expect(list.record.list[2].cusName).toBe('林晓')
  })

  it('keeps its fresh record when a reload from before the change arrives after it', async () => {
    const list = await open(1)
    let release = () => {}
    // The slice keeps the old first record, although `people[0]` is replaced below.
    const before = { data: { content: people.slice(0, 2), totalPages: 6 } }
    backend.answers['POST /customer/customer/list'] = () =>
      new Promise(resolve => (release = () => resolve(before)))
    const reload = list.record.refresh()
    people[0] = person(1, { cusName: '林晓' })
    await list.updateCustomerSingle('1')
    // The old page arrives after the single row has been renewed, which is the order that could
    // overwrite it.
    release()
    await reload
    expect(list.record.list[0].cusName).toBe('林晓')
  })

  it('shows all that a handled reminder has changed', async () => {
    const list = await open(1)
    // The null must reach the row as an empty list.
    people[0] = person(1, { intentLevel: 'C', todos: null })
    expect(await list.refreshCustomerTodoFields('1')).toBe(true)
    expect(list.record.list[0]).toMatchObject({ intentLevel: 'C', todos: [] })
  })

  it('leaves the list when the last reminder did so', async () => {
    const list = await open(2)
    people.splice(1, 1)
    // Without a marker a missing customer keeps its row; the reminder's link code in the next call
    // allows the removal.
    expect(await list.refreshCustomerTodoFields('2')).toBe(false)
    expect(await list.refreshCustomerTodoFields('2', { linkCode: 'memo_reminder' })).toBe(true)
    expect(ids(list)).toEqual(['1', '3', '4'])
  })

  it('is removed under any of its ids', async () => {
    people[0].customerId = 'c1'
    const list = await open(2)
    // The first call trims its id and matches `customerId`. An empty id matches no row, and the
    // last call finds the row already gone.
    expect([
      list.removeCustomerSingle(' c1 '),
      list.removeCustomerSingle(''),
      list.removeCustomerSingle('c1'),
    ]).toEqual([true, false, false])
  })
})

describe('coming back', () => {
  it('renews the rows on show and asks for no other page', async () => {
    const list = await open(5)
    people[4] = person(5, { focus: 1 })
    people[0] = person(1, { focus: 1 })
    // Both ends count from 0 and are included: rows 4 and 5 are page 3, row 6 is on page 4.
    // Customer 1 has changed too, but page 1 isn't asked for, so its row stays old.
    await list.record.renew(4, 6)
    expect(asked()).toEqual([3, 4])
    expect(list.record.list.filter(({ focus }) => focus).map(({ id }) => id)).toEqual(['5'])
  })

  it('leaves a customer alone whom the user has changed meanwhile', async () => {
    const list = await open(2)
    people[1] = person(2, { focus: 1 })
    const renewed = list.record.renew(0, 1)
    // The change falls between the request and its answer. The server's record of customer 1 has
    // no `focus`, so taking it would undo the user's change; customer 2 is still renewed.
    list.updateRow({ id: '1', focus: 1 })
    await renewed
    expect(list.record.list.map(({ focus }) => focus)).toEqual([1, 1, undefined, undefined])
  })

  it('takes up a new order where that costs little', async () => {
    const list = await open(2)
    // Moves customer 4 to the front of the server's list.
    people.unshift(people.splice(3, 1)[0])
    await list.record.renew(0, 1)
    expect(ids(list)).toEqual(['4', '1', '2', '3'])
  })

  it('keeps the order far down a long list', async () => {
    const list = await open(5)
    // The newcomer shifts the others by one, so page 4 now brings 6 and 7 where the list shows 7
    // and 8. The rows must neither move nor double.
    people.unshift(person(99))
    await list.record.renew(6, 7)
    expect(ids(list)).toEqual(['1', '2', '3', '4', '5', '6', '7', '8', '9', '10'])
  })

  it('drops the rows of a group that has been left meanwhile', async () => {
    const list = await open(5)
    people[4] = person(5, { focus: 1 })
    const renewed = list.record.renew(4, 5)
    const reset = list.record.reset()
    // The reset overtakes the renewal, which reports false and leaves just the first page's rows.
    expect(await renewed).toBe(false)
    await reset
    expect(ids(list)).toEqual(['1', '2'])
  })
})
