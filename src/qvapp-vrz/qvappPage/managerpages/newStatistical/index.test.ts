/*
 * Mounts the statistics page on four of its views and checks that a change of day renews the
 * figures without blanking them. Each case names a query, the endpoint that view reads and the
 * shape of its answer. The stub answers 731 for the first end time it is asked about and holds
 * back 582 for any other until the test lets it go.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { wholePeriod } from './helpers/statPeriod'
import Statistics from './index.page.vue'

afterEach(() => vi.restoreAllMocks())

it.each([
  ['概览', '', 'visit-statistics', (total: number) => ({ totalVisit: { total } })],
  ['到访客户', '?section=tab-visit', 'visit-statistics', (total: number) => ({ totalVisit: { total } })],
  ['渠道数据', '?scope=channel', 'channel/statistics', (value: number) => ({ total: { value } })],
  [
    '全部',
    `?section=tab-new&state=${encodeURIComponent(JSON.stringify({ date: wholePeriod() }))}`,
    'add-custom-cycle-statistics',
    (total: number, period: object) => ({ cycles: [{ ...period, total }] }),
  ],
])('keeps yesterday’s figures of "%s" on show until today’s arrive', async (_, query, path, figures) => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentOpId: 'o1', currentRoleCode: 'XSJL' } as any })
  let arrive!: () => void
  const arrival = new Promise<void>(resolve => (arrive = resolve))
  let evening: number
  const sent = answerWith({
    [path]: async ({ startTime, endTime }: { startTime: number; endTime: number }) => {
      // The first request fixes the old day's end, so the answer depends on the period asked for
      // and not on the number of requests.
      evening ??= endTime
      if (endTime === evening) return figures(731, { startTime, endTime })
      await arrival
      return figures(582, { startTime, endTime })
    },
    'channel-report-stat-auth': true,
  })
  const { root } = mount(Statistics, {}, `/index${query}`)
  await vi.waitFor(() => expect(root.textContent).toContain('731'))

  beginNextDay()
  await vi.waitFor(() => expect(sent(path)).toHaveLength(2))
  // The second request is out but still waits on `arrival`, so a page that cleared its figures
  // before reloading would fail here.
  expect(root.textContent).toContain('731')
  arrive()
  await vi.waitFor(() => expect(root.textContent).toContain('582'))
})
