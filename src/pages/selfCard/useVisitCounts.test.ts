/*
 * Checks the six counts for a partial answer and for a failed request. The row without a
 * `groupType` must not be counted in any group, so its 9 appears nowhere.
 */
import { afterEach, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useVisitCounts } from './useVisitCounts'

let backend: ReturnType<typeof useBackend>
afterEach(() => backend.end())

it.each([
  ['missing groups as 0', { data: [{ groupType: 'TODAY_QA', total: 3 }, { total: 9 }] }, [0, 3, 0, 0, 0, 0]],
  ['no figures when the request failed', { code: '500', msg: '统计繁忙' }, Array(6).fill('--')],
])('shows %s', async (_, response, expected) => {
  backend = useBackend({ 'GET /card/api/cards/7/visits/counts': response })
  const { counts, groups } = useVisitCounts()
  await counts.load(7)
  expect(groups.value.map(({ count }) => count)).toEqual(expected)
})
