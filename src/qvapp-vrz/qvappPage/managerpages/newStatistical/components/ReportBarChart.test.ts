import { expect, it, onTestFinished, vi } from 'vitest'
import SwipeTabs from '@/qvapp-vrz/components/SwipeTabs.vue'
import { mount } from '@/qv-base/testing/mount'
import { todayPeriod } from '../helpers/statPeriod'
import ReportBarChart from './ReportBarChart.vue'

it.each([
  ['chart', ReportBarChart, { list: [{ value: 1 }], selectDate: todayPeriod() }, '.bar-chart'],
  ['row of pages', SwipeTabs, { tabs: ['文章', '海报'] }, '.pager'],
])('a %s that is left while it scrolls reports no error', (_, component, props, selector) => {
  const failed = vi.fn((event: ErrorEvent) => event.preventDefault())
  window.addEventListener('error', failed)
  onTestFinished(() => window.removeEventListener('error', failed))
  const { root, unmount } = mount(component as typeof ReportBarChart, props)
  const area = root.querySelector(selector)!
  unmount()
  area.dispatchEvent(new Event('scroll'))
  expect(failed).not.toHaveBeenCalled()
})
