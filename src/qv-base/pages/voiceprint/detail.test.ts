/*
 * Withdraws a voiceprint while the backend sets the status to NONE and then fails the request. The
 * page has to find out by itself that the withdrawal worked, and move on.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import '@/composables/forms.start'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Detail from './detail.page.vue'

const { replacePage } = vi.hoisted(() => ({ replacePage: vi.fn() }))
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), replacePage }))

it('goes on to the start page when the voiceprint was withdrawn without an answer', async () => {
  let status = 'ACTIVE'
  const backend = useBackend({
    'GET /saas/voiceprint/status': () => ({ data: { status } }),
    'DELETE /saas/voiceprint': () => ((status = 'NONE'), new Error('request:fail')),
  })
  onTestFinished(backend.end)
  const { tap } = mount(Detail)
  await tap('撤回声纹')
  // The `!` lets the click throw while there is no button yet, and `waitFor` tries again until the
  // dialog is there.
  await vi.waitFor(() => document.querySelector<HTMLElement>('.van-dialog__confirm')!.click())
  await vi.waitFor(() => expect(replacePage).toHaveBeenCalledWith('/qv-base/pages/voiceprint/index'))
})
