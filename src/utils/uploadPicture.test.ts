import { expect, it, onTestFinished, vi } from 'vitest'
import { isMasked } from '@/platform/masked'
import { PhoneError, standIn } from '@/platform/phone'
import { uploadPicture } from './uploadPicture'

const picture = { path: '_temp/a.jpg', size: 1, name: 'a.jpg', type: 'image/jpeg' }

// Each row holds what the picker gives or throws, the upload, the expected result and the toasts.
// A failed choice resolves to undefined, but a failed upload rejects, and its message is compared.
it.each([
  ['a stored picture', [picture], async () => 'stored', 'stored', []],
  ['a closed picker', new PhoneError('cancelled', ''), async () => '', undefined, []],
  [
    'an unreadable picture',
    new PhoneError('busy', ''),
    async () => '',
    undefined,
    ['图片读取失败，请重新选择'],
  ],
  [
    'a picture for which the phone has no room',
    new PhoneError('refused', '手机存储空间不足'),
    async () => '',
    undefined,
    ['手机存储空间不足'],
  ],
  ['a broken upload', [picture], () => Promise.reject(new Error('offline')), 'offline', []],
])('uncovers the page after %s', async (_case, choice, upload, result, messages) => {
  const toasts: string[] = []
  const restore = [
    standIn('media', {
      async choosePictures({ onChosen }: { onChosen(): void }) {
        // The overlay goes up before the picker fails, so the failing cases also show that it is
        // taken down.
        onChosen()
        if (choice instanceof PhoneError) throw choice
        return choice
      },
    }),
    standIn('dialogs', { showToast: (text: string) => toasts.push(text) }),
  ]
  onTestFinished(() => restore.forEach(put => put()))
  const uploading = vi.fn(() => {
    // The overlay has to be up already when the upload starts.
    expect(isMasked()).toBe(true)
    return upload()
  })
  expect(await uploadPicture({}, uploading).catch(error => error.message)).toBe(result)
  expect([isMasked(), toasts]).toEqual([false, messages])
})
