/*
 * Mounts the close button without setting up a session, taps it and expects a relaunch at the
 * app's SMS login page.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import NavBarClose from './NavBarClose.vue'

it("leads to the app's login once the session has ended", async () => {
  const relaunch = vi.fn(async () => ({ ok: true }))
  onTestFinished(standIn('pages', { relaunch }))
  await mount(NavBarClose).tap('返回应用')
  await vi.waitFor(() => expect(relaunch).toHaveBeenCalledWith('/qv-base/pages/login/smsLogin'))
})
