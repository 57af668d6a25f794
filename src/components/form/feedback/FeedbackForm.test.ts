/*
 * Submits the feedback form while a chosen picture is still being compressed. The submit has to
 * wait for the picture, then go through with it or stop when it is too large.
 */
import { createApp, nextTick } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import FeedbackForm from './FeedbackForm.vue'

const ends: (() => void)[] = []
// `splice` empties the list while handing it out, so no cleanup runs again after the next test.
afterEach(() => ends.splice(0).forEach(end => end()))

it.each([
  ['sends a picture that the phone still compresses', 1, [{ fileUrl: '_temp/a.png', fileType: 1 }]],
  ['stops when such a picture turns out too large', 11 * 1024 * 1024, undefined],
])('%s', async (_, size, sent) => {
  let compressed = (_: object[]) => {}
  const showToast = vi.fn()
  ends.push(
    standIn('dialogs', { chooseAction: async () => 0, showToast }),
    standIn('files', { fileUrl: async (path: string) => path }),
    standIn('media', {
      // Tells at once that one picture was chosen, but keeps the promise open: this is the time in
      // which the phone compresses.
      choosePictures({ onChosen }: { onChosen?: (count: number) => void }) {
        onChosen?.(1)
        return new Promise(resolve => (compressed = resolve))
      },
    }),
  )
  const save = vi.fn().mockResolvedValue(true)
  const root = document.createElement('div')
  const app = createApp(FeedbackForm, {
    upload: async ({ path }: { path: string }) => path,
    save,
    needsMedia: false,
  })
  app.mount(root)
  ends.push(() => app.unmount())

  const text = root.querySelector('textarea')!
  text.value = '无法录音'
  // Setting the value by script fires no event, so the form learns of the text only through this
  // one.
  text.dispatchEvent(new Event('input'))
  root.querySelector<HTMLElement>('[aria-label=添加图片]')!.click()
  await vi.waitFor(() => expect(root.querySelector('[role=status]')).toBeTruthy())
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await nextTick()
  // The form was submitted, but nothing may be sent without the picture.
  expect(save).not.toHaveBeenCalled()
  // The size is known only now: 11 MB is over the limit of 10 MB for images.
  compressed([{ path: '_temp/a.png', name: 'a.png', type: 'image/png', size }])
  if (sent) {
    await vi.waitFor(() => expect(save).toHaveBeenCalled())
    expect(save.mock.calls[0][0].addFeedBackDetailReq).toEqual(sent)
  } else {
    await vi.waitFor(() => expect(showToast).toHaveBeenCalled())
    // The form has to be done with the picture first, or a late save could be missed.
    await vi.waitFor(() => expect(root.querySelector('[role=status]')).toBeNull())
    expect(save).not.toHaveBeenCalled()
  }
})
