/*
 * Taps a file whose preview request is held back, then a folder, and lets the answer arrive late:
 * the folder is handed on immediately and the late answer opens nothing. A second tap on the file
 * shows that it can still be opened.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { openFileAttachment } from '@/utils/FileUtils'
import FileList from './FileList.vue'

vi.mock('@/utils/FileUtils', () => ({ openFileAttachment: vi.fn() }))

it('opens a folder at once, and then no file that was tapped before', async () => {
  let answer = () => {}
  const isReady = new Promise<void>(resolve => (answer = resolve))
  const preview = vi.fn(() => isReady.then(() => ({ data: { url: 'u' } })))
  const backend = useBackend({ 'POST /vorane-resources/files/preview/1': preview })
  const clickDir = vi.fn()
  const list = [
    { id: '1', name: '价格表', fileType: 'doc', risk: 'NORMAL' },
    { id: '2', name: '户型', fileType: 'dir', risk: 'NORMAL' },
  ]
  onTestFinished(backend.end)
  const { root } = mount(FileList, { list, onClickDir: clickDir })
  const [file, folder] = root.querySelectorAll('button')
  file.click()
  await vi.waitFor(() => expect(preview).toHaveBeenCalled())
  folder.click()
  expect(clickDir).toHaveBeenCalledWith(list[1])
  answer()
  // A timer runs after the pending promise callbacks, so a file opened by the late answer would
  // show up in the next check.
  await new Promise(done => setTimeout(done))
  expect(openFileAttachment).not.toHaveBeenCalled()
  file.click()
  await vi.waitFor(() => expect(openFileAttachment).toHaveBeenCalledOnce())
})
