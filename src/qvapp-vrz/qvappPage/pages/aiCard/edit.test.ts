/*
 * Holds the save request open to check that the edit page shows its loading state until the answer
 * arrives, and only then reports success.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import Edit from './edit.page.vue'

it('takes no more input while it saves, as the page closes afterwards', async () => {
  const backend = useBackend()
  // Assigned when the save request comes in, so it can be called only after the page has sent one.
  let finish!: () => void
  const sent = answerWith({
    '/query-card': { saleName: '林晓', attach: '' },
    '/update-card': () => new Promise<void>(done => (finish = done)),
  })
  onTestFinished(backend.end)
  const { tap } = mount(Edit)
  await tap('保存')
  // The empty stored `attach` goes back as '[]', the JSON text of an empty module list.
  await expect.poll(() => sent('/update-card')).toMatchObject([{ saleName: '林晓', attach: '[]' }])
  expect(backend.isLoading()).toBe(true)

  finish()
  await expect.poll(() => backend.toasts).toEqual(['保存成功'])
  expect(backend.isLoading()).toBe(false)
})
