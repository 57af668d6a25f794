/*
 * Checks that an answer arriving late for one group's rename leaves the popup alone when it has
 * meanwhile been opened for another group.
 */
import { h, nextTick } from 'vue'
import { afterAll, expect, it, vi } from 'vitest'
import NameEditPopup from '@/components/popup/NameEditPopup.vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { useGroupManage } from './useGroupManage'

const backend = useBackend()
afterAll(backend.end)

it('leaves the name of the next group open when the last one is stored', async () => {
  // Filled in when the rename request arrives; calling it lets the server answer.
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
  // The request must be under way before the popup is closed, or there would be no late answer to
  // test.
  await vi.waitFor(() => expect(answer).toBeTruthy())
  renaming.visible = false
  await nextTick()
  openRename({ id: '2', realId: '2', groupName: '学区三房' })
  await nextTick()
  answer()
  await stored
  // The second group must still be open, and no longer busy with the first one's save.
  expect(renaming).toMatchObject({ visible: true, busy: false, record: { id: '2' } })
})
