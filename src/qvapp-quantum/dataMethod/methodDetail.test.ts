import { expect, it, onTestFinished, vi } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import MethodDetail from './methodDetail.page.vue'

it('closes no other page when the method is applied after the user has left', async () => {
  let finish = () => {}
  const backend = useBackend({
    'GET /quantum/card/method/featured': { data: { templateId: '5', title: '复盘法' } },
    'GET /quantum/card/sync/sys/template/5': () => new Promise(done => (finish = () => done({}))),
  })
  const relaunch = vi.fn(async () => ({ ok: true }))
  const putBack = standIn('pages', { relaunch })
  onTestFinished(() => {
    putBack()
    backend.end()
    stack.length = 0
  })
  const { tap, unmount } = mount(MethodDetail)
  await tap('运用实践方法')
  await expect.poll(() => backend.paths().at(-1)).toContain('/sync/')
  unmount()
  stack.push(makePage('/qvapp-customer/customer/edit', undefined, undefined, 0))
  finish()
  await expect.poll(() => backend.toasts).toEqual(['运用成功'])
  await new Promise(resolve => setTimeout(resolve))
  expect(relaunch).not.toHaveBeenCalled()
})
