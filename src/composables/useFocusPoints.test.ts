/*
 * Exercises the list of focus points through its three sources of answers: the mocked `source` for
 * loading and status, the fake backend for deletions, and fake timers for the poll. The composable
 * runs inside a small mounted app, because it needs a component's lifecycle and an injected page.
 * Mocks are reset before each test to "no points, nothing being made", and a test overrides only
 * the answers it is about.
 */
import { createApp, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pageKey } from '@/platform/pages/hooks'
import { useBackend } from '@/qv-base/testing/backend'
import { useFocusPoints } from './useFocusPoints'

const point = (id: string, type = 'aivoice') => ({ id, type, valueStr: id })
const source = { load: vi.fn(), status: vi.fn(), make: vi.fn() }
let points: ReturnType<typeof useFocusPoints>
let backend: ReturnType<typeof useBackend>
let close: () => void

beforeEach(() => {
  vi.useFakeTimers()
  backend = useBackend()
  source.load.mockReset().mockResolvedValue([])
  source.status.mockReset().mockResolvedValue(0)
  source.make.mockReset()
  const app = createApp({
    setup: () => {
      points = useFocusPoints(source)
      return () => null
    },
  })
  // The page is provided as shown and reduced to the parts this test needs, hence the cast.
  app.provide(pageKey, { entry: {}, shown: ref(true), hooks: {} } as any)
  app.mount(document.createElement('div'))
  close = () => app.unmount()
})
afterEach(() => {
  close()
  backend.end()
  vi.useRealTimers()
})

it('asks why there are none only when there are none', async () => {
  // With one point the load returns before asking for the status, so `resultStatus` stays
  // undefined. The second load falls back to the empty default and has to ask.
  source.load.mockResolvedValueOnce([point('1')])
  await points.load()
  expect([points.list.value.length, points.resultStatus.value, source.status.mock.calls.length]).toEqual([
    ...[1, undefined, 0],
  ])
  await points.load()
  expect([points.list.value.length, points.resultStatus.value]).toEqual([0, 0])
})

it('shows the points of the tab chosen last', async () => {
  let answerFirst = (_: object[]) => {}
  source.load.mockReturnValueOnce(new Promise(done => (answerFirst = done)))
  source.load.mockResolvedValueOnce([point('focus')])
  const first = points.load()
  await points.load({ clear: true })
  // The older load answers last. It must change neither the list nor `isLoading`, which belong to
  // the newer load by then.
  answerFirst([point('resistance')])
  await first
  expect(points.list.value).toEqual([point('focus')])
  expect(points.isLoading.value).toBe(false)
})

it('waits for points that are being made', async () => {
  // The first 1 answers the load and the second the poll at 3 s. At 6 s the default 0 ends the
  // waiting, and only then is the list loaded again.
  source.status.mockResolvedValueOnce(1).mockResolvedValueOnce(1)
  await points.load()
  expect(points.resultStatus.value).toBe(1)
  source.load.mockResolvedValue([point('new')])
  await vi.advanceTimersByTimeAsync(3000)
  expect(points.list.value).toEqual([])
  await vi.advanceTimersByTimeAsync(3000)
  expect(points.list.value).toEqual([point('new')])
})

it('keeps what it shows when loading or deleting fails, and says so', async () => {
  source.load.mockResolvedValueOnce([point('1')]).mockRejectedValue(new Error('offline'))
  await points.load()
  backend.answers['DELETE /panke/focus/delete-focus'] = { code: '400', msg: '已被删除' }
  expect(await points.remove(point('1'), '')).toBeUndefined()
  // Still the one load from above: a failed deletion throws before the point is filtered out and
  // before the reload.
  expect(source.load).toHaveBeenCalledTimes(1)
  await points.load()
  expect([points.list.value.length, points.error.value]).toEqual([1, '加载失败'])
})

it('knows a customer who is gone from a request that may succeed later', async () => {
  // A 400 carries a message worth showing and counts as a refusal. The 500 after it must also
  // reset `isRefused`, or the page would go on treating the customer as gone.
  source.load.mockRejectedValueOnce({ code: '400', msg: '客户不存在' }).mockRejectedValueOnce({ code: '500' })
  await points.load()
  expect([points.error.value, points.isRefused.value]).toEqual(['客户不存在', true])
  await points.load()
  expect([points.error.value, points.isRefused.value]).toEqual(['加载失败', false])
})

it.each([
  ['aivoice', 'DELETE /panke/focus/delete-focus'],
  ['follow', 'DELETE /follow/app/follow/focus'],
])('deletes a point of type %s where it lies', async (type, path) => {
  expect(await points.remove(point('1', type), '')).toBe(true)
  // The reload after a deletion goes to the mocked `source`, so the deletion is the first request
  // the backend sees.
  expect(backend.paths()[0]).toContain(path)
  expect(backend.toasts).toEqual(['删除成功'])
})

it('no longer shows a deleted point when the list fails to load again', async () => {
  source.load.mockResolvedValueOnce([point('1'), point('2')]).mockRejectedValueOnce({ code: '500' })
  await points.load()
  await points.remove(point('1'), '不准确')
  // `remove` does not wait for its reload, so the failure shows up only some time after it has
  // resolved.
  await vi.waitFor(() => expect(points.error.value).toBeTruthy())
  expect(points.list.value).toEqual([point('2')])
})
