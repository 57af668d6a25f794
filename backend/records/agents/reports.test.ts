// @vitest-environment node
import { expect, it } from 'vitest'
import { world } from '#backend/world'
import { dayAt } from '#backend/world/time'
import { windowOf } from '../staff/access'
import { visitsOf } from '../staff/figures'
import { reportContent, reports } from './reports'

// Both sides get the same custom window, because the report's own times are overwritten.
// Consultants with no visits are removed from the expected list, since the report has no zero
// entries, and toMatchObject ignores the other charts.
it("counts each consultant's receptions as the staff pages do", () => {
  const [startTime, endTime] = [dayAt(-30, '00:00'), dayAt(-1, '23:59')]
  const window = windowOf({ period: 'CUSTOM', startTime, endTime })
  const { chartData } = reportContent({ ...reports[0], startTime, endTime })
  const expected = world.people
    .consultants('1101')
    .map(({ id, name }) => [name, visitsOf(id, '1101', window).length])
    .filter(([, count]) => count)
  expect(chartData).toMatchObject({ staff: { data: Object.fromEntries(expected) } })
})
