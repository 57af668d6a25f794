/*
 * Mounts the visit header with the service score switched on, and expects 92 to be shown while 0
 * and -1 count as no score.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import VisitHeader from './VisitHeader.vue'

it.each([
  [92, true],
  [0, false],
  [-1, false],
])('shows a service score only when there is one: %s', (serviceScore, shows) => {
  onTestFinished(useBackend({}).end)
  const detail = { visit: { id: '5', serviceScore } }
  const { root } = mount(VisitHeader, { detail, isNlpModel: true, hasServiceScore: true })
  expect(root.textContent.includes('服务评分')).toBe(shows)
})
