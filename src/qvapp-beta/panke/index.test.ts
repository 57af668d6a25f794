import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import CollectionPage from './index.page.vue'

it('submits a table once although the answer was lost, and has nothing to lose while it reloads', async () => {
  const visitType = { fieldId: '1', bizId: 'visit_type', bizSource: 1, bizValueType: 1, title: '来访类型' }
  let status = 1
  let reads = 0
  const backend = useBackend({
    'GET /panke/app/panke/table': () =>
      reads++ < 2 ? { data: { status, fieldDataList: [visitType] } } : new Promise(() => {}),
    'POST /panke/app/panke/table': () => {
      status = 2
      return new Error('timeout')
    },
  })
  onTestFinished(backend.end)
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  const { page, tap } = mount(CollectionPage, {}, '?messageId=4')
  const isAsked = () => page.hooks.systemBack.some(hook => hook() === true)

  for (const name of ['特殊来访', '活动客']) await tap(name)
  expect(isAsked()).toBe(true)
  await tap('提交')
  await expect.poll(() => backend.toasts).toHaveLength(1)
  await tap('提交')
  await expect.poll(() => reads).toBe(3)
  expect(backend.paths().filter(path => path === 'POST /panke/app/panke/table')).toHaveLength(1)
  await expect.poll(isAsked).toBe(false)
})
