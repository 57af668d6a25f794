/*
 * Checks that the picture list tells its form when uploads begin and end, so that the form isn't
 * held for good. Each test plays the phone's picture chooser with its own timing or failure and
 * reads `log`, in which true and false are the uploading reports and text is the joined list of
 * picture addresses.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { visitApi } from '../../util/api/visit'
import UploadImgList from './index.vue'

/**
 * `onChosen` gives the number of pictures as soon as they are picked; the promise gives the
 * pictures themselves, possibly much later.
 */
type Choose = (options: { onChosen?: (count: number) => void }) => Promise<object[]>

const ends: (() => void)[] = []
// `splice(0)` empties the list as it hands it out, so no clean-up is left over for the next test.
afterEach(() => ends.splice(0).forEach(end => end()))
beforeEach(() => {
  // Choosing entry 0 of the action menu leads on to the picture chooser.
  ends.push(standIn('dialogs', { chooseAction: async () => 0, showToast: () => {} }))
})

/** Opens the list and adds pictures. `log` has what the list reports to its form. */
function addPictures(choosePictures: Choose) {
  ends.push(standIn('media', { choosePictures }))
  const log: unknown[] = []
  const root = document.createElement('div')
  const app = createApp(UploadImgList, {
    onUploading: (uploading: boolean) => log.push(uploading),
    onChange: (images: { fileUrl: string }[]) => log.push(images.map(image => image.fileUrl).join()),
  })
  app.mount(root)
  ends.push(() => app.unmount())
  root.querySelector<HTMLElement>('.add')!.click()
  return { log, root, app }
}

it('holds its form from the choice on, while the phone still compresses the pictures', async () => {
  vi.spyOn(visitApi, 'updateFile').mockImplementation(async path => ({ code: '0', msg: '', data: path }))
  let compressed = (_: object[]) => {}
  const { log, root } = addPictures(({ onChosen }) => {
    // The count alone must bring up two placeholders and hold the form, as there are no pictures
    // yet.
    onChosen?.(2)
    return new Promise(resolve => (compressed = resolve))
  })
  await vi.waitFor(() => expect(root.querySelectorAll('[role=status]')).toHaveLength(2))
  expect(log).toEqual([true])
  compressed([
    { path: 'a', size: 1 },
    { path: 'b', size: 1 },
  ])
  // The addresses are reported after each upload, and the form is released only after the last, so
  // it can't be submitted with 'a' alone.
  await vi.waitFor(() => expect(log).toEqual([true, 'a', 'a,b', false]))
})

it.each<[string, Choose, string | undefined]>([
  [
    'the choice is closed',
    async () => {
      throw new Error('cancel')
    },
    undefined,
  ],
  [
    'a picture is too large',
    async ({ onChosen }) => {
      onChosen?.(1)
      return [{ path: 'a', size: 11 * 1024 * 1024 }]
    },
    undefined,
  ],
  [
    'the phone can’t keep the picture',
    async ({ onChosen }) => {
      onChosen?.(1)
      throw new Error('full')
    },
    '1 张图片上传失败，请重新添加',
  ],
])('releases its form when %s', async (_, choose, problem) => {
  const done = vi.fn()
  // The timer runs `done` after the list's own reaction to the settled promise, so the checks
  // below see the final state.
  const { log, root } = addPictures(options => choose(options).finally(() => setTimeout(done)))
  await vi.waitFor(() => expect(done).toHaveBeenCalled())
  // A closed choice never calls `onChosen`, so the log may be empty, which counts as released too.
  expect(log.at(-1) ?? false).toBe(false)
  expect(root.querySelector('[role=alert]')?.textContent).toBe(problem)
})

it('releases its form when it closes with the dialog it stands in', async () => {
  const { log, app } = addPictures(({ onChosen }) => {
    onChosen?.(1)
    // The chooser never answers, so nothing but the unmount can release the form.
    return new Promise(() => {})
  })
  await vi.waitFor(() => expect(log).toEqual([true]))
  app.unmount()
  expect(log).toEqual([true, false])
})
