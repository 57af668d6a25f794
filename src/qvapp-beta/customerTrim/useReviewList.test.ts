/*
 * Checks that late page answers for a project that was left do not reach the counts of the next
 * one.
 */
import { afterAll, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useReviewList } from './useReviewList'

const backend = useBackend()
afterAll(backend.end)

it('counts nothing of the project that was left', async () => {
  const answers: ((total: number) => void)[] = []
  backend.answers['POST /panke/app/panke/page'] = () =>
    new Promise(done => answers.push(total => done({ data: { content: [], total } })))
  const { loadProject, switchView, totals } = useReviewList()
  void loadProject()
  switchView(1)
  void loadProject()
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  // Totals 1 and 2 belong to the array that the second loadProject replaced; only 3 counts.
  answers.forEach((answer, at) => answer(at + 1))
  await vi.waitFor(() => expect(totals.value[0]).toBe(3))
  expect(totals.value[1]).toBeUndefined()
})
