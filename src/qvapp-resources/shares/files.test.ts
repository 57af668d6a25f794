/*
 * Checks that a file whose URL arrives late is not opened once the user has moved on to a folder.
 * The file's response is held back until the folder is on screen.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { openFileAttachment } from '@/utils/FileUtils'
import SharedFiles from './files.page.vue'

vi.mock('@/utils/FileUtils', () => ({ openFileAttachment: vi.fn() }))

it('opens no file over the folder that was tapped after it', async () => {
  let answer = () => {}
  const isReady = new Promise<void>(resolve => (answer = resolve))
  const files = [
    { id: 'f', name: '价格表', type: 'doc' },
    { id: 'd', name: '户型', type: 'dir' },
  ]
  const share = '/vorane-resources/shares/7/files'
  const backend = useBackend({
    // The top of the share, asked for without a dirId, has two entries; a folder inside it is
    // empty.
    [`GET ${share}`]: ({ data }) => ({ data: { files: data.dirId ? [] : files } }),
    [`GET ${share}/f`]: () => isReady.then(() => ({ data: { url: 'u' } })),
  })
  onTestFinished(backend.end)
  const { root } = mount(SharedFiles, {}, '?id=7')
  await vi.waitFor(() => expect(root.querySelectorAll('.entry')).toHaveLength(2))
  // Taps the file first and the folder right after it, while the file's URL is still pending.
  for (const entry of root.querySelectorAll<HTMLElement>('.entry')) entry.click()
  await vi.waitFor(() => expect(root.textContent).toContain('这个文件夹是空的'))
  answer()
  // A timer runs after the pending promise callbacks, so a wrong opening would have happened
  // before the check.
  await new Promise(done => setTimeout(done))
  expect(openFileAttachment).not.toHaveBeenCalled()
})
