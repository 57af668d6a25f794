import { nextTick } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { takesBack } from '@/platform/pages/stack'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import OverviewPoints from './OverviewPoints.vue'

it('keeps the reason that is being written while another point is still being deleted', async () => {
  // Does nothing until the request arrives and puts its own resolver here.
  let deleted = () => {}
  const deletion = `DELETE ${servicePrefixes.PANKE}/focus/delete-focus`
  const backend = useBackend({ [deletion]: () => new Promise(done => (deleted = () => done({}))) })
  const putBack = standIn('dialogs', { ask: async () => true })
  onTestFinished(() => (putBack(), backend.end()))
  const points = ['学区', '价格'].map(valueStr => ({ id: valueStr, valueStr }))
  const { page, root, tap } = mount(OverviewPoints, { points, vorId: '101', kind: '关注点' })

  await tap('删除学区')
  await tap('删除并提交反馈')
  await vi.waitFor(() => expect(backend.paths().join()).toContain(deletion))
  takesBack(page)
  // The first panel has to be gone before the second point is tapped.
  await vi.waitFor(() => expect(root.querySelector('.panel[inert]')).toBeNull())
  await tap('删除价格')
  // Only now does the first deletion end, with the second point's panel already open.
  deleted()
  await vi.waitFor(() => expect(backend.toasts).toContain('删除成功'))
  // Vue gets a tick to render what the answer changed, or the check could pass too early.
  await nextTick()
  expect(root.querySelector('textarea')).not.toBeNull()
})
