/*
 * Drives the filter through a failed load, a successful retry and a retry that must send nothing,
 * counting the requests at a fake backend.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useIntentLevelFilter } from './useIntentLevelFilter'

it('loads the levels when the filter opens after a failure, and only then', async () => {
  const path = 'GET /vazaviv-crm/crm/field/v1/get-intent-levels'
  const backend = useBackend({ [path]: { code: '500', msg: '繁忙' } })
  onTestFinished(backend.end)
  const { fetchIntentLevels, retryIntentLevels, matchIntentToFilterTab } = useIntentLevelFilter()
  const group = { id: 'g', name: '意向等级', type: 'intentionG', actionType: 'multi' } as const
  // Matches anew on each call, because a returned copy keeps the options it was made with.
  const names = () => matchIntentToFilterTab([group])[0].children?.map(({ name }) => name)
  await fetchIntentLevels()
  expect(names()).toEqual([])

  backend.answers[path] = { data: [{ fieldKey: 1, fieldValue: 'A' }] }
  retryIntentLevels()
  // `retryIntentLevels` returns no promise, so the test polls for the result.
  await vi.waitFor(() => expect(names()).toEqual(['A']))
  retryIntentLevels()
  // One failed and one successful request; the second retry added none.
  expect(backend.requests).toHaveLength(2)
})
