/*
 * Tests the staff cards, the merging of their figures, cursor paging and the posting of comments
 * with the API modules mocked. The card test is one long sequence: each step starts from the cards
 * that the step before left behind, so its parts cannot be reordered. Failures are queued as
 * rejected answers, and the checks then look at what stays on show or which key is sent again.
 */
import { effectScope } from 'vue'
import { expect, it, vi } from 'vitest'
import { createStaffComment } from '@/api/staff-comment-api'
import { getStaffCardData, pageStaffList } from '@/api/staff-list-api'
import { usePagedList } from '@/composables/usePagedList'
import { mergeStaffCardData } from '../utils/staffList'
import { useStaffCards } from './useStaffCards'
import { useStaffComments } from './useStaffComments'
import { cursorPageOf } from './useTargetUser'

vi.mock('@/api/staff-comment-api')
vi.mock('@/api/staff-list-api')
// Without a running poll, the counted requests come from the list and the explicit refreshes
// alone.
vi.mock('@/composables/usePoll', () => ({ usePoll: () => ({ start() {} }) }))
vi.mock('@/platform/dialogs')

const ok = (data: unknown) => ({ code: '0', msg: '', data }) as never
const cardsOf = (ids: unknown[], cardDataStatus: string) =>
  ids.map(userId => ({ userId, cardDataStatus, metrics: [] }))

it('lists a staff member who is on two pages once, asks for each id once, and keeps figures while it refreshes', async () => {
  const firstPage = Array.from({ length: 20 }, (_, index) => index + 1)
  // User 20 is on both pages, so the 22 announced rows make 21 cards.
  vi.mocked(pageStaffList)
    .mockResolvedValueOnce(ok({ total: 22, list: cardsOf(firstPage, 'PENDING') }))
    .mockResolvedValueOnce(ok({ total: 22, list: cardsOf([20, 21], 'PENDING') }))
  vi.mocked(getStaffCardData).mockImplementation(async ids =>
    ok({ items: cardsOf([...new Set(ids)], 'AVAILABLE') }),
  )
  const scope = effectScope()
  const { record, cards, refreshCards } = scope.run(() => useStaffCards(() => ({})))!
  await record.reset()
  await record.loadMore()
  // Lets the figure loads that the list has set off finish first; refreshCards waits for an
  // earlier refresh, not for those.
  await new Promise(resolve => setTimeout(resolve))
  await refreshCards(true)
  expect(cards.value.map(card => card.cardDataStatus)).toEqual(Array(21).fill('AVAILABLE'))
  // Page one asks for 20 ids, page two for just the new id 21, and the forced refresh for all 21.
  expect(vi.mocked(getStaffCardData).mock.calls.map(([ids]) => ids.length)).toEqual([20, 1, 21])

  vi.mocked(getStaffCardData).mockRejectedValueOnce(new Error('网络异常'))
  await refreshCards(true)
  // The list request fails this time, and the 21 cards with their figures must survive that as
  // well.
  vi.mocked(pageStaffList).mockRejectedValueOnce(new Error('网络异常'))
  await record.refresh()
  expect(cards.value.map(card => card.cardDataStatus)).toEqual(Array(21).fill('AVAILABLE'))

  const news = { name: '许诺', onlineStatus: 1, electricity: 80 }
  // The list rows say PENDING, yet the cards must take over the new name and device state and stay
  // AVAILABLE.
  const changed = cardsOf(firstPage, 'PENDING').map(card => ({ ...card, ...news }))
  vi.mocked(pageStaffList).mockResolvedValueOnce(ok({ total: 20, list: changed }))
  await record.refresh()
  expect(cards.value).toMatchObject(Array(20).fill({ ...news, cardDataStatus: 'AVAILABLE' }))

  const running = { recording: true, recordingStartTime: 1 }
  const items = cardsOf(firstPage, 'AVAILABLE').map(card => ({ ...card, ...running }))
  vi.mocked(getStaffCardData).mockResolvedValueOnce(ok({ items }))
  await refreshCards(true)
  // From here on the figures fail, so a running recording can only come from what was kept when
  // the list sent null.
  vi.mocked(getStaffCardData).mockRejectedValue(new Error('网络异常'))
  const unknown = changed.map(card => ({ ...card, recording: null, recordingStartTime: null }))
  vi.mocked(pageStaffList).mockResolvedValueOnce(ok({ total: 20, list: unknown }))
  await record.refresh()
  expect(cards.value).toMatchObject(Array(20).fill(running))
  scope.stop()
})

it('keeps the device state of the list where the figures have none', () => {
  const [card] = cardsOf(['7'], 'PENDING').map(one => ({ ...one, onlineStatus: 1, electricity: 80 }))
  const [item] = cardsOf(['7'], 'AVAILABLE').map(one => ({ ...one, onlineStatus: null, electricity: null }))
  expect(mergeStaffCardData(card as never, item as never, 0)).toMatchObject({
    onlineStatus: 1,
    electricity: 80,
  })
  // 0 is a real state and replaces the 1 from the list; null alone falls back to it.
  const offline = mergeStaffCardData(card as never, { ...item, onlineStatus: 0 } as never, 0)
  expect(offline.onlineStatus).toBe(0)
})

it('ends a list whose last page announces more without a cursor', async () => {
  const pages = [
    { items: [{ id: 1 }], hasMore: true, nextCursorTime: 't', nextCursorId: '1' },
    { items: [{ id: 2 }], hasMore: true },
  ]
  // The first call has no cursor and gets page 0; the second carries cursorId 1 and gets page 1,
  // whose hasMore must not keep the list open.
  const load = async ({ cursor }: { cursor?: unknown }) =>
    cursorPageOf(pages[(cursor as { cursorId?: string } | undefined)?.cursorId ? 1 : 0], '')
  const record = usePagedList(load)
  await record.reset()
  await record.loadMore()
  expect(record).toMatchObject({ list: [{ id: 1 }, { id: 2 }], isCompleted: true })
})

it('keeps the idempotency key until the comment is posted or its text or target changes', async () => {
  const create = vi.mocked(createStaffComment).mockRejectedValue(new Error('网络异常'))
  const { input, send, reply } = useStaffComments(
    () => '7',
    () => {},
  )
  async function post(text: string) {
    input.text = text
    await send()
    // The third argument of the request is the idempotency key.
    return create.mock.lastCall![2]
  }
  const first = await post('好')
  expect(input.text).toBe('好')
  // The text is trimmed before it is compared, so added spaces do not make a new comment.
  expect(await post(' 好 ')).toBe(first)
  const changed = await post('很好')
  create.mockResolvedValueOnce(ok({ id: '1' }))
  expect(await post('很好')).toBe(changed)
  // The post before this one succeeded, so the same words now count as a new comment and get a new
  // key.
  const again = await post('很好')
  reply({ id: '1' }, { id: '1', authorUserId: '9' })
  // Four different keys: first text, changed text, repeat after success, and the same text as a
  // reply.
  expect(new Set([first, changed, again, await post('很好')]).size).toBe(4)
})
