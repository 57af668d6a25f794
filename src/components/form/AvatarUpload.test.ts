/*
 * Runs the avatar upload with the picture handling replaced by fixed results. One test follows
 * which picture is shown as the `url` prop changes, the other checks that a save outlives its
 * component.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { events } from '@/platform/events'
import { savesEnded } from '@/qv-base/sessionWork'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { customerEvents } from '@/utils/customerEvents'
import AvatarUpload from './AvatarUpload.vue'

// Only `fileUrl` is replaced; the rest of the module stays real.
vi.mock('@/platform/files', async load => ({ ...(await load<object>()), fileUrl: async () => 'blob:own' }))
vi.mock('@/utils/uploadPicture', () => ({
  // Skips the choice and preparation of a picture and hands a ready file to the upload.
  uploadPicture: (_: object, upload: (file: object) => unknown) => upload({ path: 'own', size: 1 }),
}))
vi.mock('@/qv-base/utils/sliceFile', () => ({
  uploadFileInParts: async () => ({ code: '0', data: { fileId: '7' } }),
}))

it('shows a picture that was chosen on another page after one was uploaded here', async () => {
  const url = ref('/old.png')
  const { root, tap } = mount({ render: () => h(AvatarUpload, { url: url.value }) })
  const shown = () => root.querySelector('img')!.getAttribute('src')
  await tap('查看头像')
  await tap('从相册上传')
  await expect.poll(shown).toBe('blob:own')
  // Returns the tick, so that the new address is rendered before the check.
  const reload = (next: string) => ((url.value = next), nextTick())
  // The first new address after the upload stands for the same picture, so the local one stays.
  // The next change is another picture and has to replace it.
  await reload('/own.png')
  expect(shown()).toBe('blob:own')
  await reload('/other.png')
  expect(shown()).toBe('/other.png')
})

it('holds a change of project until the customer has the picture, and tells the lists of it', async () => {
  let store = () => {}
  const path = 'POST /customer/customer/customer/update'
  const backend = useBackend({ [path]: () => new Promise(done => (store = () => done({}))) })
  onTestFinished(backend.end)
  const { tap, unmount } = mount(AvatarUpload, { customerId: '1' })
  await tap('查看头像')
  await tap('从相册上传')
  await expect.poll(backend.paths).toEqual([path])
  // The component goes while its request is still open.
  unmount()
  const heard = vi.fn()
  onTestFinished(events.on(customerEvents.UpdateCustomerList, heard))
  const changed = vi.fn()
  void savesEnded().then(changed)
  // A timer runs after all pending promise callbacks, so a `changed` that is still uncalled is
  // really waiting for the save.
  await new Promise(done => setTimeout(done))
  expect(changed).not.toHaveBeenCalled()
  // The answer ends the save and lets the list event out, both without the component.
  store()
  await expect.poll(() => changed.mock.calls).toHaveLength(1)
  expect(heard).toHaveBeenCalledWith({ action: 'update', id: '1' })
})
