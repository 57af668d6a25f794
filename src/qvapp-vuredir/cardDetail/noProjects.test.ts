import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import BudgetRange from './budgetRange.page.vue'

it('requests no figures for a user without projects', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const { root } = mount(BudgetRange)
  await expect.poll(() => root.textContent).toContain('暂无可查看的项目')
  expect(backend.paths().filter(path => path.includes('/budget-range/'))).toEqual([])
})
