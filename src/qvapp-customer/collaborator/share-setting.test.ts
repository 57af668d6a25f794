/*
 * Mounts the settings page on a stored public link, switches it off and checks the request that
 * follows.
 */
import { expect, it, onTestFinished } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ShareSetting from './share-setting.page.vue'

it('a public link that is switched off is not stored as public any more', async () => {
  const config = '/customer/customer-collaborate/config'
  const backend = useBackend({
    [`GET ${config}`]: { data: { id: '37', linkSwitch: 1, linkVisibility: 2, linkExpire: 0 } },
  })
  onTestFinished(backend.end)
  // Says yes to whatever the page asks.
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { root } = mount(ShareSetting, {}, '/?sourceId=1&vorId=1')
  const control = () => root.querySelector<HTMLElement>('[role=switch]')
  await expect.poll(control).toBeTruthy()
  control()!.click()
  await expect.poll(() => backend.requests.at(-1)?.method).toBe('POST')
  // Visibility 0 and expiry 7 are the values of `newLink`. Were only the switch changed, the
  // stored 2 and 0 would be sent again.
  expect(backend.requests.at(-1)!.data).toEqual({ id: '37', linkSwitch: 0, linkVisibility: 0, linkExpire: 7 })
})
