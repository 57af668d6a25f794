import { h, nextTick } from 'vue'
import { afterAll, expect, it, onTestFinished, vi } from 'vitest'
import NameEditPopup from '@/components/popup/NameEditPopup.vue'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { useGroupManage } from './useGroupManage'

const backend = useBackend()
afterAll(backend.end)

it('leaves the name of the next group open when the last one is stored', async () => {
  let answer!: () => void
  backend.answers['POST /customer/customer-group/rename'] = () =>
    new Promise(done => (answer = () => done({})))
  let manage!: ReturnType<typeof useGroupManage>
  mount({
    setup() {
      manage = useGroupManage()
      return () => h(NameEditPopup, { visible: manage.renaming.visible })
    },
  })
  const { openRename, renaming } = manage
  openRename({ id: '1', realId: '1', groupName: '近期到访' })
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeTruthy())
  const stored = renaming.save('近期')
  await vi.waitFor(() => expect(answer).toBeTruthy())
  renaming.visible = false
  await nextTick()
  openRename({ id: '2', realId: '2', groupName: '学区三房' })
  await nextTick()
  answer()
  await stored
  expect(renaming).toMatchObject({ visible: true, busy: false, record: { id: '2' } })
})

it.each([
  ['a deletion', '删除成功', 'DELETE /customer/customer-group/5', [], 'handleDelete'],
  [
    'pinning',
    '添加置顶入口成功',
    'POST /customer/customer-group/top-up',
    [{ appTopupFlag: true }],
    'handleTop',
  ],
  ['unpinning', '取消置顶入口成功', 'DELETE /customer/customer-group/top-up/5', [{}], 'handleTop'],
] as const)('does not repeat %s whose answer was lost', async (_, done, path, after, act) => {
  const group = { id: '5', realId: '5', groupName: '学区三房', appTopupFlag: path.startsWith('DELETE') }
  backend.answers[path] = new Error('offline')
  backend.answers['GET /customer/customer-group/list'] = {
    data: { allGroups: after.map(change => ({ ...group, appTopupFlag: false, ...change })) },
  }
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const manage = useGroupManage()
  await manage[act](group)
  await manage[act](group)
  expect(backend.toasts.at(-1)).toBe(done)
  expect(backend.paths().filter(sent => sent === path)).toHaveLength(1)
})
