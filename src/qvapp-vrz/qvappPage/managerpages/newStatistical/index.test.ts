import { afterEach, expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import Statistics from './index.page.vue'

afterEach(() => vi.restoreAllMocks())

it.each([
  ['概览', '', 'visit-statistics', (total: number) => ({ totalVisit: { total } })],
  ['到访客户', '?section=tab-visit', 'visit-statistics', (total: number) => ({ totalVisit: { total } })],
  ['渠道数据', '?scope=channel', 'channel/statistics', (value: number) => ({ total: { value } })],
])('keeps yesterday’s figures of "%s" on show until today’s arrive', async (_, query, path, figures) => {
  saveAuthConfig({ user: { currentEstateId: 'e1', currentOpId: 'o1', currentRoleCode: 'XSJL' } as any })
  let arrive!: () => void
  const arrival = new Promise<void>(resolve => (arrive = resolve))
  let evening: number
  const sent = answerWith({
    [path]: async ({ startTime }: { startTime: number }) => {
      evening ??= startTime
      if (startTime === evening) return figures(731)
      await arrival
      return figures(582)
    },
    'channel-report-stat-auth': true,
  })
  const { root } = mount(Statistics, {}, `/index${query}`)
  await vi.waitFor(() => expect(root.textContent).toContain('731'))

  beginNextDay()
  await vi.waitFor(() => expect(sent(path)).toHaveLength(2))
  expect(root.textContent).toContain('731')
  arrive()
  await vi.waitFor(() => expect(root.textContent).toContain('582'))
})
