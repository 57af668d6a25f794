/*
 * Runs the customer list against a small in-memory server whose records can vanish between two
 * requests, and compares the rows on show with what the server still holds. Most cases start from
 * `listOf`, which loads the first page of ten; they then load more, let records leave and wait
 * until paging is idle. The last two cases build their own request, because they need a changing
 * answer code or a reply held back by hand.
 */
import { expect, it, vi } from 'vitest'
import { customerCenterApi } from '../util/api/customerCenter'
import { useCustomerList } from './useCustomerList'

/** A list over a server that holds `count` records, which a test may take away. */
async function listOf(count: number, key: 'oppId' | 'estateClueId' = 'oppId') {
  // Ids run from '1' to `count` as strings, so an expected row can be read as its original place.
  const server = { ids: Array.from({ length: count }, (_, at) => String(at + 1)), isDown: false }
  const list = useCustomerList(
    async ({ pageNo, pageSize }) => {
      const { ids } = server
      // Pages are cut from the ids that are left at that moment. After '3' has gone, page 2 begins
      // with '12' and no longer with '11', which is the gap the list has to close.
      const data = ids.slice((pageNo - 1) * pageSize, pageNo * pageSize).map(id => ({ [key]: id }))
      const page = { data, totalPages: Math.ceil(ids.length / pageSize), totalRecords: ids.length }
      // The page comes along even when the server is down, so only the code can make the list
      // reject it.
      return { code: server.isDown ? '-98' : '0', msg: '', data: page }
    },
    () => key === 'estateClueId',
  )
  await list.record.reset({})
  function leave(id: string) {
    // The server forgets the record before the list refills; otherwise the page asked for again
    // would still contain it.
    server.ids = server.ids.filter(other => other !== id)
    return list.refill({ [key]: id })
  }
  return {
    server,
    record: list.record,
    follow: list.follow,
    leave,
    shown: () => list.record.list.map(row => row[key]),
  }
}

// The counts pick the borders: 35 leaves pages to load after the removal, 11 puts one record alone
// on page 2, and 1 empties the list altogether.
it.each([
  ['one card', 35, ['3']],
  ['several cards at once', 35, ['3', '4', '20']],
  ['the only card of the last page', 11, ['11']],
  ['the only card', 1, ['1']],
])('skips and repeats nobody after %s left', async (_, count, gone) => {
  const { server, record, leave, shown } = await listOf(count)
  await record.loadMore()
  // Refills started together overlap, so the test waits for paging to settle before it loads the
  // rest.
  await Promise.all(gone.map(leave))
  await expect.poll(() => record.loading).toBe(false)
  // Loading to the end makes a skipped or doubled record visible anywhere in the list.
  while (!record.isCompleted) await record.loadMore()
  expect(shown()).toEqual(server.ids)
  expect(record.total).toBe(server.ids.length)
})

it('skips nobody when a card leaves while the next page is on its way', async () => {
  const { server, record, leave, shown } = await listOf(35)
  // The next page is requested first, and the removal comes while that request is unanswered.
  await Promise.all([record.loadMore(), leave('3')])
  while (!record.isCompleted) await record.loadMore()
  expect(shown()).toEqual(server.ids)
})

it('removes a clue by its own id and fills the page up', async () => {
  const { leave, shown, record } = await listOf(15, 'estateClueId')
  await leave('5')
  await expect.poll(() => record.loading).toBe(false)
  // Ten rows again: '5' has gone and '11' has moved up from the second page.
  expect(shown().join()).toBe('1,2,3,4,6,7,8,9,10,11')
})

it('removes a converted clue instead of renewing its card', async () => {
  const { server, record, follow, shown } = await listOf(3, 'estateClueId')
  server.ids = ['1', '3']
  // `isConverted` turns the 'card' refresh into a removal, so no single record is fetched.
  await follow('card', { estateClueId: '2', isConverted: true })
  await expect.poll(() => record.loading).toBe(false)
  expect(shown().join()).toBe('1,3')
})

it('reads all its pages again when a customer could not be taken', async () => {
  const { server, record, follow, shown } = await listOf(25)
  await record.loadMore()
  // The record leaves without `leave`, so the list learns of it only from the refused action
  // below.
  server.ids = server.ids.filter(id => id !== '12')
  await follow('refill', { oppId: '12', isRefused: true })
  expect(shown()).toEqual(server.ids.slice(0, 20))
})

it('removes the tapped customer of a joint group at once, and the others when all pages are there', async () => {
  const { server, record, follow, shown } = await listOf(25)
  await record.loadMore()
  server.ids = server.ids.filter(id => !['3', '12'].includes(id))
  // Not awaited on purpose: the tapped row is removed before the first await inside `refill`,
  // while '3' stays until the rebuild.
  const followed = follow('refill', { oppId: '12', movesGroup: true })
  expect(shown()).not.toContain('12')
  await followed
  expect(shown()).toEqual(server.ids.slice(0, 20))
})

it('keeps its rows and page when a later page fails', async () => {
  const { server, record, shown } = await listOf(15)
  server.isDown = true
  await record.loadMore()
  expect(shown()).toHaveLength(10)
  server.isDown = false
  await record.retry()
  expect(shown()).toEqual(server.ids)
})

it('keeps its counts when a refresh fails, but not under another filter', async () => {
  let code = '0'
  const { record, counts } = useCustomerList(async () => ({
    code,
    msg: '',
    data: { data: [{ oppId: '1' }], allCount: 5 },
  }))
  await record.reset({})
  code = '-98'
  await record.refresh()
  expect(counts.value.allCount).toBe(5)
  // The new filter fails with no rows to show, which is the state that clears the counts.
  await record.reset({ saleIds: ['7'] })
  expect(counts.value.allCount).toBeUndefined()
})

it('keeps a renewed card when a reload from before the change arrives after it', async () => {
  const fetchCard = vi.spyOn(customerCenterApi, 'fetchCustomerSingleInfoApi')
  fetchCard.mockResolvedValue({ code: '0', msg: '', data: { oppId: '1', saleName: '乙' } })
  let release = () => {}
  let reply = Promise.resolve()
  const { record, follow } = useCustomerList(async () => {
    await reply
    return { code: '0', msg: '', data: { data: [{ oppId: '1', saleName: '甲', exemptionLate: 1 }] } }
  })
  await record.reset({})
  // From here on the list request waits for `release`, so the older record arrives after the
  // renewed card.
  reply = new Promise(resolve => (release = resolve))
  const reload = record.refresh()
  await follow('card', { oppId: '1' })
  release()
  await reload
  // The missing `exemptionLate` shows that the card was replaced as a whole, not merged into the
  // old one.
  expect(record.list).toEqual([{ oppId: '1', saleName: '乙', rowKey: '1' }])
  fetchCard.mockRestore()
})
