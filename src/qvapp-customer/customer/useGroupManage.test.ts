import { afterAll, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useGroupManage } from './useGroupManage'

const backend = useBackend()
afterAll(backend.end)

it('leaves the name of the next group open when the last one is stored', async () => {
  let answer!: () => void
  backend.answers['POST /customer/customer-group/rename'] = () =>
    new Promise(done => (answer = () => done({})))
  const { confirmRename, openRename, renameDialog } = useGroupManage()
  openRename({ id: '1', realId: '1', groupName: '近期到访' })
  const stored = confirmRename('近期')
  await vi.waitFor(() => expect(answer).toBeTruthy())
  renameDialog.visible = false
  openRename({ id: '2', realId: '2', groupName: '学区三房' })
  answer()
  await stored
  expect(renameDialog).toMatchObject({ visible: true, busy: false, current: { id: '2' } })
})
