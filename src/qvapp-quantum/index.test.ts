/*
 * Mounts the board page with prepared backend answers and checks that the introduction text
 * survives a failed request after hiding and showing the page.
 */
import { expect, it, onTestFinished } from 'vitest'
import { hidePage, showPage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Board from './index.page.vue'

it('keeps the introduction of a user without a method when the line fails later', async () => {
  const mine = 'GET /quantum/card/method/mine'
  const backend = useBackend({ [mine]: { data: [] } })
  onTestFinished(backend.end)
  const { page, root } = mount(Board)
  await expect.poll(() => root.textContent).toContain('自定义方法')
  backend.answers[mine] = { code: '500', msg: '服务繁忙' }
  hidePage(page)
  showPage(page)
  // The text is already there, so polling would pass at once; the timer lets pending promise
  // callbacks run first.
  await new Promise(done => setTimeout(done))
  expect(root.textContent).toContain('自定义方法')
})
