/*
 * Mounts the project task list against a test backend and reads the filter off the last request:
 * first the tapped status alone, then something else once a create page has answered under the
 * list's entry id.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useAnswer } from '@/composables/usePageAnswer'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import ProjectTaskList from './ProjectTaskList.vue'

it('shows all tasks after one was created, so that no filter hides it', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const { page, tap } = mount(ProjectTaskList, { visible: true, canCreate: true })
  // Looked up afresh at every poll, since the list sends its requests some time after the tap.
  const asked = () => backend.requests.at(-1)?.data.statuses
  await tap('已结束')
  await expect.poll(asked).toEqual([2])
  const created = mountSetup(
    () => useAnswer('followTaskCreated'),
    `/create?eventKey=followTaskCreated:${page.entry.id}`,
  )
  created.result()
  await expect.poll(asked).not.toEqual([2])
})
