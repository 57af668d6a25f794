/*
 * Runs the list's state against a prepared backend. One test separates a refused right from a
 * failed request, which both end as 'refused' but differ in `problem`. The other lets midnight
 * pass under a filter for "today" and watches which start time the list asks for.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { offlineText } from '@/qv-base/http/failure'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { noteDay } from '@/utils/today'
import { chosenConditions, editableConditions, filterOfConditions } from '../utils/followFilter'
import { followEvents, followPermissionCodes, saveFollowRecentFilter } from '../utils/followShared'
import { useFollowList } from './useFollowList'

it.each([
  ['a refusal', { code: '403', msg: '没有访问权限' }, ''],
  ['no response', new Error('request:fail'), offlineText],
])('tells a missing right from a failure that another try may mend: %s', async (_, answer, problem) => {
  const backend = useBackend({ 'GET /follow/app/follow/permission': answer })
  onTestFinished(backend.end)
  const { result } = mountSetup(() => useFollowList(() => {}))
  void result.checkPermission()
  // `problem` is settled before `permission` turns to 'refused', so it can be checked right after
  // this wait.
  await vi.waitFor(() => expect(result.permission.value).toBe('refused'))
  expect(result.problem.value).toBe(problem)
})

it('asks for the new day when the filter says "今天"', async () => {
  const turnTo = (day: string) => {
    // Only Date is faked: `vi.waitFor` and the requests still need running timers.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(day) })
    noteDay()
  }
  const asked: string[] = []
  const backend = useBackend({
    'GET /follow/app/follow/permission': { data: [followPermissionCodes.list] },
    'POST /follow/app/follow/list': ({ data }) => {
      asked.push(data.startTime)
      return { data: { content: [] } }
    },
  })
  // The real clock must be back before `noteDay`, or the following tests would go on with the
  // faked day.
  onTestFinished(() => {
    vi.useRealTimers()
    noteDay()
    backend.end()
  })
  turnTo('2026-12-30T22:00:00')
  const { result } = mountSetup(() => useFollowList(() => {}))
  await result.checkPermission()
  const [date] = editableConditions([], [])
  // `defVal` holds the old day as fixed dates, while `timeType` 'TODAY' records that the choice
  // moves with the calendar.
  Object.assign(date, {
    defVal: ['2026-12-30', '2026-12-30'],
    dynamicsTime: { value: [], item: { timeType: 'TODAY' } },
  })
  const conditions = chosenConditions([date])
  // The renewal reads the saved conditions, not the event, so without this line the filter would
  // stay on the old day.
  saveFollowRecentFilter(conditions)
  events.emit(followEvents.UpdateFollowList, { filters: filterOfConditions(conditions) })
  // The list is not told to reload; the change of day alone must bring a request from 2026-12-31
  // 00:00:00.
  turnTo('2026-12-31T08:00:00')
  await vi.waitFor(() => expect(asked.at(-1)).toBe('2026-12-31 00:00:00'))
})
