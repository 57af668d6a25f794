/*
 * Answers the requests by hand to see what the state holds while a response is pending. A change
 * of scope empties the figures and ignores the late response, whereas a new day keeps the old
 * figures until the new ones arrive.
 */
import { expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { today } from '@/utils/today'
import { useStatistic } from './useStatistic'

vi.mock('@/platform/pages', () => ({ onPullDownRefresh: vi.fn() }))

interface Scope {
  team: string
}

it.each([
  ['another scope', { team: '二组' }, 2],
  ['a scope that is not known yet', undefined, 1],
])('drops the figures and the pending response for %s', async (_, next, requests) => {
  const scope = ref<Scope | undefined>({ team: '一组' })
  // Holds the resolvers in the order of the requests: answers[1] belongs to the second.
  const answers: ((count: number) => void)[] = []
  const request = vi.fn(() => new Promise<number>(resolve => answers.push(resolve)))
  const state = useStatistic(() => scope.value, request)
  answers[0](5)
  await vi.waitFor(() => expect(state.data).toBe(5))

  // This request is still open when the scope changes, so its 6 must not show up.
  void state.refresh()
  scope.value = next
  await nextTick()
  answers[1](6)
  await nextTick()
  await nextTick()
  expect(state).toMatchObject({ data: undefined, status: 'loading' })
  // The first load and the refresh make 2; another scope adds its own load for 3, an unknown one
  // adds none.
  expect(request).toHaveBeenCalledTimes(1 + requests)
})

it('keeps yesterday’s figures until those of the new day arrive', async () => {
  const answers: ((count: number) => void)[] = []
  const request = vi.fn((_: object) => new Promise<number>(resolve => answers.push(resolve)))
  const state = useStatistic(() => ({ startTime: today() }), request)
  answers[0](5)
  await vi.waitFor(() => expect(state.data).toBe(5))

  beginNextDay()
  await nextTick()
  expect(request).toHaveBeenLastCalledWith({ startTime: today() })
  expect(state.data).toBe(5)
  answers[1](1)
  await vi.waitFor(() => expect(state.data).toBe(1))
})
