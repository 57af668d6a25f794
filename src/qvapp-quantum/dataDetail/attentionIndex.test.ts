/*
 * Mounts the page against a stubbed backend and taps through a failed request and a reload, to
 * check that the chosen category survives both.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import AttentionIndex from './attentionIndex.page.vue'

it('keeps the selected category over a period that failed and was asked for again', async () => {
  const categories = ['价格', '地段']
  const resistancePoints = categories.map(category => ({ category, className: `${category}太差` }))
  const path = 'POST /quantum/data/resistance-point/stat'
  const backend = useBackend({ [path]: { data: { resistancePoints } } })
  onTestFinished(backend.end)
  const { root, tap } = mount(AttentionIndex)

  await tap('地段')
  // The answer is swapped after the first tap, so that the request for the new period fails.
  backend.answers[path] = { code: '500', msg: '统计繁忙' }
  await tap('周')
  await expect.poll(() => root.textContent).toContain('统计繁忙')
  backend.answers[path] = { data: { resistancePoints } }
  await tap('重新加载')
  await expect.poll(() => root.textContent).toContain('地段太差')
  // The reload answers with both categories, so the missing 价格太差 shows that 地段 still filters them.
  expect(root.textContent).not.toContain('价格太差')
})
