/*
 * Checks that quick changes to the card order don't undo one another, on the portrait and on the
 * sort page. The fake backend keeps the order in stored: a read returns it and a save replaces it
 * as a whole, so a save built on an outdated list would bring a removed card back.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useBackend, type SentRequest } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import type { CardOrderEntry } from './api'
import CardSort from './cardSort.page.vue'
import { usePortrait } from './usePortrait'

const saving = 'POST /vor-ai/graph/sort'
let stored: CardOrderEntry[]
let backend: ReturnType<typeof useBackend>
const store = ({ data }: SentRequest) => {
  stored = data.graphs
  return {}
}

beforeEach(() => {
  stored = ['a', 'b', 'c'].map(id => ({ id, fieldName: id, hasShow: true }))
  // The order is answered by a function and so follows each save, while the graph list is fixed at
  // the three cards.
  backend = useBackend({
    'GET /customer/out/get-cache/k': { data: { cacheStr: '{"groupId":"1"}' } },
    'POST /vor-ai/out/graph/list': {
      data: { graphList: stored.map(card => ({ ...card, fieldCode: card.id })) },
    },
    'GET /vor-ai/out/graph/sort': () => ({ data: stored }),
    [saving]: store,
  })
})
afterEach(() => backend.end())

const shownIds = () => stored.filter(({ hasShow }) => hasShow).map(({ id }) => id)

it('removes two cards that are tapped in quick succession', async () => {
  const { cache, cards, removeCard } = mountSetup(usePortrait).result
  await cache.load('k')
  await vi.waitFor(() => expect(cards.graphListAll.value).toHaveLength(3))
  const [first, second] = cards.graphListAll.value
  // The second removal starts before the first is done, and its save must still have the first
  // card hidden.
  await Promise.all([removeCard(first), removeCard(second)])
  expect(shownIds()).toEqual(['c'])
})

it('shows what was stored last, also when an earlier change was refused', async () => {
  const { root } = mount(CardSort, {}, '?groupId=1')
  await vi.waitFor(() => expect(root.querySelectorAll('li')).toHaveLength(3))
  let isFirst = true
  backend.answers[saving] = request => {
    if (!isFirst) return store(request)
    isFirst = false
    return { code: '500', msg: '服务器忙' }
  }
  const switches = root.querySelectorAll<HTMLElement>('[role=switch]')
  switches[0].click()
  await nextTick()
  switches[1].click()
  // The second save carries both switches, so a ends up hidden although its own save was refused.
  await vi.waitFor(() => expect(shownIds()).toEqual(['c']))
  // Lets pending promise callbacks run before the rows are read.
  await new Promise(done => setTimeout(done))
  expect([...root.querySelectorAll('li')].map(row => row.textContent)).toEqual(['a隐藏', 'b隐藏', 'c展示'])
})
