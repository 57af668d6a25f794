/*
 * Mounts the actions of a recording and holds back the `refresh` promise of a move, so that the
 * menu of a second recording can be opened before the first move is done. Releasing the promise
 * must leave that second menu alone.
 */
import { nextTick } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import RecordingActions from './RecordingActions.vue'

it('leaves the menu of the next recording open when the one before has been moved', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  let refreshed: ((isDone: boolean) => void) | undefined
  const { root, tap, view } = mount(RecordingActions, {
    folders: [{ folderId: '5', folderName: '复盘', folderType: 'CUSTOM', sortNo: 1 }],
    // Stays pending until the test calls `refreshed`, which puts the end of the first move after
    // the second `open`.
    refresh: () => new Promise<boolean>(done => (refreshed = done)),
  })
  view.open({ audioId: '1', audioShowName: '晨会' })
  for (const text of ['移动到文件夹', '复盘', '确定']) await tap(text)
  await vi.waitFor(() => expect(refreshed).toBeTruthy())
  root.querySelector<HTMLElement>('.mask')!.click()
  await expect.poll(() => root.querySelector('.panel:not(.panel-leave-active)')).toBeNull()
  view.open({ audioId: '2', audioShowName: '面谈' })
  refreshed!(true)
  await vi.waitFor(() => expect(backend.toasts).toEqual(['移动成功']))
  // The tick lets Vue render what the finished move changed; without it the check could pass on
  // the page as it was before.
  await nextTick()
  // A sheet that slides out is still in the page.
  expect(root.querySelector('.panel:not(.panel-leave-active)')?.textContent).toContain('面谈')
})
