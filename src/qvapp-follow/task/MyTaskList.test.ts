import { expect, it, onTestFinished } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import MyTaskList from './MyTaskList.vue'

it('dials the next customer while the record of the last call is still being saved', async () => {
  const rows = ['1', '2'].map(id => ({ id, status: 0, vorId: id, customerPhone: `1390000000${id}` }))
  const backend = useBackend({
    'POST /follow/follow-task/app/mine-page': { data: { content: rows, total: 2 } },
    'POST /customer/follow/phone-record': () => new Promise(() => {}),
  })
  onTestFinished(backend.end)
  const dialled: string[] = []
  onTestFinished(standIn('apps', { dial: async (phone: string) => void dialled.push(phone) }))
  const props = { visible: true, initialStatus: '', targetTaskId: '', targetBatchId: '' }
  const { tap } = mount(MyTaskList, props)
  for (const at of [0, 1]) {
    await tap('去跟进', at)
    await tap('拨打电话')
    await expect.poll(() => dialled).toHaveLength(at + 1)
  }
})
