/*
 * Opens the model list once after a load that succeeds and once after one that fails, and expects
 * the popup only the first time.
 */
import { expect, it, onTestFinished } from 'vitest'
import { ref } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useFollowModels } from './useFollowModels'

it('opens no empty list of models when they could not be loaded', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const { result } = mountSetup(() => useFollowModels(ref('5')))
  await result.showModels('list')
  // The address that was just asked for, without its query, becomes the key of the failing answer
  // below.
  const [path] = backend.paths()
  expect(result.popups.list).toBe(true)

  // `showModels` only ever opens a popup, so the test closes it by hand before the second try.
  result.popups.list = false
  backend.answers[path.split('?')[0]] = { code: '500', msg: '服务繁忙' }
  await result.showModels('list')
  expect([result.popups.list, backend.toasts]).toEqual([false, ['服务繁忙']])
})
