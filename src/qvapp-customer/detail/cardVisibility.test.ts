/*
 * Checks how a card's visibility is settled: by its own flags, by the server's answer, or by a
 * time limit, and how the first few cards decide whether the tab "更多" is offered. Every test gets
 * a fresh backend, so the record of requests starts empty and can be compared exactly.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { DetailCardCfg } from '@/api/detailCardApi'
import { useBackend } from '@/qv-base/testing/backend'
import { checkCardVisibility } from './cardVisibility'
import { checkMoreTabAvailable } from './moreTab'

const ids = { vorId: '1', customerId: '2', thirdId: '4' }
const card = (more: object): DetailCardCfg => ({ id: '41', cardName: 'card', ...more })
let backend: ReturnType<typeof useBackend>
beforeEach(() => (backend = useBackend()))
afterEach(() => {
  backend.end()
  // Only one test fakes the clock; restoring it here keeps later tests on real time even if that
  // one fails.
  vi.useRealTimers()
})

it.each([
  [{ showType: 1 }, true],
  [{ showType: 1, isShow: 'false' }, false],
  [{ isShow: false }, false],
  [{ showType: 9 }, true],
])('%o is decided by the card itself', async (more, isVisible) => {
  expect(await checkCardVisibility(card(more), ids)).toBe(isVisible)
  // For a type other than 2 no request may leave, not even one whose answer is ignored.
  expect(backend.requests).toEqual([])
})

// Only a boolean true in an answer without an error shows the card: the text 'true' and a true
// beside code 500 both hide it.
it.each([
  [{ data: true }, true],
  [{ data: 'true' }, false],
  [{ code: '500', data: true }, false],
])('the server decides: %o', async (answer, isVisible) => {
  backend.answers['POST /customer/cus-detail-card-cfg/visible'] = answer
  const params = '{"oppId":"{cfg_thirdCusId}","customer":"{cfg_customerId}"}'
  // The card's own `isShow: false` must not count here, and `cardId` 'deal' must win over the id
  // '41'.
  const asked = card({ showType: 2, isShow: false, cardId: 'deal', customParams: params })
  expect(await checkCardVisibility(asked, ids)).toBe(isVisible)
  expect(backend.requests[0].data).toEqual({
    cardId: 'deal',
    body: { oppId: '4', customer: '2' },
    queryParams: {},
  })
})

it('does not wait for a slow card', async () => {
  vi.useFakeTimers()
  // This promise never settles, so only the timer can end the check.
  backend.answers['POST /customer/cus-detail-card-cfg/visible'] = () => new Promise(() => {})
  const answer = checkCardVisibility(card({ showType: 2 }), ids)
  await vi.advanceTimersByTimeAsync(3000)
  expect(await answer).toBe(false)
})

it('offers "更多" when one of the first three cards applies', async () => {
  const off = { isShow: false }
  // A card without `sort` counts as 0, so the order is 0, 1, 3, 9 and the only visible card comes
  // fourth. With its sort changed to 2 it comes third and the tab appears.
  const cards = [card({ sort: 9 }), card({ ...off, sort: 3 }), card(off), card({ ...off, sort: 1 })]
  backend.answers['GET /customer/cus-detail-card-cfg/list'] = () => ({ data: cards })
  expect(await checkMoreTabAvailable(ids)).toBe(false)
  cards[0].sort = 2
  expect(await checkMoreTabAvailable(ids)).toBe(true)
  backend.answers['GET /customer/cus-detail-card-cfg/list'] = { code: '500' }
  expect(await checkMoreTabAvailable(ids)).toBe(false)
})
