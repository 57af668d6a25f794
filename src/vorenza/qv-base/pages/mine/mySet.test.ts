import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import MySet from './mySet.page.vue'

it('is out at once, even if the server never answers', async () => {
  const relaunch = vi.fn(async () => ({ ok: true }))
  const backend = useBackend({ 'GET /auth/v6/logout': () => new Promise(() => {}) })
  const putBack = [standIn('dialogs', { ask: async () => true }), standIn('pages', { relaunch })]
  onTestFinished(() => [backend.end, ...putBack].forEach(end => end()))
  // Something has to be stored first, or the empty key list below would prove nothing.
  storage.set('session', 1)
  await mount(MySet).tap('退出登录')
  await vi.waitFor(() => expect(relaunch).toHaveBeenCalled())
  expect(storage.keys()).toEqual([])
  expect(backend.paths()).toContain('GET /auth/v6/logout')
})
