import { expect, it, onTestFinished, vi } from 'vitest'
import { watch } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { setToken } from '@/qv-base/utils/store'
import { usePortrait } from './usePortrait'

it.each([
  ['among others', undefined],
  ['on its own', 2],
])('keeps a card %s and its figures on show while it reads them again the next morning', async (_, limit) => {
  let count = 3
  const codes = ['budget', 'purpose', 'area']
  const backend = useBackend({
    'GET /customer/out/get-cache/k': { data: { cacheStr: '{"groupId":"1"}' } },
    'POST /vor-ai/out/graph/list': { data: { limit, graphList: codes.map(id => ({ id, fieldCode: id })) } },
    'POST /vor-ai/out/graph/card': () => ({ data: { count } }),
  })
  const { result: portrait } = mountSetup(usePortrait)
  const counts = () => portrait.cards.shownCards.value.map(({ graphData }) => graphData?.count)
  const showsOnly = (figure: number) => vi.waitFor(() => expect(new Set(counts())).toEqual(new Set([figure])))
  await portrait.cache.load('k')
  await showsOnly(3)
  portrait.cards.choose(2)
  await showsOnly(3)

  count = 4
  onTestFinished(backend.end)
  beginNextDay()
  const seen: unknown[] = []
  watch(counts, now => seen.push(...now), { flush: 'sync' })
  await showsOnly(4)
  expect(seen).not.toContain(undefined)
  expect(portrait.cards.currentIndex.value).toBe(2)
})

it('shows the conditions of a shared portrait to somebody whose session has expired', async () => {
  setToken('expired')
  const backend = useBackend({
    'GET /customer/out/get-cache/k': { data: { cacheStr: '{"filterList":["客户范围：全部客户"]}' } },
    'GET /customer/customer-group/conditions': { status: 401 },
  })
  onTestFinished(() => (setToken(''), backend.end()))
  const { result: portrait } = mountSetup(usePortrait)
  portrait.isOutSide.value = true
  await portrait.cache.load('k')
  await vi.waitFor(() => expect(portrait.filterList.value).toEqual(['客户范围：全部客户']))
  expect(backend.paths()).toContain('GET /customer/customer-group/conditions')
})
