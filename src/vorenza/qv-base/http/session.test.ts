/*
 * Drives a failing list through the real request path, with only the transport and the page moves
 * replaced. The server's `-1001` must toast its message and start the relaunch, even though the
 * page already shows the same failure as an alert.
 */
import { createApp, h } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import LoadFailure from '@/components/page/LoadFailure.vue'
import { useLoad } from '@/composables/useLoad'
import { standIn } from '@/platform/phone'
import { vrzRequest } from './request'

it('says that the session is lost while the page that shows it is being left', async () => {
  // Never settles, which keeps the old page in place as if the move were still under way.
  const relaunch = vi.fn(() => new Promise(() => {}))
  onTestFinished(standIn('http', { send: async () => ({ data: { code: -1001, msg: '登录已失效' } }) }))
  onTestFinished(standIn('pages', { relaunch }))
  // Together with `elementFromPoint` below, this gives the alert's text a size and makes it the
  // topmost element.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 100, 100))
  document.elementFromPoint = () => document.querySelector('[role=alert] p')

  const list = useLoad(() => vrzRequest('/list'))
  createApp(() => list.error && h(LoadFailure, { error: list.error })).mount(document.body)
  await list.load()
  await vi.waitFor(() => expect(document.querySelector('.van-toast')?.textContent).toBe('登录已失效'))
  expect(document.querySelector('[role=alert]')).not.toBeNull()
  expect(relaunch).toHaveBeenCalled()
})
