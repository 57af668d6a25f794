import { expect, it, onTestFinished, vi } from 'vitest'
import { watch } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { usePortrait } from './usePortrait'

it('keeps card and figures on show while it reads them again the next morning', async () => {
  let count = 3
  const codes = ['budget', 'purpose', 'area']
  const backend = useBackend({
    'GET /customer/out/get-cache/k': { data: { cacheStr: '{"groupId":"1"}' } },
    'POST /vor-ai/out/graph/list': { data: { graphList: codes.map(id => ({ id, fieldCode: id })) } },
    'POST /vor-ai/out/graph/card': () => ({ data: { count } }),
  })
  const { result: portrait } = mountSetup(usePortrait)
  const counts = () => portrait.cards.shownCards.value.map(({ graphData }) => graphData?.count)
  await portrait.cache.load('k')
  await vi.waitFor(() => expect(counts()).toEqual([3, 3, 3]))
  portrait.cards.choose(2)

  count = 4
  onTestFinished(backend.end)
  beginNextDay()
  const seen: unknown[] = []
  watch(counts, now => seen.push(...now), { flush: 'sync' })
  await vi.waitFor(() => expect(counts()).toEqual([4, 4, 4]))
  expect(seen).not.toContain(undefined)
  expect(portrait.cards.currentIndex.value).toBe(2)
})
